import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { updateActionConnection } from '@/core/network/connectionMonitor';
import { appIs, later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { DriverTopupScreen } from './DriverTopupScreen';
import { forgetTopupAmount } from './keptTopupAmount';

const WALLET = 'GET /wallet/me';
const FILE = 'POST /wallet/topup-requests';
const UNCLEAR = /^Chưa xác nhận được kết quả/;

const filed = { id: 't1', actorId: 'd1', status: 'PENDING', amount: 100_000, note: 'TX1234 0901234567' };
const request = () => ({ ...filed, createdAt: new Date().toISOString() });
/** The request as the server stores it. */
const filedAs = (body: unknown) => {
  const { amount, note, payForAnother } = body as { amount: number; note: string; payForAnother: boolean };
  return { ...request(), id: note, amount, note, actorId: payForAnother ? 'd9' : 'd1' };
};
const wallet = (...requests: object[]) => ({
  data: {
    balance: -50_000,
    requests,
    payment: { bankName: 'Vietcombank', accountNumber: '0071' },
    topupBankTransferVersion: 1,
    topupBankReconciliation: true,
    minTopupVnd: 100_000,
  },
});

const profile = (id: string) => ({ id, referralCode: 'TX1234', phone: '0901234567' }) as UserProfile;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  forgetTopupAmount();
  updateActionConnection('unknown');
  useAuthStore.setState({ token: 'token', role: 'driver', profile: profile('d1') });
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

async function openTopup(script: Parameters<typeof scriptServer>[0]) {
  const server = scriptServer({ [WALLET]: wallet(), ...script });
  await openScreen('DriverTopup', DriverTopupScreen);
  await later(100);
  return { server, filings: () => server.requests.filter(({ call }) => call === FILE) };
}

const doneButton = () => screen.queryByRole('button', { name: 'Đã chuyển khoản' });
const canFile = () => doneButton()?.props.accessibilityState?.disabled === false;
const closeAlert = async () => {
  await act(async () => pressAlert(shownAlert()?.buttons[0].text));
  await later(500);
};

test('two quick presses file one request, which then waits for its review', async () => {
  const { filings } = await openTopup({ [FILE]: { data: request(), afterMs: 1_000 } });
  await act(async () => {
    const { onClick } = doneButton()?.props ?? {};
    onClick({});
    onClick({});
  });
  await later(2_000);
  expect(filings().map(({ body }) => body)).toEqual([
    {
      amount: 100_000,
      note: 'TX1234 0901234567',
      payForAnother: false,
      bankTransfer: true,
      receivingAccount: { bankName: 'Vietcombank', accountNumber: '0071' },
    },
  ]);
  expect(screen.getByText('Chờ duyệt')).toBeTruthy();
  expect(doneButton()).toBeNull();
});

test.each([
  ['the connection breaks', 'lost'],
  ['no answer comes', 'silent'],
  ['the server is in trouble', { status: 503 }],
  ['the server has waited too long', { status: 408 }],
  ['the answer is empty', { data: {} }],
] as const)('%s: nobody files again before the wallet has been read', async (_case, answer) => {
  const { server, filings } = await openTopup({ [FILE]: answer });
  server.answer(WALLET, { status: 500 });
  await press('Đã chuyển khoản');
  await later(30_000);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  expect(doneButton()).toBeNull();

  server.answer(WALLET, wallet(request()));
  await press('Thử lại');
  await later(100);
  expect(screen.getByText('Chờ duyệt')).toBeTruthy();
  expect(filings()).toHaveLength(1);
});

test('a request whose answer is lost counts as filed as soon as the wallet holds it', async () => {
  const { server, filings } = await openTopup({ [FILE]: { status: 503 } });
  server.answer(WALLET, wallet(request()));
  await press('Đã chuyển khoản');
  expect([screen.getByText('Chờ duyệt'), shownAlert()]).toEqual([expect.anything(), null]);
  expect(filings()).toHaveLength(1);
});

test.each([
  ['never arrives is filed again', wallet(), 2],
  ['arrives late is found, not filed twice', wallet(request()), 1],
])('after an unclear outcome the next press reads the wallet: a request that %s', async (_case, walletThen, count) => {
  const { server, filings } = await openTopup({ [FILE]: [{ status: 502 }, { data: request() }] });
  server.answer(WALLET, { ...wallet(), afterMs: 2_000 });
  await press('Đã chuyển khoản');
  await later(2_000);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  await later(2_000);

  server.answer(WALLET, 'lost');
  await press('Đã chuyển khoản');
  await later(10_000);
  // The wallet cannot be read either, so nothing is sent.
  expect([filings().length, shownAlert()]).toEqual([1, expect.anything()]);
  await closeAlert();
  server.answer(WALLET, walletThen);
  await press('Đã chuyển khoản');
  await later(500);
  expect(screen.getByText('Chờ duyệt')).toBeTruthy();
  expect(filings()).toHaveLength(count);
});

test('a failure is told on any page that the driver has opened since', async () => {
  const refusal = { status: 409, data: { error: 'Tài khoản nhận tiền đã thay đổi.' }, afterMs: 3_000 };
  await openTopup({ [FILE]: refusal });
  await press('Đã chuyển khoản');
  await screen.unmount();
  await later(5_000);
  expect(shownAlert()?.message).toBe('Lệnh nạp tiền vào ví: Tài khoản nhận tiền đã thay đổi.');
  await closeAlert();
  await openTopup({});
  expect([canFile(), shownAlert()]).toEqual([true, null]);
});

test('the return from another app shows the review, and a failed read closes the form until the next one', async () => {
  const { server } = await openTopup({ [WALLET]: wallet(request()) });
  expect(doneButton()).toBeNull();
  server.answer(WALLET, wallet({ ...request(), status: 'REJECTED' }));
  await lookAway();
  expect([screen.getByText(/^Từ chối/), canFile()]).toEqual([expect.anything(), true]);

  server.answer(WALLET, { status: 400 });
  await lookAway();
  expect([doneButton(), screen.queryByText('Chuyển khoản'), shownAlert()]).toEqual([null, null, null]);
  server.answer(WALLET, wallet());
  await press('Thử lại');
  expect([canFile(), screen.getByText('Chuyển khoản')]).toEqual([true, expect.anything()]);
});

const amount = () => screen.getByLabelText('Số tiền nạp vào ví').props.value.replaceAll('.', '');
const otherWallet = () => screen.getByRole('checkbox', { name: /Nạp hộ/ });
const openAgain = async () => {
  await screen.unmount();
  return openTopup({ [FILE]: ({ body }) => ({ data: filedAs(body) }) });
};
const payForAnother = async (content: string) => {
  await act(async () => void otherWallet().props.onClick({}));
  await act(async () => fireEvent.changeText(screen.getByLabelText('Nội dung chuyển khoản'), content));
};
const lookAway = async () => {
  await appIs('background');
  await appIs('active');
  await later(100);
};

test('the chosen amount is kept for a day or until it is filed; another driver as recipient is not kept', async () => {
  await openTopup({});
  expect(amount()).toBe('100000');
  await press('500k');
  await payForAnother('quocbao7 0907654399');
  testDevice.set('storageReads', 'hang');
  await openAgain();
  expect(amount()).toBe('500000');
  expect(otherWallet()).not.toBeChecked();
  testDevice.set('storageReads', undefined);

  await act(async () => useAuthStore.setState({ token: 'other', profile: profile('d2') }));
  await later(100);
  expect(amount()).toBe('100000');
  await act(async () => useAuthStore.setState({ token: 'token', profile: profile('d1') }));
  await later(100);
  expect(amount()).toBe('500000');

  await press('Đã chuyển khoản');
  const { server, filings } = await openAgain();
  expect(amount()).toBe('100000');

  // The driver stays on the page until the review, then transfers the same amount to their own wallet.
  await press('500k');
  await payForAnother('quocbao7 0907654399');
  await press('Đã chuyển khoản');
  server.answer(WALLET, wallet({ ...filedAs(filings()[0].body), status: 'APPROVED' }));
  await lookAway();
  expect(amount()).toBe('500000');
  expect(otherWallet()).not.toBeChecked();
  await openAgain();
  expect(amount()).toBe('500000');

  for (const days of [1, -365]) {
    await press('200k');
    // If the clock changes by a year, nobody knows how old the kept amount is.
    jest.setSystemTime(Date.now() + days * 24 * 3_600_000);
    await openAgain();
    expect(amount()).toBe('100000');
  }
});

test('a late request for another driver is not taken for the driver’s own, which can be filed after it', async () => {
  const { server, filings } = await openTopup({ [FILE]: ['lost', ({ body }) => ({ data: filedAs(body) })] });
  await press('200k');
  await payForAnother('quocbao7 0907654399');
  await press('Đã chuyển khoản');
  await later(15_000);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();

  await act(async () => void otherWallet().props.onClick({}));
  const late = filedAs(filings()[0].body);
  server.answer(WALLET, wallet(late));
  await press('Đã chuyển khoản');
  await later(500);
  expect(shownAlert()?.message).toMatch(/^Lệnh này chưa được gửi.*QUOCBAO7 0907654399/);
  await closeAlert();
  expect(otherWallet()).toBeChecked();
  expect([doneButton(), filings().length]).toEqual([null, 1]);

  await screen.unmount();
  const again = await openTopup({ [WALLET]: wallet(late), [FILE]: ({ body }) => ({ data: filedAs(body) }) });
  again.server.answer(WALLET, wallet({ ...late, status: 'APPROVED' }));
  await lookAway();
  expect(otherWallet()).not.toBeChecked();
  await press('Đã chuyển khoản');
  expect(again.filings().map(({ body }) => body)).toMatchObject([{ amount: 200_000, note: 'TX1234 0901234567' }]);
});

test('the outcome waits for a driver who is in their bank’s app', async () => {
  const { filings } = await openTopup({
    [FILE]: [
      { status: 409, data: { error: 'Tài khoản nhận tiền đã thay đổi.' }, afterMs: 3_000 },
      { data: request(), afterMs: 3_000 },
    ],
  });
  await press('Đã chuyển khoản');
  await appIs('background');
  await later(5_000);
  expect(shownAlert()).toBeNull();
  await appIs('active');
  await later(500);
  expect(shownAlert()?.message).toBe('Tài khoản nhận tiền đã thay đổi.');
  await closeAlert();

  await press('Đã chuyển khoản');
  await appIs('background');
  await later(5_000);
  await appIs('active');
  await later(500);
  expect(screen.getByText('Chờ duyệt')).toBeTruthy();
  expect(filings()).toHaveLength(2);
});

test.each([
  ['on its way', 0],
  ['filed', 6_000],
])('a driver who closes and reopens the page finds the request %s, and cannot file twice', async (_state, awayMs) => {
  const { server, filings } = await openTopup({ [FILE]: { data: request(), afterMs: 5_000 } });
  await press('Đã chuyển khoản');
  await screen.unmount();
  await later(awayMs);
  expect(shownAlert()).toBeNull();
  await openScreen('DriverTopup', DriverTopupScreen);
  await later(1_000);
  expect(canFile()).toBe(false);
  await later(5_000);
  expect(screen.getByText('Chờ duyệt')).toBeTruthy();
  expect([filings().length, server.calls().at(-1)]).toEqual([1, WALLET]);
});

test('the next driver on this phone is told nothing about the request', async () => {
  const { filings } = await openTopup({ [FILE]: { status: 503, afterMs: 5_000 } });
  await press('Đã chuyển khoản');
  await act(async () => {
    clearAllMemoryReadCaches();
    useAuthStore.setState({ token: 'other', profile: profile('d2') });
  });
  await later(1_000);
  expect(canFile()).toBe(true);
  await later(10_000);
  expect(shownAlert()).toBeNull();
  expect(filings()).toHaveLength(1);
});

test('without a connection nothing is sent, and the driver can try again', async () => {
  const { filings } = await openTopup({ [FILE]: { data: request() } });
  await act(async () => updateActionConnection('offline'));
  await press('Đã chuyển khoản');
  await later(10_000);
  expect(shownAlert()?.message).toBe('Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  await closeAlert();
  expect([filings().length, canFile()]).toEqual([0, true]);
});
