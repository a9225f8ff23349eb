/*
 * Posts a silent notification that a recording was saved, or does nothing if notifications are not
 * permitted.
 */
import { notificationPermission, postNotification, setChannel } from '@/platform/notifications';

const CHANNEL = 'trip-audio';

/** Tells of a recording that the app has ended by itself. */
export async function notifyTripAudioSaved(): Promise<void> {
  const { granted } = await notificationPermission();
  if (!granted) return;
  // Comes before the post that names this channel: Android does not show a notification whose
  // channel does not exist.
  await setChannel({
    id: CHANNEL,
    name: 'Ghi âm chuyến đi',
    description: 'Thông báo khi bản ghi chuyến đi đã được lưu trên thiết bị',
    importance: 'default',
    vibration: [0, 120],
    sound: false,
  });
  await postNotification({
    title: 'Đã lưu bản ghi',
    body: 'Lưu trên thiết bị và tự xoá theo thời hạn.',
    channel: CHANNEL,
    silent: true,
    data: { type: 'TRIP_AUDIO_SAVED' },
  });
}
