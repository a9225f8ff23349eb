/*
 * Tests the chat screen as its user meets it: through visible texts, buttons, alerts and
 * announcements, against a scripted server, a fake socket and a fake device. Time is faked too, so
 * an answer can be lost or late, and the order of events is exact. The list `stored` plays the
 * server's database: sending adds to it, and reads answer from it. Most tests open the screen,
 * replace an answer, act, let time pass, and then compare what is shown with what was requested.
 * An open alert is dismissed before the test goes on, since it would otherwise stay in the way.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, OnScreen, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { voiceCallManager } from '../calls/voiceCallManager';
import type { ChatMessage } from '../conversations/chatRecords';
import { chatService } from '../conversations/chatService';
import { followKnownThreads } from '../conversations/followKnownThreads';
import { aMessage, CONVERSATION } from '../conversations/testChat';
import { useTripContactUnreadStore } from '../conversations/tripContactUnreadStore';
import { ChatThreadScreen } from './ChatThreadScreen';

// Jest lifts this call above the imports, so the factory has to load the fake by `require`.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const PATH = `/chat/conversations/${CONVERSATION}`;
/**
 * `SEND` and `READ` have the form "method path", which is both how answers are scripted and how
 * `server.calls()` names the requests.
 */
const SEND = `POST ${PATH}/messages`;
const READ = `GET ${PATH}/messages`;
/**
 * Also used as the id of photo messages: the bubble builds a photo's address only from ids of 36
 * hex digits and hyphens, which the ids made by `store` are not.
 */
const RIDE = 'b0a1f1de-0c7e-4a55-a4a3-5a3f6a3c2b01';

let server: ReturnType<typeof scriptServer>;
/** The messages on the server. */
let stored: ChatMessage[];
/**
 * Gives each test a token of its own: `token-1`, `token-2` and so on.
 */
let run = 0;

/**
 * Takes the messages at the moment of the call. `() => thread()` therefore answers with whatever
 * is stored when the request comes, while a plain `thread()` is a snapshot that lacks later
 * messages. Several tests use the snapshot as an outdated answer.
 */
const thread = (more: object = {}): ScriptedAnswer => ({
  data: {
    rideId: RIDE,
    canSend: true,
    messages: stored,
    riderId: 'r',
    driverId: 'd',
    blockedByMe: false,
    blockedByPeer: false,
    contactBlocked: false,
    contactRevision: 0,
    ...more,
  },
});
const store = (body: unknown, more: Partial<ChatMessage> = {}) => {
  // The number of stored messages makes the id: after the one from `beforeEach` comes `m1`, then
  // `m2`. The sender is the rider, who is also the reader, unless `more` says otherwise.
  const message = aMessage(`m${stored.length}`, stored.length, { senderRole: 'RIDER', body: String(body), ...more });
  // The list is replaced, not extended in place. With `push`, a snapshot taken earlier by
  // `thread()` would also get the new message and no longer be outdated.
  stored = [...stored, message];
  return message;
};
/** The server stores the text, but its answer is lost. */
const storedButLost = ({ body }: ReceivedRequest): ScriptedAnswer => {
  store((body as { body: string }).body);
  return 'lost';
};

// Caches, stores and the socket are shared by all tests of this file, so what an earlier test left
// there is cleared first. The old listeners must go before `connectSocket`, or those added from
// then on would be removed as well.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useTripContactUnreadStore.getState().clear();
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  run += 1;
  useAuthStore.setState({ token: `token-${run}`, role: 'rider' });
  connectSocket(`token-${run}`);
  stored = [aMessage('first', 0, { body: 'Tôi đang tới' })];
  server = scriptServer({
    // A function, so that a read after a send includes the new message.
    [READ]: () => thread(),
    [`POST ${PATH}/read`]: { data: { readThrough: { id: 'z', createdAt: '9' } } },
    [SEND]: ({ body }) => ({ data: store((body as { body: string }).body) }),
  });
});
// Lets another minute of fake time pass, so that late answers and timers end in their own test and
// not in the next one.
afterEach(() => later(60_000));

/**
 * The 100 ms are enough for an answer without a delay. One with a longer `afterMs` is still on its
 * way when this returns, which lets a test look at the screen before the answer.
 */
async function open(params: object = { conversationId: CONVERSATION }) {
  await openScreen('ChatThread', ChatThreadScreen, { params });
  await later(100);
}
/**
 * Throws if there is no entry, so `expect(entry())` also proves that the conversation is open for
 * writing.
 */
