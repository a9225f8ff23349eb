/*
 * Checks the inbox, the news and the preferences through the service's own HTTP routes, as an app
 * would use them. Before each test the rider signs in, and the helpers send that token with their
 * requests. Notifications are created through the local route, then read back page by page or as
 * counts. The tests compare with what the service already holds, or mark everything as read first,
 * instead of expecting an empty inbox.
 */
import { serviceForTests } from './testClient.ts';

const RIDER = '0901234567';

const service = serviceForTests();
let token: string;

beforeEach(async () => {
  token = await service.signIn('rider', RIDER);
});

const get = async (path: string) => (await service.send('GET', path, undefined, token)).body;
const post = async (path: string, body?: object) => (await service.send('POST', path, body, token)).body;
/**
 * `notice` is spread last, so a test can replace any of the defaults.
 */
const tell = (notice: object) =>
  service.send('POST', '/__local/notifications', { role: 'rider', phone: RIDER, title: 'T', body: 'B', ...notice });

test('the pages of the inbox have no gaps or repetitions, although new notifications arrive in between', async () => {
  await tell({ type: 'ADMIN_MESSAGE', times: 50 });
  const first = await get('/notifications/?take=40');
  // These three arrive in front of the first page. With pages counted by position, the second page
  // would start three places too early and repeat the last three ids of the first.
  await tell({ type: 'ADMIN_MESSAGE', times: 3 });
  const second = await get(`/notifications/?take=40&cursor=${first.nextCursor}`);

  const ids = [...first.items, ...second.items].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(second.nextCursor).toBeNull();
  // The full inbox also holds the three late arrivals, which neither page may contain; hence the 3
  // less.
  expect(ids).toHaveLength((await get('/notifications/?take=200')).items.length - 3);
});

test('notifications of chats and of rides are counted separately, and each kind is marked as read by its own call', async () => {
  // Brings both counts to zero, whatever the rider has received so far.
  await post('/notifications/read-all');
  const counts = async () => [
    (await get('/notifications/unread-count')).count,
    (await get('/notifications/activity-unread-count')).count,
  ];
  // Both ride notifications have the same type, and their data decides: ACCEPTED counts as
  // activity, RIDE_SEARCH_FAILED as a general notification. The two chat messages appear in
  // neither count, which gives [1, 1].
  await tell({ type: 'RIDE_STATUS_UPDATED', data: { status: 'ACCEPTED' } });
  await tell({ type: 'RIDE_STATUS_UPDATED', data: { type: 'RIDE_SEARCH_FAILED' } });
  await tell({ type: 'CHAT_MESSAGE', data: { conversationId: 'c1' } });
  await tell({ type: 'CHAT_MESSAGE', data: { conversationId: 'c2' } });
  expect(await counts()).toEqual([1, 1]);

  await post('/notifications/chat-read', { conversationId: 'c1' });
  await post('/notifications/activity-read');
  const unread = (await get('/notifications/?take=40')).items.filter(({ readAt }: { readAt: unknown }) => !readAt);
  // The latest comes first. Chat c1 and the accepted ride are gone, because each call has marked
  // only its own kind.
  expect(unread.map(({ type, data }: { type: string; data: object }) => [type, data])).toEqual([
    ['CHAT_MESSAGE', { conversationId: 'c2' }],
    ['RIDE_STATUS_UPDATED', { type: 'RIDE_SEARCH_FAILED' }],
  ]);
  const { readAt } = await post(`/notifications/${unread[1].id}/read`);
  // Reading a second time must not move the time of the first.
  expect((await post(`/notifications/${unread[1].id}/read`)).readAt).toBe(readAt);
  // The message of c2 is still unread, yet both counts are zero, as chats are left out of them.
  expect(await counts()).toEqual([0, 0]);
});

test('news fill two pages, and each account has its own read marks', async () => {
  const first = await get('/platform/news?take=20');
  const second = await get(`/platform/news?take=20&cursor=${first.nextCursor}`);
  expect(second.items.length).toBeGreaterThan(0);
  // The sum is the full number only if the second page is the last one, so this test needs a stock
  // of news that fits into two pages of 20.
  const count = first.items.length + second.items.length;
  expect(await get('/platform/news/unread-count')).toEqual({ count });

  const { readAt } = await post(`/platform/news/${first.items[0].id}/read`);
  expect(await get(`/platform/news/${first.items[0].id}`)).toMatchObject({ readAt });
  expect(await get('/platform/news/unread-count')).toEqual({ count: count - 1 });
  // The rider has read one article by now, but the driver's count is still the full one.
  const driver = await service.signIn('driver', '0907654321');
  expect((await service.send('GET', '/platform/news/unread-count', undefined, driver)).body).toEqual({ count });
});

test('with `onlyIfUnset`, a choice that another phone has made stays', async () => {
  const choose = (preferences: object, onlyIfUnset: boolean) =>
    service.send('PATCH', '/me/preferences', { preferences, onlyIfUnset }, token);
  await choose({ soundEnabled: false }, false);
  // The sound has been set already and stays off; the vibration had no value yet, so it is taken
  // over.
  const { body } = await choose({ soundEnabled: true, vibrateOnOffer: true }, true);
  expect(body.preferences).toEqual({ soundEnabled: false, vibrateOnOffer: true });
});
