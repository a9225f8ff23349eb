/*
 * Runs the wallet screen and the withdrawal form against a scripted server and fake timers, and
 * checks what the user sees and which requests go out. openWallet sets the answers and opens the
 * wallet; openForm goes on to the form and enters 200,000 dong. A test then changes later answers
 * with server.answer, lets time pass with later, and compares three things: whether the form is
 * still open, which alert is shown, and how many withdrawals were sent. An alert has to be closed
 * before the next one can be checked.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen, press, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { ReferralWalletScreen } from './ReferralWalletScreen';
import { referralWithdrawalMonth } from './withdrawalTax';

const WALLET = 'GET /wallet/referral-wallet';
const REWARDS = 'GET /wallet/referral-transactions';
const PROFILE = 'GET /me/private-profile';
const SEND = 'POST /wallet/referral-withdrawals';
const UNCLEAR = /^Chưa xác nhận được kết quả/;
/**
 * The text of tellAccepted. tellArrived uses the same title but another text, so matching the
 * message tells the two outcomes apart.
 */
const ACCEPTED = /^Tiền rút và thuế dự kiến đã được tạm giữ/;

/**
 * What a test can change in the wallet. The keys other than `withdrawals` and `month` replace the
 * defaults, because they are spread last.
 */
interface Change {
  withdrawals?: object[];
  month?: string;
  withdrawalsEnabled?: boolean;
  withdrawalDisabledReason?: string;
  availableBalance?: number;
}
/**
 * By default a withdrawal of 200,000 passes all checks: the month is the current one, and with
 * totals of 0 the tax is 0, so 200,000 of the available 1,000,000 is needed.
 */
const wallet = ({ withdrawals = [], month = referralWithdrawalMonth().key, ...more }: Change = {}) => ({
  data: {
    role: 'rider',
    availableBalance: 1_000_000,
    withdrawalsEnabled: true,
    entries: [],
    withdrawals,
    withdrawalMonth: { month, paidAmount: 0, pendingAmount: 0, taxPaid: 0, reservedTax: 0 },
    ...more,
  },
});
/**
 * Matches what openForm enters: the same amount, and a mask whose digits 3456 end the profile's
 * account number 0071000123456.
 */
const waiting = { id: 'w1', status: 'PENDING', amount: 200_000, bankAccountMasked: '•• 3456', createdAt: '' };
/**
 * Inside a test, this counts from the fake clock. In a test.each table, it is computed while the
 * file loads, before the fake timers are installed.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // Otherwise a test could be given a wallet that an earlier test had read, instead of its own
  // script.
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id: 'r1' } as UserProfile });
});
afterEach(async () => {
  // A loop, because closing one alert can bring up the next in the queue, which would then leak
  // into the following test.
  while (shownAlert()) await closeAlert();
});

async function openWallet(script: Parameters<typeof scriptServer>[0] = {}) {
  // The entries of `script` come last, so they replace the default answers for the same call.
  const server = scriptServer({
    [WALLET]: wallet(),
    [REWARDS]: { data: { items: [] } },
    [PROFILE]: { data: { bankName: 'VCB', bankAccount: '0071 000 123456', legalName: 'Lê Thu Hà' } },
    ...script,
  });
  // The form is a section of the same screen component, so both routes open ReferralWalletScreen.
  await openScreen('RiderReferralWallet', ReferralWalletScreen, {
    opens: { RiderReferralWalletSection: ReferralWalletScreen },
  });
  await later(100);
  // `sent` filters anew at each call, so it counts the withdrawals sent up to that moment.
  return { server, sent: () => server.requests.filter(({ call }) => call === SEND) };
}

/** Opens the wallet and then the form, and fills in all fields. */
async function openForm(script?: Parameters<typeof scriptServer>[0]) {
  const opened = await openWallet(script);
  await press('Rút tiền từ ví thưởng');
  // The bank details are not typed: this wait lets them arrive from the profile.
  await later(500);
  // The decimals and the currency sign must be dropped: the field then shows 200.000, and 200,000
  // is sent.
  await act(async () => fireEvent.changeText(screen.getByLabelText('Số tiền'), '200.000,00 đ'));
  return opened;
}

const closeAlert = async () => {
  await act(async () => pressAlert(shownAlert()?.buttons[0].text));
  await later(500);
};
/**
 * Compared with false, so that a button without an accessibility state does not count as enabled.
 */
const canSend = () => screen.getByRole('button', { name: 'Gửi lệnh rút' }).props.accessibilityState?.disabled === false;
const isOnForm = () => screen.queryByText('Thông tin rút tiền') !== null;