const entry = () => screen.getByPlaceholderText('Nhập tin nhắn…');
const changeEntry = (text: string) => fireEvent.changeText(entry(), text);
/**
 * Only chooses the position; sending it takes a further press on "Chia sẻ vị trí". The device
 * reports its position after the choice, when the app is already waiting for it.
 */
const choosePosition = async () => {
  await press('Gửi ảnh hoặc vị trí');
  await act(async () => pressAlert('Vị trí hiện tại'));
  await later(0);
  await act(async () => testDevice.set('position', { latitude: 10.77, longitude: 106.69 }));
  await later(0);
};
const write = async (text: string) => {
  await changeEntry(text);
  await press('Gửi tin nhắn');
};
/**
 * Tells a text that was found again from one that was sent twice: both may show one bubble, but
 * only the first leaves this at 1.
 */
const timesSent = () => server.calls().filter((call) => call === SEND).length;
/**
 * Delivers an event as if the server had sent it. `void` drops the result of `emit`, so that `act`
 * gets nothing back.
 */
const hear = (event: string, payload: object) => act(async () => void testSocket.emit(event, payload));
/**
 * Gives 0 if the text is missing and 2 if it is doubled, where a `getBy` query would throw. The
 * content of the entry is not counted.
 */
const bubbles = (text: string) => screen.queryAllByText(text).length;

test('a text that was stored although its answer was lost is shown once, without an alert', async () => {
  await open();
  // The message can reach the screen in three ways: from the user's own send, by the socket, and
  // by a later read. The single bubble shows that they are recognised as the same message.
  server.answer(SEND, ({ body }) => {
    const message = store((body as { body: string }).body);
    testSocket.emit('chat:message', { conversationId: CONVERSATION, rideId: RIDE, message });
    return 'lost';
  });
  await write('  Cổng số 2 ');
  await later(1_000);
  expect([bubbles('Cổng số 2'), entry().props.value, shownAlert()]).toEqual([1, '', null]);
});

test('a text that never arrived goes back to the entry with an alert, and can be sent again', async () => {
  await open();
  // The first try is lost before anything is stored; the second is stored and answered.
  server.answer(SEND, 'lost', ({ body }) => ({ data: store((body as { body: string }).body) }));
  await write('Cổng số 2');
  // One second is enough here because reads still work, so the app can see that the text is not on
  // the server. In the next test reads fail too, and the doubt lasts much longer.
  await later(1_000);
  expect(shownAlert()?.message).toBe('Không gửi được tin nhắn.');
  expect([bubbles('Cổng số 2'), entry().props.value]).toEqual([0, 'Cổng số 2']);
  await act(async () => pressAlert());
  await press('Gửi tin nhắn');
  expect([bubbles('Cổng số 2'), entry().props.value, timesSent()]).toEqual([1, '', 2]);
});

test('after a minute offline a text is unconfirmed; once it is found, it leaves the entry', async () => {
  await open();
  server.answer(SEND, storedButLost);
  // With the answer and all reads lost, the app cannot know whether the text was stored. The alert
  // must say just that, and the text stays in the entry.
  server.answer(READ, 'lost');
  await write('Cổng số 2');
  await later(60_000);
  expect(shownAlert()?.message).toMatch('Chưa xác nhận được tin nhắn đã gửi.');
  expect(entry().props.value).toBe('Cổng số 2');
  await act(async () => pressAlert());

  server.answer(READ, () => thread());
  // A new connection makes the screen read again. The text is found there, so the entry is emptied
  // although nothing was sent a second time.
  await hear('connect', {});
  await later(1_000);
  expect([bubbles('Cổng số 2'), entry().props.value, timesSent()]).toEqual([1, '', 1]);
});

test('after an unclear answer, "send" first looks for the text in the conversation', async () => {
  await open();
  server.answer(SEND, storedButLost);
  server.answer(READ, 'lost');
  await write('Cổng số 2');
  await later(60_000);
  await act(async () => pressAlert());
  server.answer(READ, () => thread());
  // No `connect` comes in this test, so the press itself has to cause the read. One request in
  // `timesSent` proves that the text was found and not sent again.
  await press('Gửi tin nhắn');
  await later(1_000);
  expect([bubbles('Cổng số 2'), entry().props.value, timesSent()]).toEqual([1, '', 1]);
});

