import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aPriceSummary } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { type KnownTypes, withCode } from './codeCombination';
import { useVoucherList } from './useVoucherList';
import { useVoucherSelection } from './useVoucherSelection';

const MINE = 'GET /vouchers/mine';
const CHECK = 'POST /vouchers/preview';

const aVoucher = (code: string, more: object = {}) => ({
  id: code,
  code,
  discountType: 'FIXED',
  discountValue: 5_000,
  ...more,
});
const OWN = { data: [aVoucher('HAI'), aVoucher('BA'), aVoucher('HETHAN', { expiresAt: '2020-01-01T00:00:00.000Z' })] };

const onDone = jest.fn();

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  onDone.mockClear();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});

afterEach(async () => {
  if (shownAlert()) await closeAlert();
  await later(500); // lets the pause between popups end
});

async function closeAlert() {
  await act(async () => pressAlert());
  await later(500);
}

function useScreen(fareAmount: number) {
  const list = useVoucherList({ forBooking: true });
  return { ...list, ...useVoucherSelection({ fareAmount, fareQuoteToken: 'token' }, list, onDone) };
}

async function openList(script: Record<string, ScriptedAnswer | ScriptedAnswer[]>, fareAmount = 52_000) {
  const server = scriptServer({ [MINE]: OWN, ...script });
  const { result } = await renderHook(() => useScreen(fareAmount), { wrapper: OnScreen });
  await later(100);
  const doing = async (step: (shown: ReturnType<typeof useScreen>) => unknown) => {
    await act(async () => void step(result.current));
    await later(100);
  };
  const tick = (code: string) =>
    doing(({ vouchers, toggleVoucher }) => vouchers.filter((one) => one.code === code).map(toggleVoucher));
  const typeCode = async (text: string) => {
    await doing((shown) => shown.typeCode(text));
    await doing((shown) => shown.addTypedCode());
  };
  const codes = () => result.current.vouchers.map(({ code }) => code);
  return { server, shown: () => result.current, doing, tick, typeCode, codes };
}

test('which codes go together', () => {
  const known: KnownTypes = {
    MUOI: { discountType: 'PERCENT', discountValue: 10 },
    NAM: { discountType: 'FIXED', discountValue: 5_000 },
  };
  const cases = [
    [[], 'PERCENT', ['MOI']],
    [['MUOI'], 'PERCENT', ['MOI']],
    [['NAM'], 'PERCENT', null],
    [['MUOI'], 'FIXED', null],
    [['NAM'], 'FIXED', ['NAM', 'MOI']],
    [['LA'], 'FIXED', ['LA', 'MOI']], // codes of an unknown type: the server decides
    [['NAM', 'MOI'], 'FIXED', ['NAM', 'MOI']],
  ] as const;
  for (const [codes, discountType, together] of cases) {
    expect(withCode([...codes], { code: 'MOI', discountType }, known)).toEqual(together);
  }
});

test('a typed code is refused with a text, corrected, and ticked', async () => {
  const list = await openList({
    [CHECK]: [{ status: 400, data: { error: 'Không tìm thấy mã.' } }, { data: { discountAmount: 5_000 } }],
  });
  await list.typeCode('');
  expect(shownAlert()?.message).toBe('Vui lòng nhập mã voucher.');
  await closeAlert();

  await list.typeCode(' tet٢ '); // from a keyboard with other digits
  expect([shownAlert()?.message, list.shown().codeText]).toEqual(['Không tìm thấy mã.', ' TET2 ']);
  await closeAlert();
  await list.typeCode('tet\u200b ');
  expect(list.server.requests.map(({ body }) => (body as { code?: string })?.code).filter(Boolean)).toEqual([
    'TET2',
    'TET',
  ]);
  expect([list.shown().codeText, list.codes()[0], list.shown().selected]).toEqual(['', 'TET', ['TET']]);
});