test('two quick presses send one withdrawal, and lead back to the wallet', async () => {
  const { sent } = await openForm({ [SEND]: { ...wallet({ withdrawals: [waiting] }), afterMs: 1_000 } });
  // Both presses use the handler of one render, in which the form is not busy yet. Disabling the
  // button afterwards would therefore not stop the second one.
  const { onClick } = screen.getByRole('button', { name: 'Gửi lệnh rút' }).props;
  await act(async () => {
    onClick({});
    onClick({});
  });
  await later(2_000);
  // The account number has lost its spaces. The profile has no account holder, so the legal name
  // is used, and withdrawalRequest puts it in capitals.
  expect(sent().map(({ body }) => body)).toEqual([
    { amount: 200_000, bankName: 'VCB', bankAccount: '0071000123456', bankAccountHolder: 'LÊ THU HÀ' },
  ]);
  expect([isOnForm(), shownAlert()?.message]).toEqual([false, expect.stringMatching(ACCEPTED)]);
});

test('the wallet below the form shows the new balance before it is read again', async () => {
  const { server } = await openForm({ [SEND]: wallet({ availableBalance: 800_000, withdrawals: [waiting] }) });
  // The next read takes 20 seconds, so within the 500 ms below the balance of 800,000 can only
  // come from the answer to the withdrawal.
  server.answer(WALLET, { ...wallet(), afterMs: 20_000 });
  await press('Gửi lệnh rút');
  await later(500);
  expect([isOnForm(), screen.queryByText(/^1\.000\.000/), screen.getByText(/^800\.000/)]).toEqual([
    false,
    null,
    expect.anything(),
  ]);
});

test.each([
  ['the connection breaks', 'lost'],
  ['the server is in trouble', { status: 503 }],
  ['the server has waited too long', { status: 408 }],
  ['the answer is empty', { data: {} }],
] as const)('%s, though the request arrived: the wallet tells, and nothing is sent again', async (_case, answer) => {
  const { server, sent } = await openForm({ [SEND]: answer });
  // Two reads fail before one shows the withdrawal, so at first the wallet cannot settle the
  // outcome and the user gets the unclear message.
  server.answer(WALLET, { status: 400 }, { status: 400 }, wallet({ withdrawals: [waiting] }));
  await press('Gửi lệnh rút');
  await later(15_000);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  expect([isOnForm(), shownAlert()]).toEqual([true, null]);

  await press('Tải lại');
  await later(500);
  expect([isOnForm(), shownAlert()?.message]).toEqual([false, expect.stringMatching(ACCEPTED)]);
  // Reloading settles the request by reading alone.
  expect(sent()).toHaveLength(1);
});

test('a withdrawal whose answer is lost counts as accepted as soon as the wallet holds it', async () => {
  const { server, sent } = await openForm({ [SEND]: { status: 503 } });
  await press('Gửi lệnh rút');
  await later(500);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  const arrived = { ...waiting, createdAt: minutesAgo(0.5) }; // The server's clock is a little behind the phone's.
  server.answer(WALLET, wallet({ withdrawals: [arrived] }));
  // This press must look into the wallet before it sends anything. The withdrawal found there
  // equals the one in the form, so the form closes as if it had been accepted.
  await press('Gửi lệnh rút');
  await later(500);
  expect([isOnForm(), shownAlert()?.message]).toEqual([false, expect.stringMatching(ACCEPTED)]);
  expect(sent()).toHaveLength(1);
});

test.each([
  ['lost', expect.stringMatching(UNCLEAR)],
  [{ status: 400, data: { error: 'Số dư không đủ.' } }, 'Số dư không đủ.'],
] as const)(
  'a token that is renewed while a request is under way neither frees nor empties the form: %j',
  async (answer, told) => {
    // The same profile is used before and after the renewal, so only the token changes.
    const profile = { id: 'r1', role: 'rider', phone: '0901234567' } as UserProfile;
    useAuthStore.setState({ profile });
    const { sent, server } = await openForm({
      [SEND]: { afterMs: 5_000, ...(answer === 'lost' ? { status: 503 } : answer) },
    });
    await press('Gửi lệnh rút');
    await later(1_000);
    const { refreshRiderSession } = useAuthStore.getState();
    await act(() => refreshRiderSession({ token: 'renewed', profile }, 'token', new AbortController().signal));
    await later(1_000);
    // Two seconds have passed and the answer takes five: the request is still under way, so the
    // button stays disabled and the amount stays in its field.
    expect([isOnForm(), canSend(), screen.getByLabelText('Số tiền').props.value]).toEqual([true, false, '200.000']);

    await later(5_000);
    expect(shownAlert()?.message).toEqual(told);
    await closeAlert();
    // A refusal is a clear outcome, so only the lost answer leaves something to settle.
    if (answer !== 'lost') return;
    server.answer(WALLET, wallet({ withdrawals: [{ ...waiting, createdAt: minutesAgo(0) }] }));
    await press('Gửi lệnh rút');
    await later(500);
    expect([isOnForm(), sent().length]).toEqual([false, 1]);
  },
);

