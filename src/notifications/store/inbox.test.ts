/*
 * Exercises the notification store with a scripted server, a test socket and a fake phone.
 * `follow` scripts the answers and subscribes the store; a test then mixes socket events, changed
 * answers and steps of fake time, and compares the list, the counters, the sounds and the
 * requests. The store, the socket and the phone are shared by the tests, so the hooks clear them.
 * Many tests turn on order: what arrives while a request is under way must survive its older
 * answer.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { Socket } from 'socket.io-client';
import { setActiveChatFocus } from '@/chat/conversations/activeChatFocus';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { assumeServerClock } from '@/core/api/serverClock';
import { holdSocket } from '@/core/api/socket';
import { testSocket } from '@/core/api/testSocket';
import { steadyNow } from '@/core/clock/steadyNow';
import { markSignOut } from '@/core/session/sessionRevision';
import { testDevice } from '@/platform/testDevice';
import { useNotificationPrefsStore } from '../preferences/notificationPrefsStore';
import { useNotificationStore } from './notificationStore';
import { dismissAccountNotifications } from './presentedNotifications';

/**
 * Months count from 0 in `Date.UTC`, so 5 is June.
 */
const NOW = Date.UTC(2026, 5, 1, 2);

/**
 * Unless changed, the notification is unread, listed in the inbox, makes a sound and never
 * expires, because its recipient is a rider. `change` is spread last and so replaces any of these
 * fields.
 */
const aNotification = (id: string, change: object = {}) => ({
  id,
  type: 'ADMIN_MESSAGE',
  title: `Title of ${id}`,
  body: 'B',
  readAt: null as string | null,
  createdAt: new Date(NOW).toISOString(),
  recipientRole: 'RIDER',
  rideId: null,
  ...change,
});
const READ = { readAt: new Date(NOW).toISOString() };
/**
 * Without a cursor the page is the last one.
 */
const page = (items: unknown[], nextCursor: string | null = null): ScriptedAnswer => ({ data: { items, nextCursor } });
/**
 * Takes `unknown`, so that a test can also send a count that is not a number.
 */
const count = (count: unknown): ScriptedAnswer => ({ data: { count } });

const LIST = 'GET /notifications/';
const UNREAD = 'GET /notifications/unread-count';
const ACTIVITY = 'GET /notifications/activity-unread-count';

const inbox = () => useNotificationStore.getState();
const ids = () => inbox().items.map(({ id }) => id);
const unread = () =>
  inbox()
    .items.filter(({ readAt }) => !readAt)
    .map(({ id }) => id);
/** Sets the server's clock, whatever the phone's clock says. */
const serverSaysNow = () => assumeServerClock(NOW - steadyNow());
const later = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const arrive = (notification: object) => testSocket.emit('notification:new', notification);
const heard = () => testDevice.records('playedSounds').length;

let server: ReturnType<typeof scriptServer>;
/**
 * Counts from the last `follow`, which makes a new server, and includes the first counts that the
 * subscription reads.
 */
const asked = (call: string) => server.calls().filter((received) => received === call).length;

/** Signed in, with the inbox on the socket and its first counts read. */
async function follow(script: Parameters<typeof scriptServer>[0] = {}) {
  // The script has to stand before the subscription, which sends requests at once. `script` is
  // spread last, so a test can replace the default answers.
  server = scriptServer({
    [LIST]: page([]),
    [UNREAD]: count(0),
    [ACTIVITY]: count(0),
    'POST /notifications/read-all': {},
    'POST /notifications/chat-read': {},
    ...script,
  });
  inbox().subscribeRealtime();
  await later();
}

beforeEach(() => {
  // The fake clock comes first, because `serverSaysNow` works out the server's time from the
  // steady clock.
  jest.useFakeTimers({ now: NOW });
  serverSaysNow();
  testDevice.reset();
  // Listeners left by an earlier test would handle this test's events as well.
  for (const emitter of [testSocket, testSocket.io]) emitter.removeAllListeners();
  holdSocket(testSocket as unknown as Socket, 'token');
});
afterEach(() => {
  setActiveChatFocus(null);
  useNotificationPrefsStore.setState({ chatNotifyEnabled: true });
  // Also ends the subscription, so the next test has to call `follow` again.
  inbox().clear();
  jest.useRealTimers();
});

test('an answer without a list is a failure, not an empty inbox', async () => {
  await follow({ [LIST]: { data: '' } });
  await inbox().fetchList();
  expect(inbox().listFailed).toBe(true);
});

