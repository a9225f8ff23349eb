import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { updateActionConnection } from '@/core/network/connectionMonitor';
import { useAuthStore } from '@/core/session/authStore';
import { getRememberedPhone } from '@/core/session/rememberedPhones';
import { clearOtpRequestCooldown } from '@/core/signIn/otpRequests';
import { secureStorage } from '@/platform/secureStorage';
import { testDevice } from '@/platform/testDevice';
import { getContactFieldFlow, peekContactField, subscribeContactFields } from './contactFields';

const NOW = Date.UTC(2026, 0, 31);
const MINUTE = 60_000;
const CODE = '123456';
const OWN = '0901234567';
const NEW = '0988888888';
const BASE = '/me/rider-phone-change';
const JOURNAL = '@zuvo/contact-field/v1/rider:an:phone';

const at = (ms: number) => new Date(NOW + ms).toISOString();
const inMs = (ms: number) => new Date(Date.now() + ms).toISOString();
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

const aRequest = (changes = {}) => ({
  requestId: 'r1',
  phone: NEW,
  status: 'ACTIVE',
  serverTime: new Date().toISOString(),
  requestExpiresAt: at(30 * MINUTE),
  otpExpiresAt: at(5 * MINUTE),
  retryAfterSec: 0,
  ...changes,
});
const anAccount = (phone = OWN) => ({ id: 'an', role: 'rider', phone });
const aResult = () => ({
  request: aRequest({ status: 'APPLIED' }),
  session: { token: 'newer token', profile: anAccount(NEW) },
});

let session = 0;

/** The rider's number, with a server that knows of no change unless the script says so. */
async function startPhoneFlow(script: Parameters<typeof scriptServer>[0] = {}) {
  const server = scriptServer({
    'GET /me/': { data: anAccount() },
    [`GET ${BASE}`]: { data: null },
    [`POST ${BASE}/request`]: () => ({ data: aRequest() }),
    ...script,
  });
  const flow = getContactFieldFlow('rider', 'phone');
  await settle(flow.load());
  return { server, flow, phase: () => flow.getState().phase };
}

async function settle(action: Promise<void>) {
  await later(20);
  await action;
}

beforeEach(() => {
  jest.useFakeTimers({ now: NOW });
  testDevice.reset();
  session += 1;
  useAuthStore.setState({ token: `token ${session}`, profile: { id: 'an', role: 'rider', phone: OWN }, role: 'rider' });
  clearOtpRequestCooldown('phone-change:rider:an');
});

afterEach(() => {
  jest.useRealTimers();
});

test('a wrong code may be corrected, too many lock the entry for as long as the server says', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/verify`]: [
      { status: 400, data: { code: 'RIDER_PHONE_OTP_INVALID' } },
      { status: 429, data: { retryAfterSec: 90 } },
      { data: aResult() },
    ],
  });
  await settle(flow.request(NEW));
  for (const code of ['12345', 'abcdef', '000000']) await settle(flow.verify(code));
  expect(phase()).toBe('pending');

  await settle(flow.verify('111111'));
  jest.setSystemTime(NOW - 24 * 60 * MINUTE); // the phone's clock is put back: the lock does not get longer
  await settle(flow.verify(CODE));
  expect(server.calls().filter((call) => call.endsWith('/verify'))).toHaveLength(2);

  await later(90_000);
  await settle(flow.verify(CODE));
  expect(flow.getState()).toMatchObject({ phase: 'applied', current: NEW, busy: false, error: null });
  expect(useAuthStore.getState()).toMatchObject({ token: 'newer token', profile: { phone: NEW } });
  expect(getContactFieldFlow('rider', 'phone')).toBe(flow);
  expect(await secureStorage.get(JOURNAL)).toBeNull();
});

test('an error about the code disappears when the code expires, an error about the number stays', async () => {
  const { flow, server } = await startPhoneFlow({
    [`POST ${BASE}/verify`]: { status: 429, data: { error: 'Nhập sai quá nhiều lần.', retryAfterSec: 90 } },
  });
  await settle(flow.request(NEW));
  server.answer(`GET ${BASE}`, () => ({ data: aRequest() }));
  await settle(flow.verify(CODE));
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ phase: 'pending', error: { response: { status: 429 } } });

  await later(31 * MINUTE);
  server.answer(`GET ${BASE}`, { data: null });
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ phase: 'editing', draft: NEW, error: null });

  server.answer(`POST ${BASE}/request`, { status: 409, data: { error: 'Số điện thoại này đã có tài khoản.' } });
  await settle(flow.request(NEW));
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ phase: 'editing', error: { response: { status: 409 } } });
});

test('after a code has expired, the user can request another one, also for a corrected number', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/request`]: () => ({ data: aRequest({ otpExpiresAt: inMs(5 * MINUTE) }) }),
  });
  await settle(flow.request(NEW, '/uploads/1.jpg'));
  server.answer(`GET ${BASE}`, { data: aRequest() });
  await later(5 * MINUTE);
  server.answer(`GET ${BASE}`, () => ({ data: aRequest() }));
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ phase: 'expired', draft: NEW });

  server.answer(`POST ${BASE}/request`, { status: 409, data: { error: 'Số điện thoại này đã có tài khoản.' } });
  flow.updateDraft('0977777777');
  await settle(flow.request('0977777777', '/uploads/2.jpg'));
  await settle(flow.load());
  // The corrected number stays in the field.
  expect(flow.getState()).toMatchObject({ phase: 'expired', draft: '0977777777' });

  await later(5 * MINUTE);
  server.answer(`POST ${BASE}/request`, () => ({ data: aRequest({ otpExpiresAt: inMs(5 * MINUTE) }) }));
  await settle(flow.request(NEW, '/uploads/1.jpg'));
  expect(phase()).toBe('pending');
});