test('a withdrawal that never arrived can be sent again once the wallet has been read', async () => {
  // The answers are given in turn: the first send fails, the second succeeds. The wallet keeps its
  // default answer without withdrawals, which shows that the first never arrived.
  const { sent } = await openForm({ [SEND]: [{ status: 502 }, wallet({ withdrawals: [waiting] })] });
  await press('Gửi lệnh rút');
  await later(500);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  expect(canSend()).toBe(true);
  await press('Gửi lệnh rút');
  await later(500);
  expect([isOnForm(), sent().length]).toEqual([false, 2]);
  await closeAlert();
  expect(shownAlert()).toBeNull(); // With the second one the first request is settled, too.
});

test('a user in another app, on the page below the closed form, or on another page hears the outcome', async () => {
  const refusal = { status: 409, data: { error: 'Tài khoản không đúng.' }, afterMs: 3_000 };
  const { sent } = await openForm({ [SEND]: refusal });
  await press('Gửi lệnh rút');
  await appIs('background');
  await later(5_000);
  // The refusal came after 3 seconds, but its alert waits until the app is active again.
  expect(shownAlert()).toBeNull();
  await appIs('active');
  await later(500);
  expect(shownAlert()?.message).toBe('Tài khoản không đúng.');
  await closeAlert();

  await press('Gửi lệnh rút');
  // The form is closed before the answer comes, so useWithdrawalOutcome on the wallet page tells
  // the refusal.
  await returnToScreen();
  await later(5_000);
  expect([isOnForm(), shownAlert()?.message]).toEqual([false, 'Tài khoản không đúng.']);
  await closeAlert();

  await press('Rút tiền từ ví thưởng');
  await later(500);
  await act(async () => fireEvent.changeText(screen.getByLabelText('Số tiền'), '200000'));
  await press('Gửi lệnh rút');
  // With no page left, the message starts with the name of the request, since nothing on the
  // screen shows what it is about.
  await screen.unmount();
  await later(5_000);
  expect(shownAlert()?.message).toBe('Lệnh rút tiền thưởng: Tài khoản không đúng.');
  expect(sent()).toHaveLength(3);
});

// Each case changes one property of `waiting`, and that alone must keep it from matching. For
// example, a mask ending in 8888 cannot stand for 0071000123456.
test.each([
  ['of another amount', { amount: 300_000 }],
  ['to another account', { bankAccountMasked: '•••• 8888' }],
  ['from before', { createdAt: minutesAgo(5) }],
])('after an unclear outcome, a withdrawal from another phone %s is not taken for this one', async (_case, change) => {
  const { server, sent } = await openForm({ [SEND]: [{ status: 503 }, wallet()] });
  server.answer(WALLET, wallet({ withdrawals: [{ ...waiting, ...change }] }));
  await press('Gửi lệnh rút');
  await later(500);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  expect([isOnForm(), shownAlert(), sent().length]).toEqual([true, null, 1]);
  await press('Gửi lệnh rút');
  await later(500);
  expect([isOnForm(), sent().length]).toEqual([false, 2]);
});

test('an equal withdrawal that the wallet already had is not taken for the unanswered one', async () => {
  // The entry is there before the request is sent, so finding it afterwards proves nothing.
  const { sent } = await openForm({ [WALLET]: wallet({ withdrawals: [waiting] }), [SEND]: { status: 503 } });
  await press('Gửi lệnh rút');
  await later(500);
  expect(shownAlert()?.message).toMatch(UNCLEAR);
  await closeAlert();
  expect([isOnForm(), shownAlert(), sent().length]).toEqual([true, null, 1]);
});

