/*
 * Plays the safety buttons and the coordinator on a simulated phone, and checks what a user would
 * see or find afterwards: alerts, notifications, shared files, and the list of recordings in
 * storage. The clock is simulated, so minutes of recording and days of keeping pass at once. The
 * modules are not loaded anew between tests, so a recording could reach into the next test; the
 * clean-up after each test ends it. Work that may wait for a timer is started first, then the time
 * is moved, and only then is the work awaited.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { render, screen, userEvent } from '@testing-library/react-native';
import { NO_CALL, useVoiceCallStore } from '@/chat/calls/voiceCallStore';
import { pauseMicrophoneUsers } from '@/core/audio/microphoneUsers';
import { later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { fileInfo, listFolder } from '@/platform/files';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { SafetyActions } from './SafetyActions';
import { TripAudioCoordinator } from './TripAudioCoordinator';
import { tripAudioHooks } from './tripAudioHooks';
import type { TripAudioRecord } from './tripAudioRules';

const DAY_MS = 86_400_000;

beforeEach(async () => {
  jest.useFakeTimers({ now: Date.UTC(2027, 0, 31, 8, 0) });
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  // Consent is given beforehand, so that a test can start recording with one press. The test of
  // the consent question removes it again.
  await storage.set('trip_audio_consent_v1', 'accepted');
});

afterEach(async () => {
  // Comes before the stop: storage that still hangs or fails from the test would get in the way of
  // ending the recording.
  testDevice.reset();
  useVoiceCallStore.setState(NO_CALL);
  // Not awaited here, because the simulated time has to move first. Awaiting at once could block
  // for good.
  const ended = tripAudioHooks.stopTripAudio({ sosProtected: false, notifyWhenSaved: false });
  await later(20_000);
  await ended;
});

const underWay = (change?: Partial<Ride>) => aRide({ id: 'ride-1', status: 'ON_RIDE', ...change });

/** The screen shows one ride; the stores may know of others. */
function drawn(ride = underWay(), rides: Ride[] = [ride]) {
  // The buttons get the ride on the screen, the coordinator the whole list. This lets a test end a
  // ride that is no longer shown.
  return (
    <OnScreen>
      <SafetyActions rideId={ride.id} status={ride.status} role="rider" />
      <TripAudioCoordinator rides={rides} />
    </OnScreen>
  );
}

async function press(name: string) {
  // The library waits between the steps of a press. With simulated timers, that wait ends only if
  // it can move the clock itself.
  await userEvent.setup({ advanceTimers: jest.advanceTimersByTime }).press(screen.getByRole('button', { name }));
  await later(0);
}

async function answer(text?: string) {
  pressAlert(text);
  await later(100);
}

/**
 * Leaves the recording running; the caller decides how it ends.
 */
async function record(ms: number) {
  await press('Bật ghi âm chuyến đi');
  await later(ms);
}

/**
 * Reads the storage itself rather than asking the recorder, so it shows what would survive a
 * restart. A missing list counts as empty.
 */
const index = async (): Promise<TripAudioRecord[]> => JSON.parse((await storage.get('trip_audio_records_v1')) ?? '[]');
const notices = () => testDevice.records('postedNotifications').map(({ title }) => title);
const buttons = () => shownAlert()?.buttons.map(({ text }) => text);

test('the first recording on a phone asks for consent; it is saved when the user stops it, and can be shared', async () => {
  await storage.remove('trip_audio_consent_v1');
  await render(drawn());
  await press('Bật ghi âm chuyến đi');
  await answer('Để sau');
  // Declining stores nothing, so the next press asks again.
  expect([screen.queryByText('Ghi âm') !== null, await storage.get('trip_audio_consent_v1')]).toEqual([true, null]);

  await later(1_000);
  await press('Bật ghi âm chuyến đi');
  await answer('Đồng ý và bật');
  await later(62_000);
  expect(screen.getByText('REC 01:02')).toBeTruthy();
  expect(testDevice.records('announcedTexts')).toEqual(['Đang ghi âm']);

  await press('Dừng ghi âm chuyến đi');
  await later(1_000); // the recording goes on while the question is open
  await answer('Dừng và lưu');
  const [saved] = await index();
  expect(saved).toMatchObject({ rideId: 'ride-1', role: 'rider', sosProtected: false, sizeBytes: 5 });
  // 62 seconds before the question and 1 while it is open make at least 63.
  expect(saved?.durationMs).toBeGreaterThanOrEqual(63_000);
  await answer('Chia sẻ');
  expect(testDevice.records('sharedFiles')).toEqual([saved?.uri]);
  // The user stopped it and has seen the alert, so no notification is posted as well.
  expect([await storage.get('trip_audio_consent_v1'), notices()]).toEqual(['accepted', []]);
});