test('while an operator checks a number, the user can request another one, but not the same one again', async () => {
  const inReview = { status: 'PENDING', otpExpiresAt: '', subscriberInfoProofUrl: '/uploads/1.jpg' };
  const { flow, server } = await startPhoneFlow({ [`GET ${BASE}`]: () => ({ data: aRequest(inReview) }) });
  await settle(flow.request(NEW, '/uploads/1.jpg'));
  expect(server.calls()).not.toContain(`POST ${BASE}/request`);

  const other = aRequest({ ...inReview, requestId: 'r2', phone: '0977777777' });
  server.answer(`POST ${BASE}/request`, { data: other });
  await settle(flow.request('0977777777', '/uploads/2.jpg'));
  expect(flow.getState()).toMatchObject({ phase: 'pending', target: '0977777777', pending: { requestId: 'r2' } });
});

test('a code without an answer blocks other requests only for as long as it could still be accepted', async () => {
  const { flow, phase, server } = await startPhoneFlow({ [`POST ${BASE}/verify`]: 'lost' });
  await settle(flow.request(NEW));
  server.answer(`GET ${BASE}`, () => ({ data: aRequest() }));
  await settle(flow.verify(CODE));
  await later(9 * MINUTE);
  await settle(flow.load());
  expect(phase()).toBe('uncertain');
  await later(2 * MINUTE);
  await settle(flow.load());
  expect(phase()).toBe('expired');
});