test('a broken notification is left out, a broken field is left empty', async () => {
  // The first two entries have no id and are dropped. The third keeps its id, while the number,
  // the object and the list in its other fields are replaced by empty values.
  await follow({ [LIST]: page([null, { title: 'no id' }, { id: 'n1', type: 7, title: {}, data: [], readAt: 0 }]) });
  await inbox().fetchList();
  const empty = { type: '', title: '', body: '', data: {}, readAt: null, createdAt: '', recipientRole: 'RIDER' };
  expect(inbox().items).toEqual([{ id: 'n1', ...empty, rideId: null }]);
  // The number 3 is not accepted as an id, so this payload is ignored like the two that are not
  // objects.
  for (const payload of [undefined, 'text', { id: 3 }]) arrive(payload as object);
  expect(ids()).toEqual(['n1']);
});

test('what arrives while the list is being read stays in it', async () => {
  const items = [aNotification('n2'), aNotification('n1')];
  await follow({ [LIST]: { ...(page(items) as object), afterMs: 100 } });
  const reading = inbox().fetchList();
  arrive(aNotification('n3'));
  // The page still has `n2` as unread, but the event is newer and its `readAt` has to win. Both
  // events have put their item on top; in the merged list `n2` is back behind `n3`, which the page
  // lacks.
  arrive(aNotification('n2', READ)); // read on another phone after the page was made
  await later(100);
  await reading;
  expect(ids()).toEqual(['n3', 'n2', 'n1']);
  expect(unread()).toEqual(['n3', 'n1']);
});

test('pages without anything to show are skipped, and the next page adds no duplicates', async () => {
  // Chats and ride activity are excluded from the inbox, so the first two pages leave nothing to
  // show.
  const chats = Array.from({ length: 40 }, (_, index) => aNotification(`c${index}`, { type: 'CHAT_MESSAGE' }));
  const steps = [aNotification('s1', { type: 'RIDE_CANCELLED' })];
  await follow({
    [LIST]: [
      page(chats, 'a'),
      page(steps, 'b'),
      page([aNotification('n3'), aNotification('n2')], 'c'),
      page([aNotification('n2'), aNotification('n1')]),
    ],
  });
  // One call reads three pages: the first, `a` and `b`. It stops at the page with `n3` and `n2`
  // and keeps the cursor `c` for the next call.
  await inbox().fetchList();
  expect([ids(), inbox().nextCursor]).toEqual([['n3', 'n2'], 'c']);
  // `reset: false` goes on from `c`. The repeated `n2` is dropped and `n1` is added.
  await inbox().fetchList({ reset: false });
  expect([ids(), inbox().nextCursor]).toEqual([['n3', 'n2', 'n1'], null]);
  expect(server.requests.filter(({ call }) => call === LIST).map(({ query }) => query.cursor)).toEqual([
    undefined,
    'a',
    'b',
    'c',
  ]);
});

test('after a lost connection the list and the counters are read again, and pages further down stay', async () => {
  const old = [aNotification('n3'), aNotification('n2'), aNotification('n1')];
  await follow({ [LIST]: [page(old.slice(0, 2), 'a'), page(old.slice(2), 'b')] });
  await inbox().fetchList();
  await inbox().fetchList({ reset: false });

  // `n3` is in this page and in the known list, so nothing is missing between them. The older `n2`
  // and `n1` stay, and so does the cursor `b`, which leads further down than `z`.
  server.answer(LIST, page([aNotification('n4'), aNotification('n3', READ)], 'z'));
  server.answer(UNREAD, count(3));
  testSocket.emit('connect');
  await later();
  expect([ids(), inbox().nextCursor]).toEqual([['n4', 'n3', 'n2', 'n1'], 'b']);
  expect([unread(), inbox().unreadCount]).toEqual([['n4', 'n2', 'n1'], 3]);

  // Nothing here is known, so there may be a gap between `n8` and `n4`. The old items are dropped,
  // and `y` leads through the gap.
  server.answer(LIST, page([aNotification('n9'), aNotification('n8')], 'y')); // more came than one page holds
  testSocket.emit('connect');
  await later();
  expect([ids(), inbox().nextCursor]).toEqual([['n9', 'n8'], 'y']);
});

