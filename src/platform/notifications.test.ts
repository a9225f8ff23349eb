/*
 * Tests the ride's notification and the treatment of arriving ones against a mocked
 * `expo-notifications`. The mock is a single object, `phone`, which serves as the package and also
 * records what the code gives it: posts, channels, the foreground handler and the tap listener.
 * The tests call the last two themselves, as the system would. `beforeEach` restores only the
 * permission and the list of posts; channels and registered functions remain from test to test.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';

jest.mock('expo-notifications', () => {
  const phone = {
    permission: { status: 'granted', granted: true, canAskAgain: true },
    posted: [] as unknown[],
    channels: {} as Record<string, { importance: number; sound?: null }>,
    AndroidImportance: { DEFAULT: 5, HIGH: 6, MAX: 7 },
    getNotificationChannelAsync: async (id: string) => phone.channels[id] ?? null,
    setNotificationChannelAsync: async (id: string, channel: { importance: number }) => {
      phone.channels[id] = channel;
    },
    DEFAULT_ACTION_IDENTIFIER: 'system.DEFAULT',
    getPermissionsAsync: async () => phone.permission,
    // Kept on `phone` so that a test can pass in a notification and look at the answer.
    setNotificationHandler: (handler: object) => void Object.assign(phone, { handler }),
    scheduleNotificationAsync: async (request: unknown) => void phone.posted.push(request),
    dismissNotificationAsync: async () => undefined,
    addNotificationResponseReceivedListener(respond: (response: unknown) => void) {
      Object.assign(phone, { respond });
      return { remove: () => undefined };
    },
  };
  return phone;
});

import { decideForeground, type NotificationResponse, onNotificationResponse } from './notifications.ts';
import { type RideActivitySnapshot, rideActivity } from './rideActivity.ts';

/**
 * The very object that the code under test uses, so changing `permission` or `channels` here
 * changes what the code sees. The type lists just the parts that the tests touch.
 */
const phone = jest.requireMock<{
  permission: { granted: boolean };
  posted: { identifier: string; content: { title: string; body: string }; trigger: { channelId: string } }[];
  channels: Record<string, { importance: number; sound?: null; enableVibrate?: boolean }>;
  handler: {
    handleNotification(notification: unknown): Promise<Record<`should${string}`, boolean>>;
  };
  respond(response: unknown): void;
}>('expo-notifications');

const ride: RideActivitySnapshot = {
  rideId: 'r1',
  role: 'rider',
  status: 'ACCEPTED',
  progress: 1,
  progressMax: 4,
  vehicleKind: 'bike',
  title: 'Tài xế đang đến',
  subtitle: '59-X1 123.45',
  detail: 'Còn 3 phút',
};
const arriving = (identifier: string) => ({ request: { identifier, content: { title: 'Zuvo', body: null } } });

beforeEach(() => {
  phone.posted.length = 0;
  phone.permission.granted = true;
});

test('a ride has a single notification, which is posted again only if its texts change', async () => {
  await rideActivity.sync(ride);
  // Only the progress differs, which is not part of the texts, so this must not post.
  await rideActivity.sync({ ...ride, progress: 2, movementProgress: 0.4 });
  await rideActivity.sync({ ...ride, detail: 'Còn 2 phút' });
  await rideActivity.end();
  await rideActivity.sync({ ...ride, detail: 'Còn 2 phút' }); // The texts of the next ride may be the same.
  // Four syncs, three posts: the first, the one with a new `detail`, and the one after `end`,
  // which must forget the last texts. The body joins `subtitle` and `detail` with a line break.
  expect(phone.posted.map(({ identifier, content }) => [identifier, content.body])).toEqual([
    ['ongoing-ride', '59-X1 123.45\nCòn 3 phút'],
    ['ongoing-ride', '59-X1 123.45\nCòn 2 phút'],
    ['ongoing-ride', '59-X1 123.45\nCòn 2 phút'],
  ]);
});

