import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { later, leaveScreen, OnScreen, openScreen, press, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { BlockedContactsScreen } from './BlockedContactsScreen';
import { ChatListScreen } from './ChatListScreen';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const LIST = 'GET /chat/conversations';
const BLOCKED = 'GET /chat/blocked-contacts';
let run = 0;

beforeEach(() => {
  jest.useFakeTimers({ now: new Date('2026-03-02T12:00:00+07:00') });
  testDevice.reset();
  clearAllMemoryReadCaches();
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  run += 1;
  useAuthStore.setState({ token: `token-${run}`, role: 'rider' });
  connectSocket(`token-${run}`);
});
afterEach(() => later(60_000));

const conversation = (id: string, peerName: string, lastMessageAt: string, more: object = {}) => ({
  id,
  rideId: `${id}234567-ride`,
  peerName,
  lastMessageAt,
  lastMessage: { kind: 'TEXT', body: `Chào ${peerName}` },
  canSend: true,
  ...more,
});
const texts = (pattern: RegExp) => screen.queryAllByText(pattern).map(({ props }) => String(props.children));

test('an event changes the list; only for a conversation that it lacks, the list is read again', async () => {
  const hung = conversation('a1', 'Hùng', '2026-03-02T02:05:00.000Z');
  const bao = conversation('b1', 'Bảo', '2026-03-01T02:05:00.000Z', { lastMessage: null });
  const server = scriptServer({ [LIST]: { data: [hung, null, bao] } });
  await openScreen('ChatList', ChatListScreen, { leadsTo: ['ChatThread'] });
  await later(100);
  expect(texts(/^(09:05|01\/03|Chưa có tin nhắn)$/)).toEqual(['09:05', '01/03', 'Chưa có tin nhắn']);

  const now = '2026-03-02T05:00:00.000Z';
  const lastMessage = { kind: 'TEXT', body: 'Tôi đến rồi' };
  await act(async () => {
    testSocket.emit('chat:conversationUpdated', { conversationId: 'b1', lastMessageAt: now, lastMessage });
    testSocket.emit('chat:conversationUpdated', { conversationId: 'a1', closedAt: now });
  });
  const rows = /^(Hùng|Bảo|Long|Tôi đến rồi|Chào Hùng|Đã kết thúc)$/;
  expect(texts(rows)).toEqual(['Bảo', 'Tôi đến rồi', 'Hùng', 'Chào Hùng', 'Đã kết thúc']);
  expect(server.calls()).toEqual([LIST]);

  server.answer(LIST, { data: [conversation('c1', 'Long', now), hung] });
  await act(async () => void testSocket.emit('chat:conversationUpdated', { conversationId: 'c1' }));
  await later(100);
  expect(texts(rows)).toEqual(['Long', 'Hùng', 'Chào Hùng']);
});

test('without a connection the list still shows the known conversations, but only to the same account', async () => {
  const server = scriptServer({ [LIST]: { data: [conversation('a1', 'Hùng', '2026-03-02T02:05:00.000Z')] } });
  await openScreen('ChatList', ChatListScreen);
  await later(100);
  await screen.unmount();
  await later(10_000);
  server.answer(LIST, 'lost');
  await openScreen('ChatList', ChatListScreen);
  expect(texts(/^Hùng$/)).toEqual(['Hùng']);
  await later(30_000);
  expect([texts(/^Hùng$/), texts(/^Thử lại$/)]).toEqual([['Hùng'], ['Thử lại']]);
  await screen.unmount();

  clearAllMemoryReadCaches(); // This happens at each sign-out.
  await openScreen('ChatList', ChatListScreen);
  expect(texts(/^Hùng$/)).toEqual([]);
});

test('marking all as read also resets the counts on the ride pages; a failure is shown', async () => {
  const message = { id: 'm', createdAt: '2026-03-02T05:00:00.000Z' };
  const receipt = { rideId: 'ride', conversationId: 'a1', readThrough: message };
  scriptServer({
    [LIST]: { data: [conversation('a1', 'Hùng', message.createdAt)] },
    'GET /chat/rides/ride/unread': { data: { conversationId: 'a1', unreadMessages: [message], missedCalls: [] } },
    'POST /chat/read-all': [{ status: 500 }, { data: { receipts: [null, receipt] } }],
  });
  await useTripContactUnreadStore.getState().refresh('ride');
  const unread = () => useTripContactUnreadStore.getState().entries.ride.messages.length;
  await openScreen('ChatList', ChatListScreen);
  await later(100);
  await press('Đánh dấu tất cả là đã đọc');
  expect([unread(), shownAlert()?.message]).toEqual([1, 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.']);
  await act(async () => pressAlert('Đóng'));
  await press('Đánh dấu tất cả là đã đọc');
  expect(unread()).toBe(0);
  expect(testDevice.records('announcedTexts')).toEqual(['Đã đọc tất cả']);
});

test('a list that cannot be read shows one alert, and can be retried', async () => {
  const server = scriptServer({ [LIST]: { status: 500 } });
  await openScreen('ChatList', ChatListScreen);
  await later(100);
  expect(shownAlert()?.message).toBe('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.');
  await act(async () => pressAlert('Đóng'));
  expect(texts(/^Chưa có tin nhắn mới$/)).toEqual([]);
  server.answer(LIST, { data: '<html></html>' });
  await press('Thử lại');
  await later(1_000);
  expect(shownAlert()?.message).toBe('Không tải được tin nhắn.');
  await act(async () => pressAlert());
  expect(texts(/^Chưa có tin nhắn mới$/)).toEqual([]);
  server.answer(LIST, { data: [] });
  await press('Thử lại');
  expect(texts(/^Chưa có tin nhắn mới$/)).toHaveLength(1);
  expect(screen.queryByRole('button', { name: 'Đánh dấu tất cả là đã đọc' })).toBeNull();
});

test('blocked contacts are read page by page, and leave the list when they are unblocked', async () => {
  const contact = (peerId: string) => ({ peerId, peerPhoneMask: `090****${peerId}` });
  const server = scriptServer({
    [BLOCKED]: [
      { data: { items: [contact('1'), contact('2')], nextCursor: 'next' } },
      { data: { items: [contact('2'), null, contact('3')], nextCursor: null } },
    ],
    'DELETE /chat/blocked-contacts/2': [{ status: 500 }, { data: {} }],
  });
  await render(<BlockedContactsScreen />, { wrapper: OnScreen });
  await later(100);
  await press('Xem thêm');
  expect(texts(/^090/)).toEqual(['090****1', '090****2', '090****3']);

  server.answer(BLOCKED, ({ query }) => ({
    data: query.cursor ? { items: [contact('3')] } : { items: [contact('1')], nextCursor: 'next' },
  }));
  const unblock = async () => {
    await fireEvent(screen.getByLabelText('Chặn liên hệ 090****2'), 'valueChange', false);
    await act(async () => pressAlert('Xác nhận'));
    await later(1_000);
  };
  await unblock();
  expect(texts(/^090/)).toHaveLength(3);
  await act(async () => pressAlert('Đóng'));
  await unblock();
  expect(texts(/^090/)).toEqual(['090****1', '090****3']);

  server.answer(BLOCKED, { data: {} }, { data: { items: [] } });
  await leaveScreen();
  await returnToScreen();
  await later(100);
  expect(texts(/^090/)).toEqual(['090****1', '090****3']);
  await press('Thử lại');
  expect(server.requests.at(-1)?.query).toEqual({});
  expect(texts(/^Chưa có liên hệ/)).toHaveLength(1);
});
