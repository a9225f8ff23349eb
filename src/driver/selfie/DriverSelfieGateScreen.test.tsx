/*
 * Opens the selfie gate against a scripted server and a test device, then checks where the driver
 * ends up: on the dashboard, still at the scan, or signed out. The setup before each test leaves a
 * driver who owes a selfie, and single tests change the answers, the camera or the stored mark.
 * Time is faked, so a screen timer fires only when a test moves the clock, and the list of
 * requests shows which steps were taken.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { scriptServer } from '@/core/api/scriptedServer';
import { AppUpdateEntryProvider } from '@/core/config/AppUpdateEntryProvider';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { listFolder, writeText } from '@/platform/files';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { DriverSelfieGateScreen } from './DriverSelfieGateScreen';
import { clearDriverSignedOutMark, markDriverSignedOut, setLastSelfieDriverId } from './selfieMarks';

const UPLOAD = 'POST /drivers/me/verification-selfie/uploads';
const CONFIRM = 'POST /drivers/me/verification-selfie';
const RIDES = 'GET /rides/';
const IMAGE = '/uploads/driver-selfie/1.jpg';
/**
 * The instruction to nod. The tests take its presence as the sign that a selfie is due.
 */
const DUE = 'Gật đầu xuống';

/**
 * A function, so that the selfie time is taken when the record is built and counts as today's.
 */
const record = () => ({
  id: 'hung',
  vehicleCategory: 'bike',
  verificationSelfieAt: new Date().toISOString(),
  verificationSelfieUrl: null,
});
const confirmation = () => ({
  data: { ok: true, verificationSelfieUrl: IMAGE, verificationSelfieAt: new Date().toISOString() },
});

/**
 * By default an active ride of the signed-in driver, which is enough to pass the gate. Tests
 * override the status or the driver to make it not count.
 */
const ride = (fields: Partial<Ride> = {}) => aRide({ driverId: 'hung', status: 'ACCEPTED', ...fields });

const Gate = (props: ComponentProps<typeof DriverSelfieGateScreen>) => (
  <AppUpdateEntryProvider account="hung">
    <DriverSelfieGateScreen {...props} />
  </AppUpdateEntryProvider>
);

async function openGate(answers: Parameters<typeof scriptServer>[0] = {}, enableSearchAfterVerification?: true) {
  // The answers of a test are spread last, so they replace the defaults for the same request.
  const server = scriptServer({
    'GET /drivers/me': () => ({ data: record() }),
    [UPLOAD]: { data: { url: IMAGE } },
    [CONFIRM]: confirmation,
    [RIDES]: { data: [] },
    'POST /auth/logout': {},
    ...answers,
  });
  await openScreen('DriverSelfieGate', Gate, {
    params: enableSearchAfterVerification && { enableSearchAfterVerification },
    leadsTo: ['DriverDashboard'],
  });
  // Gives the entry check time to finish, so tests start with its result on screen. Waits in the
  // tests count from here, half a second after opening.
  await later(500);
  return server;
}

/** Five pictures of a head at rest, two of a nod. */
async function nod() {
  // The five level pictures come first because a nod is judged against a head at rest; 15 and 18
  // are the movement.
  for (const pitch of [0, 0, 0, 0, 0, 15, 18]) {
    await later(50);
    await act(async () => void testDevice.send('faces', [{ pitch, yaw: 0, roll: 0 }]));
  }
  await later(50);
}

const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;
const count = (server: { calls(): string[] }, call: string) => server.calls().filter((made) => made === call).length;

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  const profile = { id: 'hung', role: 'driver' as const, phone: '0907654321' };
  useAuthStore.setState({ token: 'token', role: 'driver', profile });
  await setLastSelfieDriverId('hung');
  // The record already holds a selfie of today, so this mark is what makes one due. Tests that
  // clear it get the driver who may pass.
  await markDriverSignedOut();
});

test('a driver who has taken the selfie of today gets home without seeing the camera', async () => {
  await clearDriverSignedOutMark();
  const server = await openGate();
  expect(shownRoute()).toBe('DriverDashboard');
  expect(shownParams()).toBeUndefined();
  expect(server.calls()).toEqual(['GET /drivers/me']);
});