test('without the permission, the ride simply has no notification', async () => {
  phone.permission.granted = false;
  expect(await rideActivity.sync(ride)).toBe(false);
  expect(await rideActivity.end()).toBe(false);
  expect(phone.posted).toEqual([]);
});

test("the ride's notification makes no sound, and neither it nor a tap on it is reported to the app", async () => {
  const asked: string[] = [];
  const taps: NotificationResponse[] = [];
  // `push` returns the new length, which is at least 1, so this notes the id and also answers yes.
  decideForeground(({ id }) => asked.push(id) > 0);
  onNotificationResponse((response) => taps.push(response));

  const shownRide = await phone.handler.handleNotification(arriving('ongoing-ride'));
  const shownChat = await phone.handler.handleNotification(arriving('chat-1'));
  // Of these three taps, the one on the ride's notification is dropped. The system's default
  // action arrives as `default`, while the app's own action keeps its name.
  phone.respond({ notification: arriving('ongoing-ride'), actionIdentifier: 'system.DEFAULT' });
  phone.respond({ notification: arriving('offer-1'), actionIdentifier: 'system.DEFAULT' });
  phone.respond({ notification: arriving('offer-1'), actionIdentifier: 'relay_accept' });

  expect(shownRide).toMatchObject({ shouldShowBanner: false, shouldShowList: true });
  expect(shownChat).toMatchObject({ shouldShowBanner: true, shouldShowList: true });
  // The ride's notification is decided without asking the app: it stays in the list and shows no
  // banner.
  expect(asked).toEqual(['chat-1']);
  expect(taps.map(({ notification, action }) => [notification.id, action])).toEqual([
    ['offer-1', 'default'],
    ['offer-1', 'relay_accept'],
  ]);
});

test('while the app is open, a push pops up without a sound, unless its channel shows no banners', async () => {
  // A push as it arrives on Android, with the channel inside the remote message. The channel's
  // name doubles as the identifier.
  const arrivingOn = (channelId: string) => {
    const trigger = { type: 'push', remoteMessage: { notification: { channelId }, data: {} } };
    const content = { title: 'Zuvo', body: 'Tin mới', data: { rideId: 'r1' }, categoryIdentifier: 'relay_offer' };
    return { request: { identifier: channelId, content, trigger } };
  };
  // In the numbers of the mock, `loud` has the importance MAX and `quiet` has DEFAULT, which is
  // below HIGH, where Android begins to show banners.
  phone.channels = { loud: { importance: 7 }, quiet: { importance: 5 } };
  decideForeground(() => true);

  // Shown as it is, without a copy.
  expect(await phone.handler.handleNotification(arrivingOn('quiet'))).toMatchObject({ shouldShowList: true });
  expect(phone.posted).toEqual([]);
  // The original is kept out of the list, because a copy on another channel takes its place;
  // otherwise the user would see both.
  expect(await phone.handler.handleNotification(arrivingOn('loud'))).toMatchObject({ shouldShowList: false });
  const [copy] = phone.posted;
  expect(copy.content).toMatchObject({ body: 'Tin mới', data: { rideId: 'r1' }, categoryIdentifier: 'relay_offer' });
  // The copy's channel has the same importance, so it still pops up, but neither sound nor
  // vibration. The texts, data and buttons must survive the copying, or a tap on the copy would
  // lead nowhere.
  expect(phone.channels[copy.trigger.channelId]).toMatchObject({ importance: 7, sound: null, enableVibrate: false });
  // If `shouldPlaySound` were false, Android would not show the notification on the screen.
  const shown = { shouldShowBanner: true, shouldShowList: true, shouldPlaySound: true };
  // The copy itself comes to the handler too. It must be shown and not copied again, or each copy
  // would cause the next one; hence still a single post below.
  expect(await phone.handler.handleNotification({ request: copy })).toMatchObject(shown);
  expect(phone.posted).toHaveLength(1);
});
