/*
 * Runs the support service against a scripted server, mostly where an answer is lost, the app
 * restarts or the session ends midway. Every test begins with `startApp`, which loads the modules
 * anew, so attempts remembered in memory do not pass from one test to the next. The tests then
 * compare the request bodies that the server received, above all their `requestId`.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import type { ReceivedRequest, ScriptedAnswer } from '@/core/api/scriptedServer';

const RIDE = 'ride-1';
const form = { category: 'PAYMENT', subject: 'Giá không đúng', description: 'Thu hơn 15.000 đồng.', rideId: RIDE };
const { signal } = new AbortController();

/** Returns the ticket as the server does, with its `requestId` as the id. */
const taken = ({ body }: ReceivedRequest): ScriptedAnswer => {
  // `create` accepts a ticket only if its id equals the `requestId` and its `rideId` is the one
  // asked for, so the other fields are sent back as well.
  const { requestId: id, ...fields } = body as { requestId: string };
  return { data: { ...fields, id, status: 'RECEIVED', messages: [] } };
};
/**
 * Takes the id from the end of the path: `GET /support/abc` gives a ticket with the id `abc`.
 */
const found = ({ call }: ReceivedRequest): ScriptedAnswer => ({
  data: { id: call.split('/').pop(), rideId: RIDE, status: 'RECEIVED' },
});

beforeEach(() => {
  // The next import then builds a new, empty `memory` of attempts, as a restart of the app does.
  jest.resetModules();
});

/** An app that was just started. The phone's storage may be that of an earlier run. */
async function startApp(storageBefore?: object) {
  // Must come before the imports, because they decide which storage the service is bound to.
  // `doMock` is not hoisted, so it can use the argument.
  jest.doMock('@/platform/storage', () => storageBefore ?? jest.requireActual('@/platform/storage'));
  const phoneStorage = await import('@/platform/storage');
  const { testDevice } = await import('@/platform/testDevice');
  const { scriptServer } = await import('@/core/api/scriptedServer');
  const { setApiAuthToken } = await import('@/core/api/apiToken');
  const { useAuthStore } = await import('@/core/session/authStore');
  const files = await import('@/platform/files');
  const { supportService } = await import('./supportService');
  // Both are needed: an attempt takes profile and token from the store, but its session check
  // comes from the API token module.
  setApiAuthToken('token');
  useAuthStore.setState({ token: 'token', profile: { id: 'rider-1', role: 'rider', phone: '0901234567' } });

  const server = scriptServer({
    'POST /support/uploads': { data: { url: '/uploads/support/1.jpg' } },
    'POST /support': taken,
  });
  const sent = (call: string) => server.requests.filter((request) => request.call === call).map(({ body }) => body);
  // Photos are told apart by content, so two names with the default content stand for the same
  // photo.
  const photo = async (name: string, content = 'a photo') => {
    await files.writeText(`${files.cacheFolder}${name}`, content);
    return `${files.cacheFolder}${name}`;
  };
  return { phoneStorage, testDevice, server, supportService, setApiAuthToken, sent, photo };
}

test.each<[string, ScriptedAnswer]>([
  ['is lost', 'lost'],
  ['is a server error', { status: 503 }],
  ['is a timeout of the server', { status: 408 }],
  ['is empty', { data: '' }],
])('a ticket that has arrived is found if its answer %s', async (_name, answer) => {
  const { server, supportService, sent } = await startApp();
  // The route for reading the ticket can be set up only now, because its path contains the
  // `requestId` that the service has just made.
  server.answer('POST /support', (request) => {
    server.answer(`GET /support/${(request.body as { requestId: string }).requestId}`, found);
    return answer;
  });
  expect(await supportService.createForRide(form, null, signal)).toMatchObject({ rideId: RIDE, status: 'RECEIVED' });
  // One request only: the ticket was confirmed by reading it, not by sending it again.
  expect(sent('POST /support')).toHaveLength(1);
});

test('if the app is closed between the photo and the ticket, neither is sent twice', async () => {
  const before = await startApp();
  // The upload still succeeds, so the storage keeps the `requestId` together with the address of
  // the photo.
  before.server.answer('POST /support', 'lost');
  await expect(before.supportService.createForRide(form, await before.photo('a.jpg'), signal)).rejects.toThrow();

  // Forgets the memory but hands on the storage, so the second run knows only what was saved.
  jest.resetModules();
  const app = await startApp(before.phoneStorage);
  await app.supportService.createForRide(form, await app.photo('b.jpg'), signal); // the same photo, chosen again
  expect(app.sent('POST /support/uploads')).toEqual([]);
  // Equal bodies mean the same `requestId` and the same `attachmentUrl`, although the photo now
  // has another file name.
  expect(app.sent('POST /support')).toEqual(before.sent('POST /support'));

  // The first ticket has arrived, so this is a new one.
  await app.supportService.createForRide(form, await app.photo('c.jpg'), signal);
  const [first, second] = app.sent('POST /support') as { requestId: string }[];
  expect(second.requestId).not.toBe(first.requestId);
});

test('another photo makes another ticket, and no ticket is sent without its photo', async () => {
  const { server, supportService, sent, photo } = await startApp();
  server.answer('POST /support', { status: 400 });
  for (const content of ['one', 'two']) {
    await expect(supportService.createForRide(form, await photo(content, content), signal)).rejects.toThrow();
  }
  // The form is the same both times. The ids differ because the digest of the photo is part of the
  // key of an attempt.
  expect(new Set(sent('POST /support').map((body) => (body as { requestId: string }).requestId)).size).toBe(2);

  // A blank address is refused by `uploadImage`, so the number of tickets sent stays at two.
  server.answer('POST /support/uploads', { data: { url: ' ' } });
  await expect(supportService.createForRide(form, await photo('three', 'three'), signal)).rejects.toThrow();
  expect(sent('POST /support')).toHaveLength(2);
});

