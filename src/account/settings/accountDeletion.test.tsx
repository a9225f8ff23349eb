import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { AccountManagementActions } from './AccountManagementActions';

const DELETION = 'DELETE /me/account';
const wallet = (balance: number) => ({ data: { actorType: 'DRIVER', balance } });
const rewards = { data: { role: 'driver', totalBalance: 0, heldBalance: 0, availableBalance: 0 } };

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'd1', role: 'driver' } as UserProfile });
});

async function open(script: Parameters<typeof scriptServer>[0] = {}) {
  const server = scriptServer({ 'GET /wallet/me': wallet(0), 'GET /wallet/referral-wallet': rewards, ...script });
  await render(<AccountManagementActions role="driver" profileDesign />, { wrapper: OnScreen });
  await later(100);
  return { deletions: () => server.calls().filter((call) => call === DELETION).length };
}

const link = () => screen.getByRole('button', { name: 'Xoá tài khoản' });
const press = async () => {
  await act(async () => link().props.onClick({}));
  await later(1_000);
};
const answer = async (text?: string) => {
  await act(async () => pressAlert(text));
  await later(1_000);
};

test('money that arrives while the driver is asked prevents the deletion', async () => {
  const { deletions } = await open({ 'GET /wallet/me': [wallet(0), wallet(70_000)] });
  await press();
  await answer('Tiếp tục');
  await answer('Xoá tài khoản');
  expect(deletions()).toBe(0);
  expect(screen.getByText('Chưa thể xoá tài khoản')).toBeTruthy();
  expect(screen.getByText(/^70\.000/)).toBeTruthy();
  await leaveScreen();
  await returnToScreen();
  await later(1_000);
  expect(screen.queryByText(/^70\.000/)).toBeNull();
});

test('if the driver looks at another app before the last answer, the account is not deleted', async () => {
  const { deletions } = await open();
  await press();
  await answer('Tiếp tục');
  await appIs('background');
  await appIs('active');
  await answer('Xoá tài khoản');
  expect(deletions()).toBe(0);
  expect(shownAlert()).toBeNull();
  expect(link()).toBeEnabled();
});

test('a refusal that comes while the driver looks at another app is shown after their return', async () => {
  const refusal = { status: 409, data: { error: 'Bạn còn chuyến chưa kết thúc.' }, afterMs: 5_000 };
  const { deletions } = await open({ [DELETION]: refusal });
  await press();
  await answer('Tiếp tục');
  await answer('Xoá tài khoản');
  await appIs('background');
  await later(6_000);
  expect(shownAlert()).toBeNull();
  await appIs('active');
  await later(1_000);
  expect(shownAlert()?.message).toBe('Chưa xoá được tài khoản. Bạn còn chuyến chưa kết thúc.');
  await answer('Đóng');
  expect(deletions()).toBe(1);
  expect(useAuthStore.getState().token).toBe('token');
});