test('an alert names what was not sent if the user has left, and the entry has it when they return', async () => {
  await open();
  // The answer takes two seconds, so the failure arrives when the screen is already gone.
  server.answer(SEND, { status: 503, afterMs: 2_000 });
  await write('Cổng số 2');
  await screen.unmount();
  await later(3_000);
  expect(shownAlert()?.message).toMatch(/^Chưa gửi được tin nhắn\. Máy chủ đang bận/);
  await act(async () => pressAlert());
  await open();
  expect(entry().props.value).toBe('Cổng số 2');

  // Empties the entry, so that the second half is only about the position.
  await changeEntry('');
  server.answer(`POST ${PATH}/locations`, 'lost');
  await choosePosition();
  await press('Chia sẻ vị trí');
  await screen.unmount();
  await later(10_000);
  expect(shownAlert()?.message).toBe('Chưa gửi được vị trí. Mở lại hội thoại để gửi lại.');
  await act(async () => pressAlert());
  await open();
  expect(screen.getByRole('button', { name: 'Thử gửi lại' })).toBeTruthy();

  await act(async () => clearAllMemoryReadCaches()); // This happens at each sign-out.
  // The screen is still open at this point: clearing the caches must also remove the waiting
  // position from view, not just from the next visit.
  expect(screen.queryByRole('button', { name: 'Thử gửi lại' })).toBeNull();
});

test('a position that has become old is taken again, with a new key, before it is sent', async () => {
  await open();
  server.answer(`POST ${PATH}/locations`, 'lost');
  await choosePosition();
  expect(screen.getByText(/^Vị trí hiện tại: 10\.770000, 106\.690000/)).toBeTruthy();
  await press('Chia sẻ vị trí');
  await later(10_000);
  expect(screen.getByRole('alert')).toHaveTextContent(/thử lại\.$/);
  // Together with the ten seconds above, the position is now 130 seconds old and is no longer
  // offered.
  await later(120_000);
  expect(screen.queryByText(/10\.77/)).toBeNull();

  // The retry takes a new position and sends it without another press on "Chia sẻ vị trí".
  await press('Thử gửi lại');
  await act(async () => testDevice.set('position', { latitude: 10.78, longitude: 106.71 }));
  await later(10_000);
  // `more` catches any third request, so the check below proves that there were exactly two.
  const [first, second, ...more] = server.requests
    .filter(({ call }) => call.endsWith('/locations'))
    .map(({ body }) => body as { clientRequestId: string; location: object });
  expect(second.location).toMatchObject({ latitude: 10.78, longitude: 106.71 });
  // The second request carries another position, so it must not pass for a repetition of the
  // first. A photo that is sent again unchanged keeps its key, as a later test shows.
  expect(second.clientRequestId).not.toBe(first.clientRequestId);
  expect(more).toEqual([]);
});

test('a user who shares an approximate position is offered the precise one, which is then sent', async () => {
  testDevice.set('approximateLocation', true);
  testDevice.set('promptAnswer', 'granted');
  await open();
  await press('Gửi ảnh hoặc vị trí');
  await act(async () => pressAlert('Vị trí hiện tại'));
  await later(0);
  // The first position is accurate only to 2,000 metres. The one that follows must replace it, so
  // 10.780000 is expected and not 10.770000.
  await act(async () => testDevice.set('position', { latitude: 10.77, longitude: 106.69, accuracy: 2_000 }));
  await later(1_000);
  await act(async () => testDevice.set('position', { latitude: 10.78, longitude: 106.71 }));
  await later(1_000);
  expect(screen.getByText(/^Vị trí hiện tại: 10\.780000, 106\.710000/)).toBeTruthy();
  expect(screen.queryByRole('alert')).toBeNull();
});

test('a user who has left reads why a position was refused; after the block it is kept without the error', async () => {
  await open();
  const error = 'Liên hệ trong chuyến này đang bị chặn.';
  server.answer(`POST ${PATH}/locations`, { status: 409, data: { error }, afterMs: 2_000 });
  await choosePosition();
  await press('Chia sẻ vị trí');
  await screen.unmount();
  await later(3_000);
  expect(shownAlert()?.message).toBe(`Chưa gửi được vị trí. ${error}`);
  await act(async () => pressAlert());

  // The screen opens with the block at revision 1. The update that lifts it needs a higher
  // revision to count, hence the 2 below.
  server.answer(READ, thread({ blockedByPeer: true, contactBlocked: true, contactRevision: 1 }));
  await open();
  expect(screen.getByText(/^Liên hệ bị chặn/)).toBeTruthy();
  const lifted = { riderId: 'r', driverId: 'd', blockedByMe: false, blockedByPeer: false, contactBlocked: false };
  await hear('chat:contactUpdated', { ...lifted, contactRevision: 2 });
  expect(screen.getByRole('button', { name: 'Chia sẻ vị trí' })).toBeTruthy();
  // The error spoke of a block that has ended. Only the error goes; the position can still be
  // shared.
  expect(screen.queryByText(error)).toBeNull();
});

