/*
 * Runs `playNotifySound` against a scripted server and a test device, and counts the sounds and
 * vibrations that result. Each test starts its own app, because the audio mode, the loaded sound
 * and the operator's switches are kept in module variables. Time is faked, so the minute for which
 * the switches stay fresh passes at once.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { ScriptedAnswer } from '@/core/api/scriptedServer';

/** A fresh run of the app, whose server gives these answers about the sound. */
async function startApp(...config: ScriptedAnswer[]) {
  // Must come before the imports below: they then load new modules, and all of them share the same
  // new instances. A static import at the top would bring in a different copy of the state.
  jest.resetModules();
  const { scriptServer } = await import('@/core/api/scriptedServer');
  const { registerMicrophoneUser } = await import('@/core/audio/microphoneUsers');
  const { testDevice } = await import('@/platform/testDevice');
  const device = await import('@/platform/sound');
  const { useNotificationPrefsStore } = await import('../preferences/notificationPrefsStore');
  const { playNotifySound } = await import('./notifySound');
  return {
    server: scriptServer({ 'GET /platform/sound-config': config }),
    device,
    registerMicrophoneUser,
    setSoundEnabled: (soundEnabled: boolean) => useNotificationPrefsStore.setState({ soundEnabled }),
    play: playNotifySound,
    testDevice,
    // Totals since the start of the app, as sounds first and vibrations second, so [2, 1] means
    // two sounds and one vibration.
    heard: () => [testDevice.records('playedSounds').length, testDevice.records('vibrations').length],
  };
}

beforeEach(() => void jest.useFakeTimers());
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('only `false` turns the sound off, and only for the role of the switch', async () => {
  // The null for riders counts as on, because the switch is compared with `false` alone.
  const app = await startApp({ data: { riderNotificationSoundEnabled: null, driverNotificationSoundEnabled: false } });
  await app.play('driver');
  expect(app.heard()).toEqual([0, 0]);
  await app.play('rider');
  expect(app.heard()).toEqual([1, 0]);
  app.setSoundEnabled(false);
  await app.play('rider');
  expect(app.heard()).toEqual([1, 0]);
});

test('the switches are read once a minute, however the clock of the phone is set; a failed reading leaves the sound on', async () => {
  const off = { data: { riderNotificationSoundEnabled: false } };
  // The answers are used in order: a failure, which keeps the initial "on", then "off" for riders,
  // then an empty answer, which means "on" again.
  const app = await startApp({ status: 500 }, off, { data: {} });
  await app.play('rider');
  expect(app.heard()).toEqual([1, 0]);
  // The failure left nothing fresh, so these calls read again. They share one request, which makes
  // two in total.
  await Promise.all([app.play('rider'), app.play('rider')]);
  // Sets the wall clock back by an hour. Freshness is measured by `steadyNow()`, so the next call
  // sends no third request.
  jest.setSystemTime(Date.now() - 3_600_000);
  await app.play('rider');
  expect([app.heard(), app.server.calls().length]).toEqual([[1, 0], 2]);
  // Exactly the fresh period: the switches count as old as soon as the limit is reached.
  jest.advanceTimersByTime(60_000);
  await app.play('rider');
  expect(app.heard()).toEqual([2, 0]);
});

test('a phone that cannot play the sound vibrates, and plays it once it can', async () => {
  const app = await startApp({ data: {} });
  // Only the first load fails; later calls reach the real function.
  const load = jest.spyOn(app.device, 'loadSound').mockRejectedValueOnce(new Error('no audio'));
  await app.play('rider');
  expect(app.heard()).toEqual([0, 1]);
  await app.play('rider');
  await app.play('rider');
  expect(app.heard()).toEqual([2, 1]);
  // Three plays need two loads: the failed one, and one whose sound is kept for the third play.
  expect(load).toHaveBeenCalledTimes(2);
});

test("the first sound never puts another app's call on the loudspeaker: the phone vibrates until the call is over", async () => {
  const app = await startApp({ data: {} });
  app.testDevice.set('callOfOtherApp', true);
  await app.play('driver');
  expect([app.heard(), app.testDevice.records('audioModes')]).toEqual([[0, 1], []]);
  app.testDevice.set('callOfOtherApp', false);
  await app.play('driver');
  app.testDevice.set('callOfOtherApp', true); // the mode is set already
  await app.play('driver');
  // The third play is heard despite the call, because a mode that was set once is not asked for
  // again.
  expect([app.heard(), app.testDevice.records('audioModes').length]).toEqual([[2, 1], 1]);
});

test('no sound is played during a recording, even if it begins while the sound is being loaded', async () => {
  const app = await startApp({ data: {} });
  let isRecording = true;
  app.registerMicrophoneUser({ isBusy: () => isRecording, pauseForCall() {} });
  await app.play('rider');
  // A busy microphone ends the call before the switches are read.
  expect(app.server.calls()).toEqual([]);

  isRecording = false;
  // Taken before the spy is set, or the replacement would call itself without end.
  const { loadSound } = app.device;
  jest.spyOn(app.device, 'loadSound').mockImplementation((...sound) => {
    isRecording = true;
    return loadSound(...sound);
  });
  await app.play('rider');
  // The recording that began during loading suppresses the vibration too.
  expect(app.heard()).toEqual([0, 0]);
});