test('if a withdrawal turns up after its account number was corrected, the corrected one is not sent', async () => {
  const { server, sent } = await openForm({ [SEND]: [{ status: 503 }, wallet()] });
  const enterAccount = (digits: string) =>
    act(async () => fireEvent.changeText(screen.getByLabelText('Số tài khoản'), digits));
  await enterAccount('11112222');
  await press('Gửi lệnh rút');
  await later(500);
  await closeAlert();
  await enterAccount('99998888');
  // The mask fits the first account, 11112222, but not the corrected 99998888, so the arrived
  // withdrawal is not the one now in the form.
  server.answer(WALLET, wallet({ withdrawals: [{ ...waiting, bankAccountMasked: '•••• 2222' }] }));
  await press('Gửi lệnh rút');
  await later(500);
  // `\s` also matches a non-breaking space, which currency formatting may put before the sign.
  expect(shownAlert()?.message).toMatch(/^Lệnh rút 200\.000\s₫ về tài khoản 11112222 .* Lệnh mới chưa được gửi/);
  await closeAlert();
  expect([isOnForm(), shownAlert(), sent().length]).toEqual([true, null, 1]);

  await press('Gửi lệnh rút'); // The user sends again because they want both withdrawals.
  await later(500);
  expect([isOnForm(), shownAlert()?.message]).toEqual([false, expect.stringMatching(ACCEPTED)]);
  expect(sent().map(({ body }) => body)).toMatchObject([{ bankAccount: '11112222' }, { bankAccount: '99998888' }]);
});

test('a user who closed the form after an unclear outcome still hears that the withdrawal exists', async () => {
  const { server, sent } = await openForm({ [SEND]: { status: 503 } });
  await press('Gửi lệnh rút');
  await later(500);
  await closeAlert();
  server.answer(WALLET, wallet({ withdrawals: [waiting] }));
  await returnToScreen();
  await later(500);
  // The form is gone, so the text names the amount and the account instead of using the general
  // message.
  expect(shownAlert()?.message).toMatch(/^Lệnh rút 200\.000\s₫ về tài khoản 0071000123456/);
  expect(sent()).toHaveLength(1);
});

test('bank details that the user clears stay empty until the form is opened again', async () => {
  await openForm();
  const labels = ['Ngân hàng', 'Số tài khoản', 'Chủ tài khoản'];
  const shown = () => labels.map((label) => screen.getByLabelText(label).props.value);
  // The field keeps the name as the profile has it; capitals are applied only to the request.
  const filledIn = ['VCB', '0071000123456', 'Lê Thu Hà'];
  expect(shown()).toEqual(filledIn);
  for (const label of labels) await act(async () => fireEvent.changeText(screen.getByLabelText(label), ''));
  // Leaves time for an unwanted second filling to show up.
  await later(500);
  expect(shown()).toEqual(['', '', '']);
  await returnToScreen();
  await press('Rút tiền từ ví thưởng');
  await later(500);
  expect(shown()).toEqual(filledIn);
});

test('on a phone with a wrong date, the totals are read once more and then accepted', async () => {
  // The month differs from that of the clock, so useMonthCheck refuses the first press and
  // remembers that wallet. The read that follows yields another wallet object, which is accepted
  // although it names the same month.
  const { server, sent } = await openForm({ [WALLET]: wallet({ month: '2031-07' }), [SEND]: wallet() });
  const reads = () => server.calls().filter((call) => call === WALLET).length;
  const before = reads();
  await press('Gửi lệnh rút');
  expect(shownAlert()?.message).toMatch(/^Đang cập nhật tổng rút của tháng/);
  await closeAlert();
  expect([reads() - before, sent().length]).toEqual([1, 0]);
  await press('Gửi lệnh rút');
  await later(500);
  expect(sent()).toHaveLength(1);
});

test('a wallet that is closed for withdrawals tells the reason', async () => {
  await openWallet({ [WALLET]: wallet({ withdrawalsEnabled: false, withdrawalDisabledReason: '' }) });
  // The fallback text of disabledReasonOf.
  expect(screen.getByText('Tính năng rút tiền đang tạm khóa.')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Rút tiền từ ví thưởng' }).props.accessibilityState?.disabled).toBe(true);
  expect(screen.getByText('Chưa có giao dịch')).toBeTruthy();
});

test('if the rewards cannot be read, the history is not shown as empty, and there is only one alert', async () => {
  const { server } = await openWallet({ [REWARDS]: { status: 400 } });
  expect(shownAlert()?.message).toBe('Chưa tải được thưởng giới thiệu. Vui lòng thử lại.');
  await closeAlert();
  expect([screen.queryByText('Chưa có giao dịch'), screen.getByText('Tải lại')]).toEqual([null, expect.anything()]);

  // Now both reads fail. Only the wallet's alert may appear, so none is left after it is closed.
  server.answer(WALLET, { status: 400 });
  await press('Tải lại');
  await later(500);
  expect(shownAlert()?.message).toBe('Không tải được ví. Vui lòng thử lại.');
  await closeAlert();
  expect(shownAlert()).toBeNull();
});