test('a list that could not be read is read again after the next connection', async () => {
  await follow({ [LIST]: { status: 500 } });
  const onError = jest.fn();
  await inbox().fetchList({ onError });
  expect(inbox()).toMatchObject({ listFailed: true, loading: false });
  expect(onError).toHaveBeenCalledTimes(1);
  server.answer(LIST, page([aNotification('n1')]));
  // The new connection alone starts the reading; the test does not call `fetchList` again.
  testSocket.emit('connect');
  await later();
  expect([ids(), inbox().listFailed]).toEqual([['n1'], false]);
});

test('a list that was just read is read again only with `force`, however the clock of the phone is set', async () => {
  await follow();
  await inbox().fetchList();
  // An hour back on the phone's clock must not change the age of the list, which is measured in
  // elapsed time.
  jest.setSystemTime(NOW - 3_600_000);
  // One millisecond short of the 15 seconds during which a list or a counter still counts as just
  // read.
  await later(14_999);
  await inbox().fetchList();
  await inbox().fetchUnreadCount();
  expect([asked(LIST), asked(UNREAD)]).toEqual([1, 1]);
  await later(1);
  await inbox().fetchList();
  await inbox().fetchUnreadCount();
  // The list read just before is still new, so this third request is due to `force`.
  await inbox().fetchList({ force: true });
  expect([asked(LIST), asked(UNREAD)]).toEqual([3, 3]); // a counter from before would contradict the list
});

test('a notification sent again moves to the top, counts once and sounds once', async () => {
  await follow();
  arrive(aNotification('n1'));
  await later();
  // A silent type, so the single sound expected below belongs to the first arrival of `n1`.
  arrive(aNotification('n2', { type: 'VOUCHER_REFERRAL' }));
  // `n1` was unread before and still is: 2 + 1 - 1 leaves the counter at 2, while the item moves
  // to the top.
  arrive(aNotification('n1'));
  await later();
  expect([ids(), inbox().unreadCount, heard()]).toEqual([['n1', 'n2'], 2, 1]);
  // Now the item goes from unread to read: 2 + 0 - 1 gives 1, and `n2` is the one left.
  arrive(aNotification('n1', READ));
  await later();
  expect([unread(), inbox().unreadCount, heard()]).toEqual([['n2'], 1, 1]);
});

// The columns are the data, the ids expected in the inbox and the number of sounds. `ACCEPTED` is
// a sounding status; `ON_RIDE` and `CANCELLED` are not. A failed search is not ride activity, so
// it alone is listed.
test.each([
  ['a driver who accepts', { status: 'ACCEPTED' }, [], 1],
  ['a ride that begins', { status: 'ON_RIDE' }, [], 0],
  ['a search without a driver', { type: 'RIDE_SEARCH_FAILED', status: 'CANCELLED' }, ['n1'], 0],
])('%s', async (_, data, listed, sounds) => {
  await follow();
  server.answer(ACTIVITY, count(1));
  arrive(aNotification('n1', { type: 'RIDE_STATUS_UPDATED', data }));
  // Sent twice, to show that a repetition neither sounds nor counts again, even for a type that is
  // not listed.
  arrive(aNotification('n1', { type: 'RIDE_STATUS_UPDATED', data }));
  await later();
  expect([ids(), inbox().unreadCount, heard()]).toEqual([listed, listed.length, sounds]);
  // The activity counter becomes 1 for the two unlisted cases and stays at the 0 read by `follow`
  // for the listed one.
  expect(inbox().activityUnreadCount).toBe(listed.length ? 0 : 1);
});

test('a count that was requested before a notification came does not hide it', async () => {
  await follow();
  // The first answer is 0 and takes 100 ms, so it is older than the notification that arrives
  // meanwhile. A further request would get 1.
  server.answer(UNREAD, { ...(count(0) as object), afterMs: 100 }, count(1));
  const reading = inbox().fetchUnreadCount({ force: true });
  arrive(aNotification('n1'));
  await later(100);
  await reading;
  expect(inbox().unreadCount).toBe(1);
  // An answer that is not a number leaves the counter at its last value.
  server.answer(UNREAD, count('many'));
  await inbox().fetchUnreadCount({ force: true });
  expect(inbox().unreadCount).toBe(1);
});