test('if the server has asked for a selfie, one is taken in any case, and the driver goes online after it', async () => {
  // With the mark cleared the record alone would let the driver through, so only the `true` given
  // to `openGate` can cause the scan.
  await clearDriverSignedOutMark();
  // The photo and its smaller copy. The last line of this test expects both to be deleted after
  // the upload.
  await writeText('memory:/cache/selfie.jpg', 'photo');
  await writeText('memory:/cache/selfie.jpg#jpeg', 'smaller photo');
  const server = await openGate({}, true);
  expect(screen.getByText(DUE)).toBeTruthy();
  await nod();
  expect(shownRoute()).toBe('DriverDashboard');
  expect(shownParams()).toEqual({ enableSearchOnOpen: true });
  // The rides are not asked for here, since an active ride does not excuse a driver whom the
  // server has asked.
  expect(server.calls()).toEqual(['GET /drivers/me', UPLOAD, CONFIRM]);
  expect(await listFolder('memory:/cache')).toEqual([]);
});

test('without a nod the photo is taken after eight seconds, once', async () => {
  const server = await openGate({ [UPLOAD]: [{ status: 503 }, { data: { url: IMAGE } }] });
  // With the half second in `openGate` this makes 7.5 seconds, just under the limit; the next
  // second passes it.
  await later(7_000);
  expect(count(server, UPLOAD)).toBe(0);
  await later(1_000);
  expect(shownAlert()?.message).toBe('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.');
  await act(async () => pressAlert('Đóng'));
  // A minute without another upload shows that a failed timed photo is not repeated by itself.
  // Only the rescan below starts the eight seconds again.
  await later(60_000);
  expect(count(server, UPLOAD)).toBe(1);

  await press('Quét lại');
  await later(8_100);
  expect(shownRoute()).toBe('DriverDashboard');
});

test('each selfie that the connection loses is told, and the next nod tries again', async () => {
  await openGate({ [UPLOAD]: ['lost', 'lost', { data: { url: IMAGE } }] });
  for (const _ of [1, 2]) {
    await nod();
    expect(shownAlert()?.message).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
    await act(async () => pressAlert('Đóng'));
    await later(1_000);
  }
  await nod();
  expect(shownRoute()).toBe('DriverDashboard');
});

test('if the server has the selfie but the phone could not note it, no second photo is taken', async () => {
  const server = await openGate();
  // Set after opening, so the entry check is unaffected and only the note written after the
  // server's confirmation fails.
  testDevice.set('storageWrites', 'fail');
  await nod();
  expect(shownAlert()?.message).toBe('Không hoàn tất được quét khuôn mặt. Hãy thử lại.');
  await act(async () => pressAlert('Đóng'));
  await nod(); // the camera is off
  testDevice.set('storageWrites', undefined);
  // Finishing repeats only the part that failed on the phone, so the counts of uploads and
  // confirmations stay at one.
  await press('Hoàn tất xác minh');
  await later(100);
  expect(shownRoute()).toBe('DriverDashboard');
  expect(count(server, UPLOAD)).toBe(1);
  expect(count(server, CONFIRM)).toBe(1);
});

test('the answer to an interrupted attempt opens nothing, and a new scan begins', async () => {
  const server = await openGate({ [UPLOAD]: { data: { url: IMAGE }, afterMs: 2_000 } });
  await nod();
  expect(screen.getByText('Đang xác nhận…')).toBeTruthy();
  // Leaving the foreground changes the key of the scan, which unmounts it while the upload still
  // has two seconds to go.
  await appIs('background');
  await later(5_000);
  await appIs('active');
  // Five seconds is less than the eight after which a photo is taken without a nod, so the new
  // scan must still be waiting.
  await later(5_000);
  expect(shownRoute()).toBe('DriverSelfieGate');
  expect(shownAlert()).toBeNull();
  expect(server.calls()).not.toContain(CONFIRM);

  await nod();
  await later(2_000);
  expect(shownRoute()).toBe('DriverDashboard');
});