test('a text and a position are sent although the user has left, and are shown on their return', async () => {
  await open();
  // The text is stored as soon as the request arrives; only the answer waits for two seconds.
  server.answer(SEND, async ({ body }) => ({ data: store((body as { body: string }).body), afterMs: 2_000 }));
  server.answer(READ, thread()); // This answer is from before the text was stored.
  await write('Cổng số 2');
  await screen.unmount();
  await open();
  // The read that has just been answered lacks the text, so this bubble can come only from what
  // the app itself remembers of the unfinished send.
  expect([bubbles('Cổng số 2'), entry().props.value]).toEqual([1, '']);
  await later(3_000);
  expect([bubbles('Cổng số 2'), entry().props.value, timesSent()]).toEqual([1, '', 1]);

  server.answer(`POST ${PATH}/locations`, ({ body }) => {
    // The stored message repeats the key of the request, which ties it to the position that the
    // user sent.
    const { clientRequestId } = body as { clientRequestId: string };
    const attachment = { latitude: 10.77, longitude: 106.69 };
    return { data: store('Vị trí', { kind: 'LOCATION', clientRequestId, attachment }), afterMs: 2_000 };
  });
  await choosePosition();
  await press('Chia sẻ vị trí');
  await screen.unmount();
  await later(3_000);
  expect(shownAlert()).toBeNull();
  // Replaces the snapshot from above, which would hide the position as well.
  server.answer(READ, () => thread());
  await open();
  expect(screen.getByRole('link')).toBeTruthy();
  // The position is now a message, so it must not be offered for sending again.
  expect(screen.queryByRole('button', { name: 'Chia sẻ vị trí' })).toBeNull();
});

test('after a short block by the other side, the unfinished text and the chosen position are still there', async () => {
  await open();
  await choosePosition();
  await changeEntry('Tôi đang đứng');
  const block = { riderId: 'r', driverId: 'd', blockedByMe: false };
  await hear('chat:contactUpdated', { ...block, blockedByPeer: true, contactBlocked: true, contactRevision: 1 });
  // The entry is removed during the block, so its text has to be kept outside the input to be
  // there afterwards.
  expect(screen.queryByPlaceholderText('Nhập tin nhắn…')).toBeNull();
  await hear('chat:contactUpdated', { ...block, blockedByPeer: false, contactBlocked: false, contactRevision: 2 });
  expect(entry().props.value).toBe('Tôi đang đứng');
  expect(screen.getByRole('button', { name: 'Chia sẻ vị trí' })).toBeTruthy();
});

test('the first photo of an empty conversation is kept after the camera, and all tries have one key', async () => {
  stored = [];
  await open();
  // The first try is lost without being stored. The second stores a photo whose id has the full
  // form, since the default `m0` would be shown as text.
  server.answer(`POST ${PATH}/images`, 'lost', ({ body }) => {
    const clientRequestId = String((body as FormData).get('clientRequestId'));
    return { data: store('Hình ảnh', { id: RIDE, kind: 'IMAGE', clientRequestId }) };
  });
  await press('Gửi ảnh hoặc vị trí');
  await act(async () => pressAlert('Gửi ảnh'));
  await act(async () => pressAlert('Chụp ảnh'));
  await appIs('background');
  // The return from the camera starts a read that takes three seconds. The photo is checked after
  // one, while the conversation is still empty and being read.
  server.answer(READ, { ...(thread() as object), afterMs: 3_000 });
  await appIs('active');
  await later(1_000);
  expect(screen.getByLabelText('Ảnh sắp gửi')).toBeTruthy();

  await press('Gửi ảnh');
  await later(10_000);
  expect(screen.getByRole('alert')).toBeTruthy();
  await press('Thử gửi lại');
  await later(1_000);
  expect(screen.queryByLabelText('Ảnh sắp gửi')).toBeNull();
  expect(screen.getByLabelText('Xem ảnh trong hội thoại')).toBeTruthy();
  const keys = server.requests
    .filter(({ call }) => call.endsWith('/images'))
    .map(({ body }) => (body as FormData).get('clientRequestId'));
  // Comparing with `keys[0]` twice checks two things: there were exactly two tries, and they had
  // the same key. The server can thus recognise a repeated photo.
  expect(keys).toEqual([keys[0], keys[0]]);
  const [chosen, failure, ...afterwards] = testDevice.records('announcedTexts');
  // The wording of the failure is left open. What matters is that there is one announcement for
  // each step, and nothing after "Đã gửi".
  expect([chosen, failure, afterwards]).toEqual(['Ảnh sắp gửi. Nhấn Gửi ảnh.', expect.any(String), ['Đã gửi']]);
});