test('a notification is read at once, even if the server still says unread; after a refusal it is unread again', async () => {
  const { id } = aNotification('n1');
  await follow({
    [LIST]: page([aNotification(id)]),
    [`POST /notifications/${id}/read`]: { data: { id, readAt: '2026-03-02T01:30:00.000Z' }, afterMs: 100 },
  });
  await inbox().fetchList();
  server.answer(UNREAD, count(1));
  await inbox().fetchUnreadCount({ force: true });

  const marking = inbox().markRead(id);
  // Checked before `marking` is awaited: the item and the counter change before the server has
  // answered.
  expect([unread(), inbox().unreadCount]).toEqual([[], 0]);
  // The scripted page still has `n1` as unread. While the mark is under way, it takes precedence
  // over the page.
  await inbox().fetchList({ force: true }); // the server answers as before the mark
  expect(unread()).toEqual([]);
  await later(100);
  await marking;
  expect([unread(), inbox().error]).toEqual([[], null]);
  // The answer holds just `id` and `readAt`, so it is merged into the item: the title stays, and
  // the server's time replaces the one set on the phone.
  expect(inbox().items).toMatchObject([{ title: aNotification(id).title, readAt: '2026-03-02T01:30:00.000Z' }]);

  server.answer(LIST, page([aNotification('n2')]));
  server.answer('POST /notifications/n2/read', { status: 404, data: { error: 'Không tìm thấy thông báo.' } });
  await inbox().fetchList({ force: true });
  await inbox().markRead('n2');
  expect(inbox().error).toBe('Không tìm thấy thông báo.');
  // After the refusal there is no mark left to lay over the page, so `n2` shows as unread again.
  await inbox().fetchList({ force: true });
  expect(unread()).toEqual(['n2']);
});

test('if only the answer to "mark all" was lost, the list and the counter show that it has worked', async () => {
  // The request for "mark all" gets no answer, although the two answers scripted below show that
  // the server has carried it out.
  await follow({ [LIST]: page([aNotification('n1')]), [UNREAD]: count(1), 'POST /notifications/read-all': 'lost' });
  await inbox().fetchList();
  server.answer(LIST, page([aNotification('n1', READ)]));
  server.answer(UNREAD, count(0));
  // Resolves despite the lost answer, unlike the refusal with status 500 in the next test.
  await inbox().markAllRead();
  expect([unread(), inbox().unreadCount]).toEqual([[], 0]);
});

test('"mark all" does not mark what comes while it runs, and changes nothing if it fails', async () => {
  await follow({ [LIST]: page([aNotification('n2'), aNotification('n1', READ)]), [UNREAD]: count(1) });
  await inbox().fetchList();
  server.answer('POST /notifications/read-all', { status: 500 });
  await expect(inbox().markAllRead()).rejects.toThrow();
  expect(unread()).toEqual(['n2']);

  server.answer('POST /notifications/read-all', { afterMs: 100 });
  server.answer(UNREAD, count(1));
  const marking = inbox().markAllRead();
  // Arrives during the 100 ms of the request. `n2` was there at the start and is marked; `n3` was
  // not and stays unread.
  arrive(aNotification('n3'));
  await later(100);
  await marking;
  expect([unread(), inbox().unreadCount]).toEqual([['n3'], 1]);
});

test("a driver's warning about a waiting rider disappears after half an hour, or on the return to the app", async () => {
  const warning = { recipientRole: 'DRIVER', data: { type: 'PICKUP_TIMEOUT_WARNING' } };
  await follow();
  arrive(aNotification('w1', warning));
  // The same warning for a rider has no expiry, and neither has the next one, because `soon` is
  // not a date that can be parsed.
  arrive(aNotification('n1', { ...warning, recipientRole: 'RIDER' }));
  arrive(aNotification('n2', { ...warning, createdAt: 'soon' }));
  await later(30 * 60_000 - 1);
  expect(ids()).toEqual(['n2', 'n1', 'w1']);
  // A warning counts as expired from the exact millisecond, so this last step removes `w1`, and
  // the counter goes from 3 to 2.
  await later(1);
  expect([ids(), inbox().unreadCount]).toEqual([['n2', 'n1'], 2]);

  arrive(aNotification('w2', { ...warning, createdAt: new Date().toISOString() }));
  testDevice.set('appState', 'background');
  // `w2` expires halfway through this hour, but it stays in the list while the app is in the
  // background.
  await later(60 * 60_000);
  expect(ids()).toContain('w2');
  testDevice.set('appState', 'active');
  expect(ids()).toEqual(['n2', 'n1']);
  // Created 90 minutes before the present time, so it has already expired on arrival and is not
  // added.
  arrive(aNotification('w2', { ...warning, createdAt: new Date(NOW).toISOString() }));
  expect(ids()).toEqual(['n2', 'n1']);
});