test.each([
  ['is refused', { status: 400 }],
  ['does not say whose it is', { data: { ...record(), id: 7 } }],
])('if the record %s, a selfie is taken, and the record is read again after it', async (_case, answer) => {
  const server = await openGate({ 'GET /drivers/me': [answer, () => ({ data: record() })] });
  await nod();
  expect(shownRoute()).toBe('DriverDashboard');
  expect(server.calls()).toEqual(['GET /drivers/me', RIDES, UPLOAD, CONFIRM, 'GET /drivers/me']);
});

test.each([
  ['at once', { data: [ride()] }, 0],
  ['as soon as it can be read', ['lost', 'lost', 'lost', 'lost', 'lost', { data: [ride()] }], 15_000],
] as const)('a driver with an active ride needs no selfie, %s', async (_case, rides, waitMs) => {
  // Without the camera no selfie can be taken, so reaching the dashboard can only be due to the
  // ride.
  testDevice.set('cameraPermission', 'denied');
  await openGate({ [RIDES]: rides as never });
  if (waitMs) {
    // The ride list has been lost so far, so the scan is offered meanwhile; the lookup goes on
    // behind it and opens the home once it succeeds.
    await later(5_000);
    expect(screen.getByText('Cần quyền camera')).toBeTruthy();
  }
  await later(waitMs);
  expect(shownRoute()).toBe('DriverDashboard');
  expect(shownParams()).toBeUndefined();
});

test.each(['lost', 'silent'] as const)('a start without a connection does not wait for ever: %s', async (line) => {
  await openGate({ 'GET /drivers/me': line, [RIDES]: line });
  // Long enough for both the record and the rides to be given up, after which the scan appears
  // instead of the spinner.
  await later(20_000);
  expect(screen.getByText(DUE)).toBeTruthy();
});

test('a driver with an active ride needs no selfie, even if their record cannot be read', async () => {
  await openGate({ 'GET /drivers/me': 'silent', [RIDES]: { data: [ride()] } });
  await later(15_000);
  expect(shownRoute()).toBe('DriverDashboard');
});

test('a selfie is due in spite of a ride that is over or of another driver, and always if the server asks', async () => {
  // The first ride fails on its status and the second on its driver, so neither excuses the
  // selfie.
  await openGate({ [RIDES]: { data: [ride({ status: 'COMPLETED' }), ride({ driverId: 'bao' })] } });
  expect(screen.getByText(DUE)).toBeTruthy();
  // The first gate has to go before a second one is opened in the same test.
  await screen.unmount();
  await openGate({ [RIDES]: { data: [ride()] } }, true);
  expect(screen.getByText(DUE)).toBeTruthy();
});

test.each(['granted', 'denied'] as const)(
  'with the camera %s a driver can sign out, and no photo is taken meanwhile',
  async (access) => {
    testDevice.set('cameraPermission', access);
    const server = await openGate();
    await press('Đăng xuất');
    // Longer than the eight seconds of the timed photo, so with the camera granted this proves
    // that the open question holds it back.
    await later(10_000);
    expect(server.calls()).not.toContain(UPLOAD);
    await act(async () => pressAlert('Đăng xuất'));
    await later(5_000);
    expect(useAuthStore.getState().token).toBeNull();
  },
);

// These two answers say that the session does not fit the driver, unlike a 400 or an unreadable
// id, which only lead to a selfie.
test.each([
  ["another driver's record", { data: { ...record(), id: 'bao' } }],
  ['no record at all', { status: 404 }],
])('%s ends the session', async (_case, answer) => {
  await openGate({ 'GET /drivers/me': answer });
  await later(5_000);
  expect(useAuthStore.getState().token).toBeNull();
});

test('a refused camera can be allowed in the settings', async () => {
  testDevice.set('cameraPermission', 'denied');
  await openGate();
  expect(screen.getByText('Cần quyền camera')).toBeTruthy();
  await press('Mở Cài đặt');
  await appIs('background');
  testDevice.set('cameraPermission', 'granted');
  // Coming back makes a new scan, which reads the permission again and finds it granted.
  await appIs('active');
  await nod();
  expect(shownRoute()).toBe('DriverDashboard');
});

test('a phone without a front camera says so', async () => {
  testDevice.set('frontCamera', false);
  await openGate();
  // The alert matters because the page is drawn without a camera picture in this case.
  expect(shownAlert()?.message).toBe('Không tìm thấy camera trước.');
});