test('two presses at once are one ticket, also when the phone’s storage hangs', async () => {
  jest.useFakeTimers();
  const { testDevice, supportService, sent } = await startApp();
  testDevice.set('storageReads', 'hang');
  testDevice.set('storageWrites', 'hang');
  const tickets = Promise.all([1, 2].map(() => supportService.createForRide(form, null, signal)));
  // Lets 20 seconds of fake time pass, so that both presses get beyond the hanging storage.
  await jest.advanceTimersByTimeAsync(20_000);
  const [first, second] = await tickets;
  expect(first.id).toBe(second.id);
  // Both presses do send a request, but with one id: the second finds the attempt of the first in
  // `memory`, although nothing could be stored.
  expect(sent('POST /support')).toHaveLength(2);
  jest.useRealTimers();
});

test('after a sign-out during the upload of the photo, no ticket is sent', async () => {
  const { server, supportService, setApiAuthToken, sent, photo } = await startApp();
  // The sign-out falls between the two sender checks of `createForRide`: the upload was allowed,
  // the ticket after it is not.
  server.answer('POST /support/uploads', () => {
    setApiAuthToken(null);
    return { data: { url: '/uploads/support/1.jpg' } };
  });
  await expect(supportService.createForRide(form, await photo('a.jpg'), signal)).rejects.toThrow('Lần gửi đã dừng.');
  expect(sent('POST /support')).toEqual([]);
});

test('a reply that has arrived is found in the ticket, and a lost one is sent again with the same id', async () => {
  const { server, supportService, sent } = await startApp();
  const POST = 'POST /support/t1/messages';
  server.answer(POST, 'lost');
  // The ticket can be read but lacks the message, so the reply counts as not arrived and its
  // attempt is kept.
  server.answer('GET /support/t1', { data: { id: 't1', status: 'IN_PROGRESS', messages: [] } });
  await expect(supportService.reply('t1', 'Tôi trả tiền mặt.', true)).rejects.toThrow();
  // Now the reply arrives and only its answer is lost. The message appears in the ticket with the
  // `requestId` as its id, which is how the service recognises it.
  server.answer(POST, ({ body }) => {
    const message = { id: (body as { requestId: string }).requestId, sender: 'USER', body: 'Tôi trả tiền mặt.' };
    server.answer('GET /support/t1', { data: { id: 't1', status: 'IN_PROGRESS', messages: [message] } });
    return 'lost';
  });
  expect(await supportService.reply('t1', 'Tôi trả tiền mặt.', true)).toMatchObject({ body: 'Tôi trả tiền mặt.' });
  const [first, second] = sent(POST);
  expect(second).toEqual(first);

  server.answer(POST, { data: { id: 'm1', sender: 'USER', body: 'Tôi trả tiền mặt.' } });
  // Without the third argument no id is sent, and the answer is accepted although its id `m1`
  // matches nothing.
  await supportService.reply('t1', 'Tôi trả tiền mặt.'); // about a parcel
  expect(sent(POST)[2]).toEqual({ body: 'Tôi trả tiền mặt.' });
});

// The columns are the action, a status that proves it was carried out, and one that shows it was
// not.
test.each([
  ['CLOSE', 'CLOSED', 'RESOLVED'],
  ['CONFIRM_RESOLVED', 'CLOSED', 'RESOLVED'],
  ['REOPEN', 'IN_PROGRESS', 'RESOLVED'],
] as const)('%s without an answer counts when the ticket is %s, not %s', async (action, done, before) => {
  const { server, supportService } = await startApp();
  server.answer('POST /support/t1/action', 'lost');
  server.answer('GET /support/t1', { data: { id: 't1', status: before } });
  await expect(supportService.action('t1', action)).rejects.toThrow();
  server.answer('GET /support/t1', { data: { id: 't1', status: done } });
  expect(await supportService.action('t1', action)).toMatchObject({ status: done });
});

test('a page with a ticket about another ride is refused, and an id cannot change the path of a request', async () => {
  const { server, supportService } = await startApp();
  // Belongs to a ride and a parcel at once, so the same ticket suits both lists.
  const own = { id: 't1', rideId: RIDE, deliveryId: 'd1' };
  const page = (...tickets: object[]) => server.answer('GET /support', { data: { tickets } });
  // Has no `nextCursor`: the list of a ride reads this as the last page, the list of a parcel
  // refuses it.
  page();
  expect(await supportService.listRide(RIDE)).toEqual({ tickets: [], nextCursor: null });
  // The answer does not say whether there is a next page.
  await expect(supportService.listDelivery('d1')).rejects.toThrow();
  // One ticket about another ride is enough to refuse the whole page, including the one that fits.
  page(own, { id: 't2', rideId: 'other' });
  await expect(supportService.listRide(RIDE)).rejects.toThrow('Chưa tải được đúng yêu cầu hỗ trợ của chuyến.');
  server.answer('GET /support', { data: { tickets: [own], nextCursor: null } });
  expect((await supportService.listDelivery('d1')).tickets).toHaveLength(1);

  await expect(supportService.detail('..')).rejects.toThrow();
  await expect(supportService.detail('a/../b')).rejects.toThrow();
  // The slashes arrive encoded, so the id stays a single part of the path.
  expect(server.calls().at(-1)).toBe('GET /support/a%2F..%2Fb');
});