test('a press does not wait for the reload of a page, and is busy at once until its own end', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/request`]: () => ({ data: aRequest(), afterMs: 1_000 }),
  });
  server.answer('GET /me/', { data: anAccount(), afterMs: 14_000 });
  const reading = flow.load();
  await later(10);
  const asking = flow.request(NEW);
  expect(flow.getState().busy).toBe(true);
  await reading;
  void flow.request('0977777777'); // a second press
  await later(100);
  expect(flow.getState().busy).toBe(true);
  await later(1_000);
  await asking;
  expect(phase()).toBe('pending');
  expect(server.calls().filter((call) => call.endsWith('/request'))).toHaveLength(1);

  await later(14_000);
  expect(flow.getState().target).toBe(NEW); // the answer to the interrupted reload is ignored
});

test('the pages are drawn again only if something has changed', async () => {
  const { flow, server } = await startPhoneFlow();
  await settle(flow.request(NEW));
  server.answer(`GET ${BASE}`, () => ({ data: aRequest(), afterMs: 300 }));
  const draw = jest.fn();
  const unsubscribe = subscribeContactFields(draw);
  for (let reading = 0; reading < 3; reading += 1) {
    await later(5_000);
    await Promise.all([flow.load(), later(1_000)]);
  }
  expect(draw).not.toHaveBeenCalled();

  server.answer(`GET ${BASE}`, () => ({ data: aRequest({ status: 'REJECTED', rejectionReason: 'Ảnh mờ.' }) }));
  await settle(flow.load());
  expect(draw).toHaveBeenCalledTimes(1);
  expect(peekContactField('rider', 'phone')).toMatchObject({ phase: 'rejected', pending: { reason: 'Ảnh mờ.' } });
  unsubscribe();
});

test('a failed reload shows no error, but heeds a lock; a failed press says why', async () => {
  const trouble = { status: 503, data: { error: 'Máy chủ đang bận.' } };
  const { flow, server } = await startPhoneFlow();
  server.answer(`GET ${BASE}`, { status: 429, data: { retryAfterSec: 60 } });
  await settle(flow.load());
  expect(flow.getState().error).toBeNull();
  await settle(flow.request(NEW));
  expect(server.calls()).not.toContain(`POST ${BASE}/request`);

  await later(60_000);
  server.answer(`POST ${BASE}/request`, trouble);
  await settle(flow.request(NEW));
  expect(flow.getState().error).toMatchObject({ response: { status: 503 } });
});

test('a request whose answer was lost is "uncertain" only until a reload finds it', async () => {
  const { flow, phase, server } = await startPhoneFlow({ [`POST ${BASE}/request`]: 'lost' });
  await settle(flow.request(NEW));
  expect([phase(), flow.getState().error]).toEqual(['uncertain', expect.any(Error)]);
  server.answer(`GET ${BASE}`, () => ({ data: aRequest() }));
  await settle(flow.load());
  expect([phase(), flow.getState().error]).toEqual(['pending', null]);
});

test('a rejected number can be sent again only with another photo, and its rejection can be acknowledged', async () => {
  const rejected = { status: 'REJECTED', rejectionReason: 'Ảnh mờ.', subscriberInfoProofUrl: '/uploads/1.jpg' };
  const { flow, phase, server } = await startPhoneFlow({
    [`GET ${BASE}`]: { data: aRequest(rejected) },
    [`POST ${BASE}/request`]: { status: 409, data: { error: 'Số điện thoại này đã có tài khoản.' } },
    [`POST ${BASE}/acknowledge`]: 'lost',
  });
  await settle(flow.request(NEW, '/uploads/1.jpg'));
  expect(server.calls()).not.toContain(`POST ${BASE}/request`);
  flow.updateDraft('0977777777');
  await settle(flow.request('0977777777', '/uploads/2.jpg'));
  expect(flow.getState()).toMatchObject({ phase: 'rejected', draft: '0977777777', pending: { requestId: 'r1' } });

  await settle(flow.dismiss());
  expect(phase()).toBe('rejected'); // the server still shows it
  server.answer(`GET ${BASE}`, { data: null });
  await settle(flow.dismiss());
  expect(flow.getState()).toMatchObject({ phase: 'editing', draft: OWN, pending: null });
});

test('while the outcome of a code is unknown, nothing else is requested, and reloads change nothing', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/verify`]: ['lost', { data: aResult() }],
    [`GET ${BASE}/result/r1`]: { status: 404 },
  });
  await settle(flow.request(NEW));
  await settle(flow.verify(CODE));
  server.answer(`GET ${BASE}`, () => ({ data: aRequest() }));
  await settle(flow.load());
  await settle(flow.request('0977777777'));
  expect(phase()).toBe('uncertain');
  await settle(flow.retry());
  expect(phase()).toBe('applied');
});

