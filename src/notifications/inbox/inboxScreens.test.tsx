import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import type { AppRoutes } from '@/core/screen/routes';
import { later, leaveScreen, OnScreen, openScreen, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { formatDateTime } from '@/core/text/format';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { NewsDetailsScreen } from '../news/NewsDetailsScreen';
import { useNewsStore } from '../news/newsStore';
import { useNewsArticles } from '../news/useNewsArticles';
import { type AppNotification, readNotification } from '../store/appNotification';
import { useNotificationStore } from '../store/notificationStore';
import { NotificationDetailsScreen } from './NotificationDetailsScreen';
import { NotificationInboxScreen } from './NotificationInboxScreen';

const LIST = 'GET /notifications/';
const NEWS = 'GET /platform/news';
const ARTICLE = 'GET /platform/news/a1';
const COUNTS = {
  'GET /notifications/unread-count': { data: { count: 100 } },
  'GET /notifications/activity-unread-count': { data: { count: 0 } },
  'GET /platform/news/unread-count': { data: { count: 2 } },
};
const READ_AT = '2026-03-02T05:00:00.000Z';

const aNotice = (id: string, data: object = {}, more: object = {}) => ({ id, title: `Tin ${id}`, data, ...more });
const anArticle = (id: string) => ({ id, title: `Bài ${id}`, content: `Nội dung ${id}` });
const page = (items: object[], nextCursor: string | null = null) => ({ data: { items, nextCursor } });

const signIn = (role: 'rider' | 'driver') => useAuthStore.setState({ token: 'token', role });
const press = async (role: 'button' | 'tab', name: string | RegExp) => {
  await act(async () => screen.getByRole(role, { name }).props.onClick({}));
  await later(500);
};
const isShown = (text: string | RegExp) => screen.queryByText(text) !== null;
const closeAlert = async () => {
  await act(async () => pressAlert('Đóng'));
  await later(500);
};

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
});
afterEach(async () => {
  await later(60_000);
  useNotificationStore.getState().clear();
  useNewsStore.getState().clear();
});

test('a failed reading shows an alert only while the user looks at that list, and can be tried again', async () => {
  signIn('rider');
  const server = scriptServer({
    ...COUNTS,
    [LIST]: { status: 500, afterMs: 1_000 },
    [NEWS]: page([]),
    'POST /notifications/n1/read': { data: aNotice('n1', {}, { readAt: READ_AT }) },
  });
  await openScreen('NotificationInbox', NotificationInboxScreen, { leadsTo: ['RiderNotificationDetails'] });
  await later(500);
  await press('tab', /^Tin tức/); // before the failure
  await later(1_000);
  expect(shownAlert()).toBeNull();
  expect(isShown('Chưa có tin tức')).toBe(true);

  await press('tab', /^Thông báo/);
  await later(1_000);
  expect(shownAlert()?.message).toBe('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.');
  await closeAlert();
  server.answer(LIST, page([aNotice('n1', {}, { createdAt: READ_AT })]));
  await press('button', 'Thử lại');
  expect(screen.getByRole('button', { name: 'Chưa đọc. Tin n1' })).toHaveAccessibilityValue({
    text: formatDateTime(READ_AT),
  });
  await press('button', 'Chưa đọc. Tin n1');
  expect(shownParams()).toMatchObject({ notification: { id: 'n1' } });
  expect(useNotificationStore.getState().items[0].readAt).toBe(READ_AT);
});

test.each<[string, object, keyof AppRoutes | null]>([
  ['something that has a screen', { supportTicketId: 't1' }, 'DriverSupportTicketDetails'],
  ['a parcel, as from a push', { deliveryId: '5b0c2f4e-93a1-4e0c-8a5d-3f6f0c1b7a02' }, 'DriverDelivery'],
  ['something that has no screen', { screen: 'DriverWallet' }, null],
  ['nothing in particular', {}, null],
])('a driver opens a notification about %s', async (_, data, place) => {
  signIn('driver');
  scriptServer({ ...COUNTS, [LIST]: page([aNotice('n1', data, { readAt: READ_AT })]) });
  const leadsTo: (keyof AppRoutes & string)[] = ['DriverSupportTicketDetails', 'DriverDelivery'];
  await openScreen('NotificationInbox', NotificationInboxScreen, { leadsTo });
  await later(500);
  await press('button', 'Tin n1');
  if (place) expect(isShown(place)).toBe(true);
  else expect(shownParams()).toEqual(Object.keys(data).length ? { tab: 'notifications' } : undefined);
});

