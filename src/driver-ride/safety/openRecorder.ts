import { configureAudioMode } from '@/core/audio/audioModeQueue';
import { PLAYBACK_MODE, RECORDING_MODE } from '@/core/audio/audioModes';
import { prepareRecorder, type Recorder, type Recording } from '@/platform/audioRecorder';
import { deleteFile } from '@/platform/files';
import { mayChangeAudioMode, setAudioMode } from '@/platform/sound';

let open: Recorder | null = null;

/** Starts a recorder, with the phone in its recording mode. Null if that is no longer wanted. */
export async function openRecorder(isWanted: () => boolean): Promise<Recorder | null> {
  let recorder: Recorder | null = null;
  try {
    await configureAudioMode(setAudioMode, RECORDING_MODE);
    recorder = await prepareRecorder();
    if (isWanted()) await recorder.start();
    if (!isWanted()) return null;
    open = recorder;
    return recorder;
  } finally {
    if (open === null || open !== recorder) await discard(recorder);
  }
}

async function discard(recorder: Recorder | null): Promise<void> {
  try {
    const { uri } = (await recorder?.stop()) ?? {};
    if (uri) await deleteFile(uri);
  } catch {
    // The recording is not wanted, so nobody needs to know.
  }
  leaveRecordingMode();
}

/** Ends the recording, and gives the phone's audio back. */
export async function closeRecorder(recorder: Recorder): Promise<Recording> {
  try {
    return await recorder.stop();
  } finally {
    if (open === recorder) open = null;
    leaveRecordingMode();
  }
}

/**
 * Goes back to the playback mode, unless another recording has begun: in that mode it would end when the screen turns off.
 * The recording mode does no harm by itself, so during a call of another app it stays.
 */
function leaveRecordingMode(): void {
  configureAudioMode(setAudioMode, PLAYBACK_MODE, () => open === null && mayChangeAudioMode()).catch(() => {});
}