test('if the phone ends the app behind the camera, the photo and the text are restored', async () => {
  await open();
  await changeEntry('Tôi đứng ở cổng này');
  // The camera never returns, as when the phone ends the app behind it.
  testDevice.set('camera', 'hang');
  await press('Gửi ảnh hoặc vị trí');
  await act(async () => pressAlert('Gửi ảnh'));
  await act(async () => pressAlert('Chụp ảnh'));
  await later(1_000);
  await screen.unmount();
  // Leaving the screen and clearing memory stand for the end of the app, so the text must come
  // back from a place that outlives both.
  clearAllMemoryReadCaches();

  testDevice.set('photoTakenBefore', { uri: 'memory:/cache/gate.jpg', width: 4_000, height: 3_000 });
  await open();
  await later(1_000);
  expect(screen.getByLabelText('Ảnh sắp gửi').props.source).toEqual({ uri: 'memory:/cache/gate.jpg#jpeg' });
  expect(entry().props.value).toBe('Tôi đứng ở cổng này');
});

test('opened from the ride, the screen shows the known messages at once, and then the newer ones', async () => {
  // Fills the cache before the screen opens, while only the first message exists.
  await chatService.getMessages(CONVERSATION);
  store('Tới nơi rồi', { senderRole: 'DRIVER' });
  server.answer(READ, { ...(thread() as object), afterMs: 2_000 });
  // Only the ride is given, so the screen has to find the conversation that belongs to it.
  await open({ rideId: RIDE });
  expect([bubbles('Tôi đang tới'), bubbles('Tới nơi rồi')]).toEqual([1, 0]);
  await later(2_000);
  expect(bubbles('Tới nơi rồi')).toBe(1);
  const read = server.requests.find(({ call }) => call === `POST ${PATH}/read`);
  // The first mark already names the newest message. Marking the older one, which was visible two
  // seconds earlier, would fail here.
  expect(read?.body).toEqual({ messageId: stored[1].id });
});

test('the end of the ride closes the conversation, even if an older answer comes after it', async () => {
  await open();
  // This snapshot still says `canSend: true`. It is requested by the `connect` below, before the
  // ride ends, and arrives after it; it must not open the conversation again.
  server.answer(READ, { ...(thread() as object), afterMs: 2_000 });
  await hear('connect', {});
  await hear('ride:updated', { id: RIDE, status: 'COMPLETED' });
  await later(3_000);
  expect(screen.getByText('Hội thoại chỉ còn để xem')).toBeTruthy();
});

test('a block whose answer was lost is found by the next read; the other side can lift only its own', async () => {
  await open();
  server.answer(`POST ${PATH}/contact-block`, 'lost');
  // The block did reach the server, so the next read reports it and no alert is needed.
  server.answer(READ, () => thread({ blockedByMe: true, contactBlocked: true, contactRevision: 1 }));
  await press('Lựa chọn hội thoại');
  await press('Chặn liên hệ');
  await act(async () => pressAlert('Chặn'));
  await later(1_000);
  expect(screen.getByText(/^Bạn đã chặn liên hệ/)).toBeTruthy();
  expect(shownAlert()).toBeNull();

  const update = { riderId: 'r', driverId: 'd', blockedByMe: false, blockedByPeer: true, contactBlocked: true };
  await hear('chat:contactUpdated', { ...update, contactRevision: 2 });
  // This update arrives last but has the lower revision, 1 after 2. It is ignored, and the contact
  // stays blocked.
  await hear('chat:contactUpdated', { ...update, blockedByPeer: false, contactBlocked: false, contactRevision: 1 });
  expect(screen.getByText(/^Liên hệ bị chặn/)).toBeTruthy();
});

