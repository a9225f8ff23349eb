import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { continueApiAuthSession, setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import {
  canDisableDriverServicePreference,
  type DriverProfile,
  driverDestinationConfigured,
  driverVehicleName,
  eligibleDriverServicePreferences,
} from './driverProfile';
import { driverService } from './driverService';

const ME = 'GET /drivers/me';
const ONLINE = 'PATCH /drivers/me/online';
const SELFIE = 'POST /drivers/me/verification-selfie';
const KYC_UPLOAD = 'POST /drivers/me/vehicle-reverification/uploads';

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31) });
  driverService.invalidateProfile(); // each test has its own clock
});

afterEach(() => {
  jest.useRealTimers();
});

test('simultaneous readers of the driver share one request, and none gets an old answer', async () => {
  const server = scriptServer({ [ME]: { data: { id: 'd1' } } });
  const [first, second] = await Promise.all([driverService.getMe(), driverService.getMe({ silent: true })]);
  expect([first === second, server.calls().length]).toEqual([true, 1]);
  const own = new AbortController().signal;
  await Promise.all([driverService.getMe(), driverService.getMe({ signal: own })]);
  expect(server.calls()).toHaveLength(3);

  const reads = [driverService.getMe()];
  driverService.invalidateProfile(); // the record changed while it was being read
  reads.push(driverService.getMe());
  await Promise.all(reads);
  expect(server.calls()).toHaveLength(5);
});

test('an answer to an earlier session is dropped; after a renewed token, the driver is read again', async () => {
  const slowly = (phone: string) => ({ data: { id: 'd1', phone }, afterMs: 1_000 });
  const server = scriptServer({ [ME]: [slowly('0901'), slowly('0902'), slowly('0903')] });
  setApiAuthToken('token');
  const reading = driverService.getMe();
  await jest.advanceTimersByTimeAsync(500);
  continueApiAuthSession('token', 'renewed');
  setApiAuthToken('renewed');
  await jest.advanceTimersByTimeAsync(2_000);
  expect(await reading).toMatchObject({ phone: '0902' });

  const late = expect(driverService.getMe()).rejects.toThrow('canceled');
  await jest.advanceTimersByTimeAsync(500);
  setApiAuthToken(null);
  setApiAuthToken('of the next session');
  await jest.advanceTimersByTimeAsync(2_000);
  await late;
  expect(server.calls()).toHaveLength(3);
});

test('fields of a wrong type are converted, or are missing', async () => {
  const rider = { id: 'r1', name: 7 };
  scriptServer({
    [ME]: [{ data: { id: 'd1', phone: {}, legalAcceptances: 'v1', servicePreferences: [null] } }, { data: {} }],
    'GET /drivers/me/customers': { data: [{ id: 'c1', rider, activeRide: { id: 'ride', scheduledAt: 'mai' } }, null] },
    'GET /drivers/me/offers': { data: { offers: [{ id: 'o1' }] } },
  });
  expect(await driverService.getMe()).toMatchObject({ phone: null, legalAcceptances: null, servicePreferences: [] });
  await expect(driverService.getMe()).rejects.toThrow();
  const { customers } = await driverService.customers();
  expect(customers).toMatchObject([{ rider: { id: 'r1', name: '7' }, activeRide: { status: '', scheduledAt: null } }]);
  expect(await driverService.fetchOpenOffers()).toEqual([]);
});

test('going offline sends only that; going online also sends what the server must check', async () => {
  const server = scriptServer({ [ONLINE]: { data: { isOnline: true, autoAcceptEnabled: false } } });
  const place = { lat: 10.7, lng: 106.7 };
  await driverService.setOnline(false, place, { resumeAfterDisconnect: true, seenAdminForcedOfflineAt: 'T' });
  await driverService.setOnline(true);
  await driverService.setOnline(true, place, { resumeAfterDisconnect: true, seenAdminForcedOfflineAt: 'T' });
  expect(server.requests.map(({ body }) => body)).toEqual([
    { isOnline: false },
    { isOnline: true, resumeAfterDisconnect: false },
    { isOnline: true, ...place, resumeAfterDisconnect: true, seenAdminForcedOfflineAt: 'T' },
  ]);
});

test('a position is only shared with the rider if the caller says so', async () => {
  const server = scriptServer({ 'PATCH /drivers/me/location': { data: {} } });
  await driverService.updateLocation(10.7, 106.7);
  await driverService.updateLocation(10.7, 106.7, { shareWithRider: true, rideId: 'r1', travelFixes: [] });
  expect(server.requests.map(({ body }) => body)).toEqual([
    { lat: 10.7, lng: 106.7, shareWithRider: false },
    { lat: 10.7, lng: 106.7, shareWithRider: true, rideId: 'r1', travelFixes: [] },
  ]);
});