test('a phone whose clock is ahead shows a new warning all the same, for half an hour', async () => {
  const warning = aNotification('w1', { recipientRole: 'DRIVER', data: { type: 'PICKUP_TIMEOUT_WARNING' } });
  await follow({ [LIST]: page([warning]) });
  // By the phone's clock the warning is now 40 minutes old and would have expired at once.
  jest.setSystemTime(NOW + 40 * 60_000);
  // Puts the server's time back to `NOW` after the jump, so the half hour is counted from there.
  serverSaysNow();
  arrive(warning);
  // The warning has come by event and comes again with the list; neither way may drop it as
  // expired.
  await inbox().fetchList();
  expect(ids()).toEqual(['w1']);
  await later(30 * 60_000);
  expect(ids()).toEqual([]);
});

test('in the background only the push makes a sound', async () => {
  await follow();
  testDevice.set('appState', 'background');
  arrive(aNotification('n1'));
  await later();
  testDevice.set('appState', 'active');
  // Already known from the background, so its repetition in the foreground is silent too.
  arrive(aNotification('n1'));
  await later();
  expect([ids(), heard()]).toEqual([['n1'], 0]);
});

test.each([
  ['with chat notifications off', () => useNotificationPrefsStore.setState({ chatNotifyEnabled: false })],
  ['for the conversation on the screen', () => setActiveChatFocus('c1')],
])('%s a message makes no sound, counts as read and leaves the list of the phone', async (_, prepare) => {
  await follow();
  const data = { notificationType: 'CHAT_MESSAGE', conversationId: 'c1' };
  testDevice.send('notification', { id: 'p1', title: '', body: '', data });
  // `p2` belongs to another conversation, and `p3` has the right conversation but is not marked as
  // a chat message. Both must stay on the phone; `p1` alone matches on both counts.
  testDevice.send('notification', { id: 'p2', title: '', body: '', data: { ...data, conversationId: 'c2' } });
  testDevice.send('notification', { id: 'p3', title: '', body: '', data: { conversationId: 'c1' } });
  // Runs after the pushes are shown and before the message arrives, so it is the arrival that
  // removes `p1`.
  prepare();
  arrive(aNotification('n1', { type: 'CHAT_MESSAGE', data }));
  await later();

  // The server has to be told as well, since it keeps its own record of what is unread.
  expect(server.requests.at(-1)).toMatchObject({
    call: 'POST /notifications/chat-read',
    body: { conversationId: 'c1' },
  });
  expect(testDevice.send('shownNotifications')[0]?.map(({ id }) => id)).toEqual(['p2', 'p3']);
  expect([ids(), inbox().unreadCount, heard()]).toEqual([[], 0, 0]);
});

test('at the sign-out the notifications leave the phone, and a late removal spares those of the next account', async () => {
  testDevice.send('notification', { id: 'p1', title: '', body: '', data: {} });
  // No sign-out is marked here, as when a removal comes late and the next account is already
  // signed in, so `p1` stays.
  await dismissAccountNotifications();
  expect(testDevice.send('shownNotifications')[0]).toHaveLength(1);
  markSignOut(true);
  await dismissAccountNotifications();
  // Takes the mark back, so that it does not reach into the tests that follow.
  markSignOut(false);
  expect(testDevice.send('shownNotifications')[0]).toEqual([]);
});

test('answers for the previous account change nothing for the next one', async () => {
  const slow = (answer: ScriptedAnswer) => ({ ...(answer as object), afterMs: 100 });
  await follow({ [LIST]: slow(page([aNotification('n1')])) });
  // The first request gets 5 after 100 ms, the second gets 2 at once, so the older answer arrives
  // last.
  server.answer(UNREAD, slow(count(5)), count(2));
  void inbox().fetchList();
  void inbox().fetchUnreadCount({ force: true });
  // Stands for the change of account while both requests are still under way.
  inbox().clear();
  await inbox().fetchUnreadCount({ force: true });
  // Lets the list with `n1` and the count of 5 come in. Neither may replace the empty list or the
  // 2 of the next account.
  await later(100);
  expect(inbox()).toMatchObject({ items: [], loading: false, unreadCount: 2, subscribed: false });
  // Clearing has ended the subscription, so the event reaches no inbox until someone subscribes
  // again.
  arrive(aNotification('n2'));
  expect(ids()).toEqual([]);
});
