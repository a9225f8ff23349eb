import { expect, test } from '@jest/globals';
import { configureAudioMode, waitForAudioModeChanges } from './audioModeQueue';
import { isMicrophoneBusy, pauseMicrophoneUsers, registerMicrophoneUser } from './microphoneUsers';

test('changes of the audio mode run one after the other, also after one that fails or is not needed any more', async () => {
  const applied: string[] = [];
  const apply = async (mode: string) => {
    await new Promise((done) => setTimeout(done, 5));
    if (mode === 'broken') throw new Error('refused');
    applied.push(mode);
  };
  let wantsSound = true;
  const recording = configureAudioMode(apply, 'recording');
  const broken = configureAudioMode(apply, 'broken');
  const sound = configureAudioMode(apply, 'sound', () => wantsSound);
  const playback = configureAudioMode(apply, 'playback');
  wantsSound = false;

  await expect(broken).rejects.toThrow('refused');
  await waitForAudioModeChanges();
  expect(applied).toEqual(['recording', 'playback']);
  expect(await Promise.all([recording, sound, playback])).toEqual([true, false, true]);
});

test('a call takes the microphone from the recorder, which never counts as busy for itself', async () => {
  let isRecording = true;
  const recorder = {
    isBusy: () => isRecording,
    async pauseForCall() {
      isRecording = false;
    },
  };
  const unregister = registerMicrophoneUser(recorder);
  expect([isMicrophoneBusy(), isMicrophoneBusy(recorder)]).toEqual([true, false]);
  await pauseMicrophoneUsers();
  expect(isMicrophoneBusy()).toBe(false);
  unregister();
});
