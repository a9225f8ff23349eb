/*
 * Prepares the phone's notification category, channels and tap handling, in that order, and shares
 * one promise among the callers. A failure clears the promise but leaves `isListening` as it is,
 * so a retry repeats the category and the channels without adding a second listener.
 */
import { captureApiAuthSession } from '@/core/api/apiToken';
import {
  type Channel,
  lastNotificationResponse,
  onNotificationResponse,
  setCategory,
  setChannel,
} from '@/platform/notifications';
import { consumeNotificationResponse } from './notificationResponses';

const LOUD: Omit<Channel, 'id' | 'name'> = { importance: 'max', vibration: [0, 250, 120, 250], sound: true };
const QUIET: Omit<Channel, 'id' | 'name'> = { importance: 'default', sound: false };
/**
 * Spread into the channels below except `relay-offers`, which leaves `publicOnLockScreen` unset.
 */
const PUBLIC = { publicOnLockScreen: true };

/** Each push of the server names one of these channels. */
const CHANNELS: Channel[] = [
  { id: 'nearby-offers', name: 'Chuyến mới gần bạn', ...LOUD, ...PUBLIC },
  { id: 'relay-offers', name: 'Chuyến nối tiếp', ...LOUD },
  {
    id: 'ride-updates',
    name: 'Trạng thái chuyến',
    description: 'Các mốc chuyến cần chú ý ngay',
    ...LOUD,
    ...PUBLIC,
  },
  {
    id: 'ride-progress',
    name: 'Tiến trình chuyến',
    description: 'Các cập nhật tiến trình không cần âm thanh',
    ...QUIET,
    ...PUBLIC,
  },
  {
    id: 'ride-proximity',
    name: 'Sắp đến điểm chuyến đi',
    description: 'Nhắc tài xế quay lại zuvo khi gần điểm đón hoặc điểm đến',
    ...LOUD,
    ...PUBLIC,
  },
  {
    id: 'general-notifications',
    name: 'Thông báo chung',
    description: 'Tin nhắn, ví và các cập nhật cần chú ý',
    ...LOUD,
    ...PUBLIC,
  },
  {
    id: 'general-updates',
    name: 'Cập nhật chung',
    description: 'Các cập nhật không cần âm thanh',
    ...QUIET,
    ...PUBLIC,
  },
];

let setup: Promise<void> | null = null;
let isListening = false;

/**
 * Prepares the phone for notifications, once for all callers. If it fails, they get the error, and the next call tries
 * again.
 */
export function ensureNativeNotificationsReady(): Promise<void> {
  setup ??= prepare().catch((error) => {
    // Cleared before the error is passed on; otherwise later callers would get the same rejected
    // promise for the rest of the run.
    setup = null;
    throw error;
  });
  return setup;
}

async function prepare(): Promise<void> {
  await setCategory('relay_offer', [
    { id: 'relay_skip', title: 'Bỏ qua' },
    { id: 'relay_accept', title: 'Nhận chuyến nối' },
  ]);
  // One after the other: the first channel that fails ends the setup before taps are listened to.
  for (const channel of CHANNELS) await setChannel(channel);
  if (!isListening) await takeResponses();
}

/** From now on taps are handled here, including the one that started the app. */
async function takeResponses(): Promise<void> {
  // Captured before the wait below, so a launching tap is dropped if the session changes
  // meanwhile.
  const isSameSession = captureApiAuthSession();
  onNotificationResponse((response) => void consumeNotificationResponse(response));
  isListening = true;
  // An unreadable launching tap counts as none and does not make the setup fail.
  const launching = await lastNotificationResponse().catch(() => null);
  if (launching && isSameSession()) void consumeNotificationResponse(launching);
}
