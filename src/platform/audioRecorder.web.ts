/*
 * Records sound with the browser's `MediaRecorder` and returns it as an object URL.
 * `prepareRecorder` already opens the microphone, `start` begins the recording, and `stop` waits
 * for the last data before it frees the microphone. For the permission, an answer set by a test
 * goes before the browser's.
 */
import { answerOf } from './permissionAnswer';
import { createRecorder, type Recorder } from './recorder';
import { testSetting } from './testDevice';
import { requestTestPermission } from './testPermission';
import type { PermissionAnswer } from './types';

export async function microphonePermission(): Promise<PermissionAnswer> {
  const wish = testSetting('microphonePermission');
  if (wish) return answerOf(wish);
  const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName });
  // Only "prompt" needs another name; "granted" and "denied" pass unchanged.
  return answerOf(state === 'prompt' ? 'undetermined' : state);
}

/** Browsers ask for the permission only when a recording starts. */
export async function requestMicrophonePermission(): Promise<PermissionAnswer> {
  if (testSetting('microphonePermission')) return requestTestPermission('microphonePermission');
  const before = await microphonePermission();
  if (before.status !== 'undetermined') return before;
  try {
    // Opening the microphone brings up the question. The sound is not wanted yet, so the tracks
    // are stopped at once.
    stopTracks(await navigator.mediaDevices.getUserMedia({ audio: true }));
  } catch {
    // The answer is read below.
  }
  return microphonePermission();
}

export async function prepareRecorder(): Promise<Recorder> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const browser = new MediaRecorder(microphone, { mimeType: 'audio/webm' });
  const pieces: Blob[] = [];
  let startedAt = 0;
  // Listens from the beginning, so `stop` can await the end even if the browser ended the
  // recording earlier.
  const finished = new Promise<void>((resolve) => browser.addEventListener('stop', () => resolve()));
  browser.addEventListener('dataavailable', ({ data }) => pieces.push(data));

  const { recorder, ended } = createRecorder({
    start() {
      browser.start();
      startedAt = performance.now();
    },
    async stop() {
      if (browser.state !== 'inactive') browser.stop();
      // Without a start no `stop` event comes, and waiting would never end. After a start, the
      // browser delivers the last data before that event, so `pieces` is complete here.
      if (startedAt) await finished;
      stopTracks(microphone);
      return pieces.length > 0 ? URL.createObjectURL(new Blob(pieces, { type: 'audio/webm' })) : null;
    },
    lengthMs: () => (browser.state === 'recording' ? performance.now() - startedAt : 0),
  });
  // Fires both when the app stops the recording and when the browser ends it by itself.
  browser.addEventListener('stop', ended);
  return recorder;
}

/** Browsers keep recordings in the page, so a reload deletes them. */
export const deleteUnfinishedRecordings = async (): Promise<void> => {};

function stopTracks(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}