test('on a slow connection the conversation opens with the latest block, or as ended', async () => {
  // Follows changes while no screen is open, which the last part of this test depends on. It is
  // stopped at the end so that it does not go on into the next test.
  const stopFollowing = followKnownThreads();
  const block = (blockedByMe: boolean, contactRevision: number) => ({
    ...{ conversationId: CONVERSATION, rideId: RIDE, riderId: 'r', driverId: 'd' },
    ...{ blockedByMe, blockedByPeer: false, contactBlocked: blockedByMe, contactRevision },
  });
  // The outdated answer needs five seconds and `open` waits for 100 ms, so what is checked right
  // after this comes from memory, not from the server.
  const reopen = async () => {
    await screen.unmount();
    server.answer(READ, { ...(thread() as object), afterMs: 5_000 }); // This answer is from before these changes.
    await open();
  };
  await open();
  server.answer(`POST ${PATH}/contact-block`, { data: block(true, 1) });
  await press('Lựa chọn hội thoại');
  await press('Chặn liên hệ');
  await act(async () => pressAlert('Chặn'));
  await later(100);
  await reopen();
  expect(screen.getByText(/^Bạn đã chặn liên hệ/)).toBeTruthy();

  await hear('chat:contactUpdated', block(false, 2));
  await reopen();
  expect(entry()).toBeTruthy();

  await screen.unmount();
  // This arrives between two visits, when no screen is there to hear it.
  await hear('chat:conversationUpdated', { conversationId: CONVERSATION, closedAt: '2026-03-02T02:00:00.000Z' });
  await open();
  expect(screen.getByText('Hội thoại chỉ còn để xem')).toBeTruthy();
  stopFollowing();
});

test.each([
  ['Chặn liên hệ', 'Chặn', 'contact-block', 'Chưa chặn được liên hệ.'],
  ['Báo cáo hội thoại', 'Báo cáo', 'report', 'Chưa gửi được báo cáo.'],
])(
  'if "%s" never reached the server, an alert says so, whether the connection is back or not',
  async (entry, confirm, path, text) => {
    await open();
    server.answer(`POST ${PATH}/${path}`, 'lost');
    // The order matters: in the first round reads work and show that nothing was changed, while
    // the second makes them fail for the rest of the test.
    for (const connection of ['back', 'away']) {
      if (connection === 'away') server.answer(READ, 'lost');
      await press('Lựa chọn hội thoại');
      await press(entry);
      await act(async () => pressAlert(confirm));
      await later(5_000);
      expect(shownAlert()?.message).toBe(`${text} Vui lòng kiểm tra mạng rồi thử lại.`);
      await act(async () => pressAlert());
    }
  },
);

test.each([{ data: { reportedAt: '2026-03-02T02:00:00.000Z' } }, { status: 503 }])(
  'the next user on the phone is not told about a report, whether it succeeded or failed',
  async (answer) => {
    await open();
    server.answer(`POST ${PATH}/report`, { ...answer, afterMs: 5_000 });
    await press('Lựa chọn hội thoại');
    await press('Báo cáo hội thoại');
    await act(async () => pressAlert('Báo cáo'));
    await later(1_000);
    // Another user signs in one second after the request, four seconds before its answer.
    setApiAuthToken(`next-${run}`);
    // Goes far beyond the answer, so a late alert would have appeared by now.
    await later(30_000);
    expect(shownAlert()).toBeNull();
  },
);

test('a photo that could not be loaded says so, and a tap loads it again', async () => {
  store('Hình ảnh', { id: RIDE, kind: 'IMAGE' });
  await open();
  // Searched anew at each call, because a failed picture is replaced by the notice and a tap
  // mounts another one. It is undefined while the notice is shown.
  const picture = () => screen.getByLabelText('Xem ảnh trong hội thoại').queryAll(({ type }) => type === 'Image')[0];
  await fireEvent(picture(), 'error');
  expect(screen.getByText('Chưa tải được ảnh. Chạm để thử lại.')).toBeTruthy();
  await press('Xem ảnh trong hội thoại');
  expect(picture()).toBeTruthy();
});

