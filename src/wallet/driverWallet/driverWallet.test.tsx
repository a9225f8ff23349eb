import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { WalletScreen } from './WalletScreen';

const WALLET = 'GET /wallet/me';
const HISTORY = 'GET /wallet/transactions';

const at = (hour: number) => `2026-03-02T0${hour}:00:00.000Z`;
const topup = (status: string) => ({ id: 't1', actorId: 'd1', status, amount: 200_000, createdAt: at(2) });
const movement = { id: 1, type: 'TOPUP', amount: 200_000, createdAt: at(3) };

const signIn = (id: string, role: 'driver' | 'rider' = 'driver') =>
  useAuthStore.setState({ token: `token of ${id}`, role, profile: { id } as UserProfile });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  signIn('d1');
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

test('a top-up that is approved while the driver is in another app is shown once, with the new balance', async () => {
  const server = scriptServer({
    [WALLET]: { data: { balance: -50_000, requests: [topup('PENDING')] } },
    [HISTORY]: { data: [] },
  });
  await openScreen('DriverWallet', WalletScreen);
  await later(100);
  expect(screen.getByText(/^−50\.000/)).toBeTruthy();

  await appIs('background');
  server.answer(WALLET, { data: { balance: 150_000, requests: [topup('APPROVED')] } });
  server.answer(HISTORY, { data: [movement] });
  await appIs('active');
  await later(100);
  expect(screen.getByText(/^150\.000/)).toBeTruthy();
  expect(screen.getAllByText('Nạp tiền', { exact: true })).toHaveLength(2); // the button, and one row
});

test('a top-up approved between the two reads is shown once, and the wallet is read only once more', async () => {
  const server = scriptServer({
    [WALLET]: { data: { balance: -50_000, requests: [topup('PENDING')] } },
    [HISTORY]: { data: [movement], afterMs: 3_000 },
  });
  await openScreen('DriverWallet', WalletScreen);
  await later(1_000);
  expect(screen.getByText(/^Chờ duyệt/)).toBeTruthy();
  server.answer(
    WALLET,
    { data: { balance: -50_000, requests: [topup('PENDING')] }, afterMs: 100 },
    { data: { balance: 150_000, requests: [topup('APPROVED')] } },
  );
  await later(10_000);
  expect(server.calls().filter((call) => call === WALLET)).toHaveLength(2);
  await appIs('background');
  await appIs('active');
  await later(100);
  expect([screen.getByText(/^150\.000/), screen.queryByText(/^Chờ duyệt/)]).toEqual([expect.anything(), null]);
});

test('a top-up that was refused while the driver was in another app no longer waits', async () => {
  const server = scriptServer({
    [WALLET]: { data: { balance: 0, requests: [topup('PENDING')] } },
    [HISTORY]: { data: [] },
  });
  await openScreen('DriverWallet', WalletScreen);
  await later(100);
  await appIs('background');
  server.answer(WALLET, { data: { balance: 0, requests: [topup('REJECTED')] } });
  await appIs('active');
  await later(100);
  expect(screen.getByText(/^Từ chối/)).toBeTruthy();
});

test('if the wallet cannot be read, the movements are still shown, and "Thử lại" reads the wallet again', async () => {
  const server = scriptServer({ [WALLET]: [{ data: '' }], [HISTORY]: { data: [movement] } });
  await openScreen('DriverWallet', WalletScreen);
  await later(100);
  expect(shownAlert()?.message).toBe('Không tải được ví.');
  await act(async () => pressAlert());
  await later(500);
  expect([screen.getByText('—'), screen.getByText(/^\+200\.000/)]).toHaveLength(2);

  server.answer(WALLET, { data: { balance: 200_000, requests: [] } });
  await act(async () => void screen.getByRole('button', { name: 'Thử lại' }).props.onClick({}));
  await later(100);
  expect(screen.getByText(/^200\.000/)).toBeTruthy();
  expect(screen.queryByText('Thử lại')).toBeNull();
});

test('of thousands of movements only those near the screen are drawn', async () => {
  const movements = Array.from({ length: 2_000 }, (_, index) => ({ ...movement, id: index }));
  scriptServer({ [WALLET]: { data: { balance: 0, requests: [] } }, [HISTORY]: { data: movements } });
  await openScreen('DriverWallet', WalletScreen);
  await later(5_000);
  const rows = screen.getAllByText(/^\+200\.000/).length;
  expect([rows > 5, rows < 200]).toEqual([true, true]);
});

test('the next driver on the phone does not see the money of the former one', async () => {
  const server = scriptServer({
    [WALLET]: { data: { balance: 200_000, requests: [] } },
    [HISTORY]: { data: [movement] },
  });
  await openScreen('DriverWallet', WalletScreen);
  await later(100);
  for (const call of [WALLET, HISTORY]) server.answer(call, 'silent');
  await act(async () => signIn('d2'));
  expect([screen.queryByText(/200\.000/), screen.getByText('Đang tải…')]).toEqual([null, expect.anything()]);
});

test('a rider sees the link to the vouchers, and nothing is requested', async () => {
  signIn('r1', 'rider');
  const server = scriptServer({});
  await openScreen('RiderWallet', WalletScreen, { leadsTo: ['RiderVouchers'] });
  await act(async () => void screen.getByRole('button', { name: 'Mở ví voucher' }).props.onClick({}));
  expect(screen.getByText('RiderVouchers')).toBeTruthy();
  expect(server.calls()).toEqual([]);
});