test('a rider reads a notification in full, and opens what it is about', async () => {
  signIn('rider');
  const read = (data: object) => ({
    notification: readNotification(aNotice('n1', data, { body: 'Mở để xem.' })) as AppNotification,
  });
  const leadsTo: (keyof AppRoutes & string)[] = ['RiderDelivery'];
  const deliveryId = '5b0c2f4e-93a1-4e0c-8a5d-3f6f0c1b7a02';
  await openScreen('RiderNotificationDetails', NotificationDetailsScreen, { params: read({ deliveryId }), leadsTo });
  expect(isShown('Mở để xem.')).toBe(true);
  await press('button', 'Xem đơn giao hàng');
  expect(shownParams()).toEqual({ deliveryId });
  await screen.unmount();

  const params = read({ type: 'RIDE_SEARCH_FAILED', rideId: 'r1' });
  await openScreen('RiderNotificationDetails', NotificationDetailsScreen, { params });
  expect(screen.queryAllByRole('button')).toEqual([]);
});

test('a link to the messages in the inbox opens the chats above it', async () => {
  signIn('driver');
  scriptServer({ ...COUNTS, [LIST]: page([]) });
  await openScreen('NotificationInbox', NotificationInboxScreen, {
    params: { tab: 'messages' },
    leadsTo: ['ChatList'],
  });
  await later(500);
  expect(isShown('ChatList')).toBe(true);
  await returnToScreen();
  expect(shownParams()).toEqual({ tab: 'notifications' });
});

test('an article is loaded at each visit and marked as read once, and a failure can be tried again', async () => {
  signIn('rider');
  const server = scriptServer({
    ...COUNTS,
    [ARTICLE]: [{ status: 404 }, { data: anArticle('a1') }],
    'POST /platform/news/a1/read': { data: { readAt: READ_AT }, afterMs: 5_000 },
  });
  await openScreen('RiderNewsDetails', NewsDetailsScreen, {
    params: { article: { ...anArticle('a1') } as never },
    leadsTo: ['Other' as never], // for `leaveScreen`
  });
  await later(500);
  expect(shownAlert()?.message).toBe('Tin tức hiện chưa xem được.');
  await closeAlert();
  await press('button', 'Thử lại');
  expect(isShown('Nội dung a1')).toBe(true);
  await leaveScreen();
  await returnToScreen();
  await later(500);
  expect(server.calls().filter((call) => call === ARTICLE)).toHaveLength(3);
  expect(server.calls().filter((call) => call.endsWith('/read'))).toHaveLength(1);
});

test('a failed page of news can be loaded again', async () => {
  signIn('rider');
  const firstPage = page([anArticle('a1'), anArticle('a2')], 'next');
  const server = scriptServer({ ...COUNTS, [NEWS]: [firstPage, { status: 500 }] });
  const { result } = await renderHook(() => useNewsArticles({ notifyErrors: true }), {
    wrapper: OnScreen,
  });
  const listed = () => result.current.items.map(({ id }) => id).join(' ');
  await later(100);
  await act(() => result.current.loadMore());
  await later(500);
  expect(result.current.failed).toBe('more');
  await closeAlert();
  await act(async () => result.current.onEndReached()); // the end of the list is still in view
  expect(server.calls().filter((call) => call === NEWS)).toHaveLength(2);

  server.answer(NEWS, page([anArticle('a2'), anArticle('a3')]));
  await act(() => result.current.loadMore());
  expect(listed()).toBe('a1 a2 a3');
});
