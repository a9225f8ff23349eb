import { expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { ReferralRewardRatesScreen } from './ReferralRewardRatesScreen';

const INFO = 'GET /me/referral-info';

test('a failed read is not shown as "no rewards", and can be retried', async () => {
  jest.useFakeTimers();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id: 'r1' } as UserProfile });
  const server = scriptServer({ [INFO]: { data: '' } });
  await openScreen('RiderReferralRewards', ReferralRewardRatesScreen);
  await later(100);
  expect(shownAlert()?.message).toBe('Không tải được thông tin thưởng giới thiệu.');
  await act(async () => pressAlert());
  expect(screen.queryByText('Không có thông tin')).toBeNull();

  const programme = { enabled: true };
  server.answer(INFO, {
    data: {
      role: 'rider',
      enabled: true,
      riderToRider: programme,
      referredRiderLongPercent: 1,
      referredDriverPercent: 1,
    },
  });
  await act(async () => void screen.getByRole('button', { name: 'Thử lại' }).props.onClick({}));
  await later(100);
  expect([screen.getByText('Giới thiệu khách'), screen.queryByText('Giới thiệu tài xế')]).toEqual([
    expect.anything(),
    null,
  ]);
});