test('the list of customers comes in two forms; anything else fails', async () => {
  scriptServer({
    'GET /drivers/me/customers': [{ data: [] }, { data: { customers: [] } }, { data: {} }, { data: '' }],
  });
  for (let form = 0; form < 3; form++) expect(await driverService.customers()).toEqual({ customers: [] });
  await expect(driverService.customers()).rejects.toThrow();
});

test.each([
  ['its own address', true, {}],
  ['another picture', false, { verificationSelfieUrl: '/uploads/driver-selfie/old.jpg' }],
  ['no time', false, { verificationSelfieAt: null }],
  ['no word', false, { ok: undefined }],
])('a selfie answered with %s counts: %s', async (_name, counts, fields) => {
  const url = '/uploads/driver-selfie/1.jpg';
  const saved = { ok: true, verificationSelfieUrl: url, verificationSelfieAt: '2026-01-31T01:00:00.000Z', ...fields };
  scriptServer({ [SELFIE]: { data: saved } });
  const submitted = driverService.submitVerificationSelfie(url);
  if (counts) expect(await submitted).toEqual(saved);
  else await expect(submitted).rejects.toThrow('Máy chủ chưa xác nhận lưu ảnh xác minh. Vui lòng thử lại.');
});

test('the file name of an uploaded picture fits its type', async () => {
  const server = scriptServer({ [KYC_UPLOAD]: { data: { url: '/uploads/1' } } });
  const nameOf = async (uri: string, type?: string) => {
    expect(await driverService.uploadBankQr(uri, type)).toBe('/uploads/1');
    const form = server.requests.at(-1)?.body as FormData | undefined;
    return (form?.get('file') as File | undefined)?.name;
  };
  expect(await nameOf('file:///photos/qr.heic')).toBe('qr.jpg');
  expect(await nameOf('file:///photos/qr.v2.jpeg', 'image/png')).toBe('qr.v2.png');
  expect(await nameOf('file:///photos/qr')).toBe('qr');
  expect(await nameOf('file:///photos/')).toBe(`photo-${Date.now()}.jpg`);

  server.answer(`${SELFIE}/uploads`, { data: { url: '/uploads/elsewhere.jpg' } });
  await expect(driverService.uploadVerificationSelfie('file:///photos/me.jpg')).rejects.toThrow(
    'Không nhận được ảnh xác minh đã tải lên. Vui lòng thử lại.',
  );
});

test('the last enabled service of a driver cannot be switched off', async () => {
  const service = (serviceCode: string, enabled: boolean, eligible = true) => ({ serviceCode, enabled, eligible });
  const driver = (...servicePreferences: DriverProfile['servicePreferences'] & object) => ({ servicePreferences });
  const one = driver(
    service('STANDARD', true),
    service('CAR_4', false),
    service('PRO', true),
    service('BIKE_PLUS', true, false),
  );
  expect(eligibleDriverServicePreferences(one).map(({ serviceCode }) => serviceCode)).toEqual(['STANDARD', 'CAR_4']);
  expect([
    canDisableDriverServicePreference(one, 'STANDARD'),
    canDisableDriverServicePreference(null, 'STANDARD'),
  ]).toEqual([false, false]);
  expect(canDisableDriverServicePreference(driver(service('STANDARD', true), service('CAR_4', true)), 'CAR_4')).toBe(
    true,
  );

  const server = scriptServer({});
  await expect(driverService.setServicePreference('PRO', true)).rejects.toThrow('Dịch vụ đã ngưng hỗ trợ.');
  expect(server.calls()).toEqual([]);
});

test('a driver’s destination counts until it expires', () => {
  const now = Date.UTC(2026, 0, 31);
  const until = (destinationExpiresAt: string | null) =>
    driverDestinationConfigured({ destinationLat: 10.7, destinationLng: 106.7, destinationExpiresAt }, now);
  expect([until(null), until('2026-01-31T00:00:01Z'), until('2026-01-31T00:00:00Z'), until('mai')]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect([driverDestinationConfigured({ destinationLat: 10.7 }, now), driverDestinationConfigured(null, now)]).toEqual([
    false,
    false,
  ]);
});

test('the name of a vehicle consists of what is known of it', () => {
  const name = (vehicleBrand?: string, vehicleModel?: string) =>
    driverVehicleName({ registrationProfile: { vehicleBrand, vehicleModel } });
  expect([name(' Honda ', 'Wave'), name('Honda', ' '), name(), driverVehicleName(null)]).toEqual([
    'Honda Wave',
    'Honda',
    null,
    null,
  ]);
});