test('if the ride gets another driver, the rider calls and writes to that driver, and sees their name', async () => {
  // Keeps a real call from starting and records whom it would have reached.
  const call = jest.spyOn(voiceCallManager, 'startForRide').mockResolvedValue();
  // The sender is neither person; the bubble still offers to call back, because the record is
  // recognised as a missed call.
  const missed = { id: 'call-1', senderRole: 'SYSTEM', body: 'Cuộc gọi nhỡ từ tài xế' } as const;
  store(missed.body, missed);
  await open({ conversationId: CONVERSATION, peerName: 'Hùng', peerPhone: 'former' });
  // Between two drivers the thread has nobody on the other side, so it is closed and the heading
  // falls back to the general word.
  server.answer(READ, thread({ canSend: false, driverId: '' }));
  await hear('ride:updated', { id: RIDE, status: 'SEARCHING', driverId: null });
  await later(100);
  expect(screen.getByText('Hội thoại chỉ còn để xem')).toBeTruthy();
  expect(screen.getByRole('heading')).toHaveTextContent('Tài xế');

  // The new driver comes in two parts: the phone in this answer, the name in the event of the
  // ride.
  const opened = { conversationId: CONVERSATION, canSend: true, peerPhone: 'next' };
  server.answer(`POST /chat/rides/${RIDE}/open`, { data: opened });
  server.answer(READ, thread({ driverId: 'next driver' }));
  await hear('ride:updated', { id: RIDE, status: 'ACCEPTED', driverId: 'next driver', driver: { name: 'Lan' } });
  await later(100);
  expect(screen.getByRole('heading')).toHaveTextContent('Lan');
  expect(entry()).toBeTruthy();
  await press('Gọi lại tài xế');
  // The screen was opened with the number `former`, so `next` proves that the button follows the
  // change.
  expect(call).toHaveBeenCalledWith(RIDE, 'next');
});

test('a rider who was offline while the driver changed does not see the name of the former one', async () => {
  await open({ conversationId: CONVERSATION, peerName: 'Hùng', peerPhone: 'former' });
  // The only sign of the change is the id of the driver, which was `d` in the first read. The name
  // given at the opening belongs to that one and must go, though no new name is known.
  server.answer(READ, thread({ driverId: 'next driver' }));
  await hear('connect', {});
  await later(100);
  expect(screen.getByRole('heading')).toHaveTextContent('Tài xế');
});

test('a tapped notification leads from one conversation to that of another ride', async () => {
  const another = 'GET /chat/conversations/another/messages';
  server.answer(another, { data: { messages: [aMessage('other', 1, { body: 'Chuyến khác' })] } });
  const shown = (params: object) => {
    // The props are made by hand so that `rerender` changes the parameters of the same mounted
    // screen. This shows that nothing of the former conversation stays behind.
    const props = { navigation: { goBack() {} }, route: { params } };
    return <ChatThreadScreen {...(props as unknown as Parameters<typeof ChatThreadScreen>[0])} />;
  };
  const { rerender } = await render(shown({ rideId: RIDE, conversationId: CONVERSATION }), { wrapper: OnScreen });
  await later(100);
  await rerender(shown({ rideId: 'another ride', conversationId: 'another' }));
  await later(100);
  expect([bubbles('Tôi đang tới'), bubbles('Chuyến khác')]).toEqual([0, 1]);
});

test('without a connection the known messages stay visible, and an alert tells that the read failed', async () => {
  await chatService.getMessages(CONVERSATION);
  server.answer(READ, 'lost');
  await open();
  await later(10_000);
  expect(shownAlert()?.message).toMatch('Không kết nối được.');
  await act(async () => pressAlert());
  server.answer(READ, () => thread());
  await press('Thử lại');
  expect([bubbles('Tôi đang tới'), screen.queryByText('Thử lại')]).toEqual([1, null]);
});

test.each([
  ['an empty record', {}],
  ['nothing', ''],
  ['the page of a Wi-Fi', '<html></html>'],
])('an answer without a thread (%s) neither empties nor closes the conversation', async (_name, data) => {
  await open();
  server.answer(READ, { data });
  // Coming back to the front makes the screen read again.
  await appIs('background');
  await appIs('active');
  await later(1_000);
  expect([bubbles('Tôi đang tới'), entry().props.value]).toEqual([1, '']);
  server.answer(READ, () => thread());
  await press('Thử lại');
  expect(screen.queryByText('Thử lại')).toBeNull();

  // The answer that should open the conversation with the new driver is just as empty, and the
  // entry must stay all the same.
  server.answer(`POST /chat/rides/${RIDE}/open`, { data });
  await hear('ride:updated', { id: RIDE, status: 'ACCEPTED', driverId: 'next driver' });
  await later(1_000);
  expect(entry()).toBeTruthy();
});

test('a conversation that could not be read during a short outage is read after it', async () => {
  server.answer(READ, 'lost');
  testDevice.set('online', false);
  await open();
  await later(10_000);
  await act(async () => pressAlert());
  expect(screen.getByText('Thử lại')).toBeTruthy();
  server.answer(READ, () => thread());
  await act(async () => testDevice.set('online', true)); // The outage was too short for the socket to notice.
  // No `connect` was sent, so the read must have been caused by the network coming back.
  await later(100);
  expect([bubbles('Tôi đang tới'), screen.queryByText('Thử lại')]).toEqual([1, null]);
});