test('a recording goes on when the user leaves the screen, and ends with its ride', async () => {
  const next = underWay({ id: 'ride-2', status: 'ACCEPTED' });
  const { rerender } = await render(drawn());
  await record(5_000);
  // The screen now shows ride-2, while the list still has ride-1 under way, so the coordinator has
  // no reason to end its recording.
  await rerender(drawn(next, [underWay(), next]));
  await press('Bật ghi âm chuyến đi');
  expect(shownAlert()?.message).toBe('Một chuyến khác đang được ghi âm.');
  await answer('Đóng');
  await leaveScreen();
  await later(60_000);
  expect(await index()).toEqual([]);

  // Only the status of ride-1 changes. The coordinator looks up the recorded ride in the list and
  // passes the new status on, although the screen shows another ride.
  await rerender(drawn(next, [underWay({ status: 'COMPLETED' }), next]));
  await later(100);
  expect(await index()).toMatchObject([{ rideId: 'ride-1' }]);
  expect(notices()).toEqual(['Đã lưu bản ghi']);
});

test('a recording is saved when the phone ends it, and when it has reached its greatest length', async () => {
  await render(drawn());
  await record(3_000);
  testDevice.send('recordingEnded');
  await later(100);
  await record(1_000);
  // Moves the clock 4 hours ahead instead of running every timer in between.
  const now = performance.now() + 4 * 3_600_000;
  const clock = jest.spyOn(performance, 'now').mockReturnValue(now);
  await later(1_100);
  clock.mockRestore();
  expect(screen.getByText('Ghi âm')).toBeTruthy();
  // In whole hours, the 3 seconds of the first recording give 0 and the second gives 4.
  expect((await index()).map(({ durationMs }) => Math.floor(durationMs / 3_600_000))).toEqual([0, 4]);
  expect(notices()).toHaveLength(2);
});

test('a user who leaves while the phone asks for the microphone records nothing, and can try again', async () => {
  testDevice.set('microphonePermission', 'denied');
  await render(drawn());
  await press('Bật ghi âm chuyến đi');
  expect(screen.getByText('Đang bật…')).toBeTruthy();
  await later(400); // the system is asked first, and shows nothing
  expect(shownAlert()?.message).toMatch(/^Bật quyền microphone/);
  // Leaving closes the question and gives up the start. The later recording shows that the button
  // does not stay stuck in its starting state.
  await leaveScreen();
  expect(shownAlert()).toBeNull();
  testDevice.set('microphonePermission', 'granted');
  await returnToScreen();
  await record(2_000);
  expect(screen.getByText('REC 00:02')).toBeTruthy();
});

test('a recording of less than a second is not kept', async () => {
  await render(drawn());
  await record(300);
  await press('Dừng ghi âm chuyến đi');
  await answer('Dừng và lưu');
  // No alert, no entry and no notification: the user is not told of a saved recording that does
  // not exist.
  expect([shownAlert(), await index(), notices()]).toEqual([null, [], []]);
});

test('SOS ends the recording, keeps it for thirty days, and offers the call', async () => {
  await render(drawn());
  await press('SOS gọi khẩn cấp');
  // With no recording the evidence is 'none', which adds the second sentence and leaves out the
  // share button.
  expect(shownAlert()?.message).toBe('Gọi ngay nếu bạn cảm thấy không an toàn. Hiện chuyến chưa có bản ghi âm.');
  expect(buttons()).toEqual(['Đóng', 'Gọi 113']);
  await answer('Đóng');

  await record(10_000);
  await press('SOS gọi khẩn cấp');
  expect(shownAlert()?.message).toMatch(/^Bản ghi đã dừng và được giữ 30 ngày/);
  expect(buttons()).toEqual(['Đóng', 'Chia sẻ bản ghi', 'Gọi 113']);
  await answer('Gọi 113');
  expect(testDevice.records('openedUrls')).toEqual(['tel:113']);
  // The protected recording is in the list, and the alert has told the user about it, so no
  // notification follows.
  expect([await index(), notices()]).toMatchObject([[{ rideId: 'ride-1', sosProtected: true }], []]);

  await record(300); // too short to be evidence, so the recording before it still counts
  await press('SOS gọi khẩn cấp');
  await answer('Chia sẻ bản ghi');
  expect(testDevice.records('sharedFiles')).toEqual([(await index())[0]?.uri]);
});

// A hanging storage is given up after 3 seconds and counts as 'late', with no explanation
// afterwards. A failing one answers at once as 'failed', and the explanation comes after the help
// alert is closed.
test.each([
  ['hangs', 'hang', 3_000, null],
  ['fails', 'fail', 0, 'Không thể bảo toàn bản ghi hiện tại.'],
] as const)('SOS offers the call although the storage %s', async (_name, storageWrites, waitMs, afterwards) => {
  await render(drawn());
  await record(10_000);
  testDevice.set('storageWrites', storageWrites);
  await press('SOS gọi khẩn cấp');
  // While the storage hangs, no alert shows yet, and a user in need presses again. The null
  // expected at the end shows that this leaves no second alert behind.
  if (!shownAlert()) await press('SOS gọi khẩn cấp');
  // The offer of help is not tied to the screen, so it must still appear after this.
  await leaveScreen(); // the ride ends at this moment, say
  await later(waitMs);
  expect(shownAlert()?.message).toBe('Gọi ngay nếu bạn cảm thấy không an toàn.');
  expect(buttons()).toEqual(['Đóng', 'Gọi 113']);
  await answer('Gọi 113');
  expect(testDevice.records('openedUrls')).toEqual(['tel:113']);
  expect(shownAlert()?.message ?? null).toBe(afterwards);
});

