import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { useNotificationPrefsStore } from '@/notifications/preferences/notificationPrefsStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aRiderReview } from '../review/testReviews';
import { RiderGeneralSettingsScreen } from './RiderGeneralSettingsScreen';
import { RiderSettingsScreen } from './RiderSettingsScreen';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id: 'r1', role: 'rider' } as UserProfile });
});

const press = async (name: string, times = 1) => {
  const { onClick } = screen.getByRole('button', { name }).props;
  await act(async () => {
    for (let count = 0; count < times; count += 1) onClick({});
  });
};

test('the rider is told of documents that were refused, and led to the settings of the phone', async () => {
  const view = aRiderReview({ avatar: { status: 'SUBMITTED' }, bankQr: { status: 'REJECTED' } });
  scriptServer({ 'GET /me/rider-review': { data: view } });
  await openScreen('RiderSettings', RiderSettingsScreen, { leadsTo: ['RiderRegistration'] });
  await later(100);
  const warning = 'Có mục bắt buộc cần bổ sung, đang chờ duyệt hoặc bị từ chối';
  expect(screen.getByRole('button', { name: `Thông tin khách hàng, ${warning}` })).toBeTruthy();

  await press('Quyền trên thiết bị', 2);
  expect(testDevice.records('openedUrls')).toEqual(['settings:app']);
  testDevice.set('unopenable', /^settings:/);
  await press('Quyền trên thiết bị');
  expect(shownAlert()?.title).toBe('Chưa mở được Cài đặt');
  await act(async () => pressAlert('OK'));
});

test('the sound cannot be switched before the account’s own choice is known', async () => {
  useNotificationPrefsStore.setState({ hydrated: false });
  await openScreen('RiderGeneralSettings', RiderGeneralSettingsScreen);
  const sound = () => screen.getByLabelText('Âm thanh trong app').props.accessibilityState;
  expect(sound()).toEqual({ disabled: true });
  await act(async () => useNotificationPrefsStore.getState().selectAccount({ id: 'r1', role: 'rider' }));
  expect(sound()).not.toEqual({ disabled: true });
});