test('a typed code can be removed from the booking', async () => {
  const applied = (code: string) =>
    ({ code, discountType: 'FIXED', discountValue: 5_000, discountAmount: 5_000 }) as const;
  useBookingStore.getState().setVouchers([applied('TET'), applied('HAI')]);
  const list = await openList({});
  expect(list.shown().vouchers.map(({ id }) => id)).toEqual(['manual-TET', 'HAI', 'BA', 'HETHAN']);
  expect(list.shown().selected).toEqual(['TET', 'HAI']);
  await list.tick('TET');
  await list.tick('HAI');
  await list.doing((shown) => shown.applySelection());
  expect(useBookingStore.getState().vouchers).toEqual([]);
});

test('after a lost connection, the typed code is still there', async () => {
  const list = await openList({ [CHECK]: 'lost' });
  await list.typeCode('tet');
  expect(list.shown().checking).toBe(true);
  await later(30_000);
  expect([list.shown().checking, list.shown().codeText, shownAlert()]).toEqual([false, 'TET', null]);
});

test('a typed code that has expired moves to the top with its reason, and is not checked', async () => {
  const list = await openList({});
  await list.typeCode('hethan');
  expect(shownAlert()?.message).toBe('Mã đã hết hạn');
  expect([list.codes(), list.shown().selected, list.shown().codeText]).toEqual([['HETHAN', 'HAI', 'BA'], [], '']);
  expect(list.server.calls()).not.toContain(CHECK);
});

test('a percentage is listed beside amounts, but cannot be ticked with them', async () => {
  const list = await openList({
    [CHECK]: { data: { discountAmount: 5_000, discountType: 'PERCENT', discountValue: 10 } },
  });
  await list.tick('HAI');
  await list.typeCode('muoi');
  expect(shownAlert()?.message).toBe('Đang chọn mã số tiền — bỏ chọn trước khi dùng mã phần trăm.');
  expect([list.codes()[0], list.shown().selected]).toEqual(['MUOI', ['HAI']]);
});

test('the booking gets the price from the server, and nothing after a refusal', async () => {
  const items = ['HAI', 'BA'].map((code) => ({ code, discountType: 'FIXED', discountAmount: 5_000 }));
  const priced = { data: { discountAmount: 10_000, items, priceSummary: aPriceSummary() } };
  const list = await openList({ [CHECK]: [{ status: 400, data: { error: 'Chưa dùng được.' } }, priced] });
  await list.tick('HAI');
  await list.tick('BA');
  await list.doing((shown) => shown.applySelection());
  expect([shownAlert()?.message, useBookingStore.getState().vouchers]).toEqual(['Chưa dùng được.', []]);
  await closeAlert();

  await list.doing((shown) => shown.applySelection());
  expect(onDone).toHaveBeenCalledTimes(1);
  expect(useBookingStore.getState()).toMatchObject({
    vouchers: [{ code: 'HAI' }, { code: 'BA' }],
    voucherDiscount: 10_000,
  });
});

test('without a fare, codes are still checked, and their discount stays open', async () => {
  const list = await openList({ [CHECK]: { data: { discountAmount: 1 } } }, 0);
  await list.tick('HAI');
  await list.doing((shown) => shown.applySelection());
  expect(list.server.requests.at(-1)?.body).toMatchObject({ codes: ['HAI'], fareAmount: 1 });
  expect(useBookingStore.getState()).toMatchObject({
    vouchers: [{ code: 'HAI', discountValue: 5_000, discountAmount: 0 }],
    voucherDiscount: 0,
  });
});

test('the rider can choose no code; two presses leave the list once', async () => {
  const list = await openList({});
  await list.doing(({ applySelection }) => {
    void applySelection();
    void applySelection();
  });
  expect([onDone.mock.calls.length, useBookingStore.getState().voucherOptOut]).toEqual([1, true]);
});

test('if the rider leaves while codes are being applied, the booking stays as it was', async () => {
  const priced = { data: { discountAmount: 10_000, priceSummary: aPriceSummary() }, afterMs: 1_000 };
  const list = await openList({ [CHECK]: priced });
  await list.tick('HAI');
  await list.doing((shown) => shown.applySelection());
  await leaveScreen();
  await later(2_000);
  expect([useBookingStore.getState().vouchers, onDone.mock.calls, shownAlert()]).toEqual([[], [], null]);
});