test('with a broken storage the user can still record', async () => {
  // The consent stored before the test can no longer be read, so the question has to come again.
  // The answer cannot be stored either, and must still start the recording.
  testDevice.set('storageReads', 'hang');
  testDevice.set('storageWrites', 'fail');
  testDevice.set('fileWrites', 'fail');
  await render(drawn());
  await press('Bật ghi âm chuyến đi');
  await later(1_000);
  await answer('Đồng ý và bật');
  await later(5_000);
  expect(screen.getByText('REC 00:05')).toBeTruthy();
  await press('Dừng ghi âm chuyến đi');
  await answer('Dừng và lưu');
  expect(shownAlert()?.message).toBe('Không thể dừng ghi âm.');
  await answer('Đóng');
  // Although saving failed, the button is back in its first state, so the user can start again.
  expect(screen.getByText('Ghi âm')).toBeTruthy();
});

test('a call ends the recording, which is saved', async () => {
  await render(drawn());
  await record(5_000);
  // Started, then given time, then awaited, as in the clean-up.
  const paused = pauseMicrophoneUsers();
  await later(100);
  await paused;
  expect([await index(), notices()]).toMatchObject([[{ rideId: 'ride-1', sosProtected: false }], []]);
  // The last mode asked for must be the playback mode, or the phone would stay in the recording
  // mode after the recording has ended.
  expect(testDevice.records('audioModes').at(-1)?.allowsRecording).toBe(false);

  useVoiceCallStore.setState({ call: { id: 'call-1' } as never });
  await press('Bật ghi âm chuyến đi');
  expect(shownAlert()?.message).toBe('Kết thúc cuộc gọi trước khi bật ghi âm chuyến.');
});

test('a sign-out ends the recording; the next account on the phone is not offered it', async () => {
  await render(drawn());
  await record(5_000);
  const ended = tripAudioHooks.stopTripAudio({ sosProtected: false, notifyWhenSaved: true });
  await later(100);
  await ended;
  expect(notices()).toEqual(['Đã lưu bản ghi']);

  await screen.unmount();
  // The recording is still on the phone, but it belongs to ride-1. Evidence is looked up by the id
  // of the ride on the screen, so there is nothing to share here.
  await render(drawn(underWay({ id: 'ride of somebody else' })));
  await press('SOS gọi khẩn cấp');
  expect(buttons()).toEqual(['Đóng', 'Gọi 113']);
});

test('expired recordings are deleted; one that is missing in the list is found again', async () => {
  await render(drawn());
  await record(5_000);
  await press('SOS gọi khẩn cấp');
  await answer('Đóng');
  // Makes two ordinary recordings after the protected one, the lost one first.
  for (const _ of ['lost', 'listed']) {
    await record(5_000);
    await press('Dừng ghi âm chuyến đi');
    await answer('Dừng và lưu');
    await answer('Đóng');
  }
  // Newest first, so the protected recording, made before the others, comes last.
  const [listed, lost, evidence] = (await index()).sort((a, b) => b.endedAt - a.endedAt);
  // Damages the list in both directions: one recording with a file is left out, and one entry has
  // no file.
  await storage.set('trip_audio_records_v1', JSON.stringify([listed, evidence, { ...listed, id: 'without a file' }]));

  const keptAfter = async (ms: number) => {
    await later(ms);
    const cleaned = tripAudioHooks.cleanUpTripAudio();
    await later(10);
    await cleaned;
    const files = await listFolder('memory:/documents/trip-audio/');
    // Files and list must match exactly, so neither an entry without a file nor a file without an
    // entry gets through.
    expect(files.sort()).toEqual((await index()).map(({ id }) => `${id}.m4a`).sort());
    return (await index()).map(({ id }) => id);
  };
  expect(await keptAfter(0)).toEqual([evidence?.id, lost?.id, listed?.id]);
  // Moves the date without running the timers of those days. Both ordinary recordings expire,
  // while the protected one stays.
  jest.setSystemTime(Date.now() + 7 * DAY_MS);
  expect(await keptAfter(0)).toEqual([evidence?.id]);
  // 7 and 23 days make the 30 for which the protected recording is kept.
  jest.setSystemTime(Date.now() + 23 * DAY_MS);
  expect(await keptAfter(0)).toEqual([]);
  // The comparison above lists the folder of saved recordings only, so a copy left in the cache
  // would go unnoticed there.
  expect((await fileInfo('memory:/cache/recording.m4a')).exists).toBe(false);
});