test('the outcome of a code whose answer was lost is found out, also when no page is open', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/verify`]: 'lost',
    [`GET ${BASE}/result/r1`]: { data: aResult() },
  });
  await settle(flow.request(NEW));
  await settle(flow.verify(CODE));
  server.answer('GET /me/', 'lost', { data: anAccount(NEW) });
  await later(60_000);
  expect(phase()).toBe('applied');
  expect(useAuthStore.getState().token).toBe('newer token');
  expect(await getRememberedPhone('rider')).toBe(NEW);
});

test('the outcome of a code is not asked for in the background, but after the return', async () => {
  const { flow, phase, server } = await startPhoneFlow({
    [`POST ${BASE}/verify`]: 'lost',
    [`GET ${BASE}/result/r1`]: { data: aResult() },
  });
  await settle(flow.request(NEW));
  server.answer('GET /me/', 'lost');
  await settle(flow.verify(CODE));
  testDevice.set('appState', 'background');
  await later(5_000); // running requests end
  const asked = server.calls().length;
  await later(60_000);
  expect([server.calls().length, phase()]).toEqual([asked, 'uncertain']);
  server.answer('GET /me/', { data: anAccount(NEW) });
  testDevice.set('appState', 'active');
  await later(1_000);
  expect(phase()).toBe('applied');
});

test('after a number was changed elsewhere, the next sign-in offers the new one', async () => {
  await startPhoneFlow({ 'GET /me/': { data: anAccount(NEW) } });
  expect(useAuthStore.getState().profile?.phone).toBe(NEW);
  expect(await getRememberedPhone('rider')).toBe(NEW);
});

test('without a connection nothing is sent, no code is spent, and the user is told', async () => {
  const { flow, phase, server } = await startPhoneFlow();
  updateActionConnection('offline');
  const asking = flow.request(NEW);
  await later(11_000);
  await asking;
  expect(phase()).toBe('editing');
  expect(flow.getState().error).toMatchObject({ code: 'ERR_NETWORK' });
  expect(server.calls()).not.toContain(`POST ${BASE}/request`);

  updateActionConnection('online');
  await settle(flow.request(NEW));
  expect(phase()).toBe('pending');
});

test('if the storage hangs, the user can still type, but nothing is sent that could not be stored', async () => {
  const { flow, server } = await startPhoneFlow();
  testDevice.set('secureStorageWrites', 'hang');
  for (const draft of ['0', '09', NEW]) flow.updateDraft(draft);
  expect(flow.getState().draft).toBe(NEW);
  const asking = flow.request(NEW);
  await later(7_000);
  await asking;
  expect(flow.getState()).toMatchObject({ phase: 'editing', draft: NEW, busy: false });
  expect(flow.getState().error).toBeTruthy();
  expect(server.calls()).not.toContain(`POST ${BASE}/request`);

  testDevice.set('secureStorageWrites', undefined); // the writes that hung never end
  const askingAgain = flow.request(NEW);
  await later(3_500);
  await askingAgain;
  expect(flow.getState().phase).toBe('pending');
});

test('a stored change of another session, or one that cannot be read, is ignored', async () => {
  const { flow } = await startPhoneFlow();
  flow.updateDraft(NEW);
  await later(10);
  const stored = await secureStorage.get(JOURNAL);
  expect(stored).toContain(NEW);

  for (const text of [stored ?? '', '{', '{"binding":"","value":{"phase":"applied"}}']) {
    await secureStorage.set(JOURNAL, text);
    useAuthStore.setState({ token: `another ${text.length}` });
    const next = getContactFieldFlow('rider', 'phone');
    await settle(next.load());
    expect(next.getState()).toMatchObject({ loaded: true, draft: OWN, phase: 'editing' });
  }
  flow.updateDraft('0977777777');
  expect(flow.getState().draft).toBe(NEW); // the old session's flow has ended
});

test.each(['phone', 'email'] as const)(
  'an empty body means, like null, that no change of the %s is open',
  async (kind) => {
    scriptServer({
      'GET /me/': { data: anAccount() },
      'GET /me/private-profile': { data: { email: 'cu@gmail.com' } },
      [`GET ${BASE}`]: { data: '' },
      'GET /me/email-verification': { data: '' },
    });
    const flow = getContactFieldFlow('rider', kind);
    await settle(flow.load());
    expect(flow.getState()).toMatchObject({ phase: 'editing', error: null });
  },
);

test('if another account has the new address, the user is back at the field, which still holds it', async () => {
  clearOtpRequestCooldown('email:rider:an');
  const verification = () => ({
    requestId: 'e1',
    email: 'moi@gmail.com',
    status: 'PENDING',
    challenge: 'c1',
    serverTime: new Date().toISOString(),
    expiresAt: at(5 * MINUTE),
    retryAfterSec: 0,
  });
  const server = scriptServer({
    'GET /me/private-profile': { data: { email: 'cu@gmail.com', emailUnverified: true } },
    'GET /me/email-verification': { data: null },
    'POST /me/email-verification/request': () => ({ data: verification() }),
    'POST /me/email-verification/verify': { status: 409, data: { code: 'EMAIL_ALREADY_REGISTERED' } },
    'PATCH /me/': 'lost',
  });
  const flow = getContactFieldFlow('rider', 'email');
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ current: '', unverifiedEmail: 'cu@gmail.com', draft: 'cu@gmail.com' });

  server.answer('GET /me/email-verification', () => ({ data: verification() }));
  await settle(flow.request(' Moi@gmail.com'));
  await settle(flow.verify(CODE));
  await settle(flow.load());
  expect(flow.getState()).toMatchObject({ phase: 'editing', draft: ' Moi@gmail.com', target: '' });

  server.answer('GET /me/private-profile', { status: 404, data: { code: 'KYC_PROFILE_NOT_FOUND' } });
  server.answer('GET /me/', { data: anAccount() });
  await settle(flow.request('')); // removed, although the answer is lost
  expect(flow.getState()).toMatchObject({ phase: 'applied', current: '', unverifiedEmail: undefined });
});