test('a conversation without any id shows an alert and "Thử lại"', async () => {
  await open({});
  expect(shownAlert()?.message).toBe('Không mở được hội thoại.');
  expect(screen.getByRole('button', { name: 'Thử lại' })).toBeTruthy();
  // Without an id there is nothing to ask for, so the failure is reported without a request.
  expect(server.requests).toEqual([]);
  await act(async () => pressAlert()); // Otherwise the alert would still be open in the next test.
});

test.each([
  ['at once', null, 'RiderTabs'],
  ['also if it was read again in the meantime', 404, 'RiderTabs'],
  ['not if it was found after all', 200, 'ChatThread'],
])('a conversation that this account does not have leads back to the former screen: %s', async (_, status, route) => {
  server.answer(READ, { status: 404 });
  // The tabs lie below the conversation, so that there is a screen to return to.
  await openScreen('RiderTabs', () => null, { opens: { ChatThread: ChatThreadScreen } });
  await act(async () => rootNavigationRef.navigate('ChatThread', { conversationId: CONVERSATION }));
  await later(1_000);
  expect(screen.getByText('Thử lại')).toBeTruthy();
  // With null, the alert is dismissed straight away. Otherwise the conversation is read again
  // behind the open alert, with 404 or with 200, and the latest result decides where the dismissal
  // leads.
  if (status) {
    server.answer(READ, { ...(thread() as object), status });
    for (const appState of ['background', 'active'] as const) {
      await act(async () => testDevice.set('appState', appState));
      await hear('connect', {});
      await later(1_000);
    }
  }
  // The screen leaves only now, when the user has seen the alert.
  await act(async () => pressAlert());
  await later(1_000);
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe(route);
  expect(shownAlert()).toBeNull();
});

test('a conversation that fails behind another app shows its alert once the app is in front', async () => {
  server.answer(READ, { status: 404 });
  testDevice.set('appState', 'background');
  await open();
  await later(1_000);
  await act(async () => testDevice.set('appState', 'active'));
  await later(1_000);
  expect(shownAlert()?.title).toBe('Chưa tải được tin nhắn');
  await act(async () => pressAlert());
});

test('a failure behind another app is not shown if the return to the app has read the conversation', async () => {
  server.answer(READ, 'lost');
  await open();
  // The app goes to the back 100 ms after the opening, and the failure becomes certain while it is
  // there.
  await act(async () => testDevice.set('appState', 'background'));
  await later(20_000);
  // The answer comes 200 ms after the return, so an alert shown at once would be premature. It has
  // to wait for this read, which succeeds.
  server.answer(READ, () => ({ ...(thread() as object), afterMs: 200 }));
  await act(async () => testDevice.set('appState', 'active'));
  await later(1_000);
  expect([bubbles('Tôi đang tới'), shownAlert()]).toEqual([1, null]);
});

test('the screen reader tells who wrote each message, and announces each new one once', async () => {
  // The first read fails, so the messages appear only after "Thử lại". They are then shown for the
  // first time but are not new, and must not be announced.
  server.answer(READ, { status: 403 });
  await open();
  await later(1_000);
  await act(async () => pressAlert());
  server.answer(READ, () => thread());
  await press('Thử lại');
  expect(screen.getByLabelText('Tài xế: Tôi đang tới')).toBeTruthy();
  const said = () => testDevice.records('announcedTexts');
  expect(said()).toEqual([]); // No message has come since.

  const tell = (message: ChatMessage) => hear('chat:message', { conversationId: CONVERSATION, rideId: RIDE, message });
  const answer = store('Em ra chưa?', { senderRole: 'DRIVER' });
  await tell(answer);
  // The same message is delivered twice on purpose; one announcement is expected. The user's own
  // text below adds none.
  await tell(answer);
  await write('Em ra ngay');
  expect(screen.getByLabelText('Bạn: Em ra ngay')).toBeTruthy();
  expect(said()).toEqual(['Tài xế: Em ra chưa?']);

  store('Anh ở cổng số 2', { senderRole: 'DRIVER' }); // This message comes while the connection is lost.
  await hear('connect', {});
  await later(1_000);
  // `slice(1)` leaves out the announcement checked above. A message found by a read after the lost
  // connection is announced like one from the socket.
  expect(said().slice(1)).toEqual(['Tài xế: Anh ở cổng số 2']);
});
