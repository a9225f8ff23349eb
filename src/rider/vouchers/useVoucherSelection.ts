/*
 * Keeps what the rider ticks and types apart from the booking, and writes it to the draft only
 * when they apply it. The ticks start with the codes of the draft. A typed code is checked on its
 * own and then joins the list, while applying has all selected codes priced together and stores
 * that answer. Both share one screen action, and ticking, typing and new actions are ignored while
 * it is busy.
 */
import { useState } from 'react';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { plainDigits } from '@/core/text/plainDigits';
import { visibleText } from '@/core/text/visibleText';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { type CheckedCode, checkTypedCode, UNCHECKED_TEXT, type VoucherBooking } from './checkTypedCode';
import { chosenType, type KnownTypes, withCode } from './codeCombination';
import type { useVoucherList } from './useVoucherList';
import { normalizeVoucherCode, voucherUnavailableReason } from './voucherRules';
import { type Voucher, type VoucherPreview, voucherService } from './voucherService';

/** The price that the codes are chosen for. */
export interface FareForVouchers {
  /** 0 if no fare is known yet. */
  fareAmount: number;
  fareQuoteToken?: string;
}

const ANY_FARE = 1; // with this, the server checks codes when no fare is known

/** The codes that the rider ticks and types for their booking, and how they are applied to it. */
export function useVoucherSelection(
  { fareAmount, fareQuoteToken }: FareForVouchers,
  { vouchers, showFirst }: ReturnType<typeof useVoucherList>,
  onDone: () => void,
) {
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  // The key names all that the codes are checked against, for example
  // `voucher-selection:52000:first:BANK_TRANSFER`.
  const action = useScreenAction(`voucher-selection:${fareAmount}:${fareQuoteToken ?? ''}:${paymentMethod}`);
  const [running, setRunning] = useState<'check' | 'apply'>('check'); // what the running action does
  // Read once when the form opens. Later changes of the draft do not touch the ticks.
  const [ticked, setTicked] = useState(() => useBookingStore.getState().vouchers.map(({ code }) => code));
  const [codeText, setCodeText] = useState('');
  const [codeError, setCodeError] = useState<string | null>(null);
  useOperationErrorPopup(codeError, 'voucher', () => setCodeError(null));

  const hasFare = fareAmount > 0;
  const booking: VoucherBooking = {
    fareVnd: hasFare ? fareAmount : ANY_FARE,
    fareQuoteToken,
    paymentMethod,
    unavailableReason: (voucher) => voucherUnavailableReason(voucher, { paymentMethod, hasFare, fareAmount }),
  };
  const known: KnownTypes = Object.fromEntries(vouchers.map((voucher) => [voucher.code, voucher]));
  // The reason serves as the filter: a voucher with any text is unavailable, one with null is not.
  const unavailable = new Set(vouchers.filter(booking.unavailableReason).map(({ code }) => code));
  // A tick on an unavailable code is hidden, not deleted, so it returns if the code becomes usable
  // again. The next change of the ticks starts from `selected` and drops it for good: with A and B
  // ticked and B unavailable, adding C to A stores A and C.
  const selected = ticked.filter((code) => !unavailable.has(code));

  // A tick that would mix percentage and amount changes nothing. A second percentage replaces the
  // first, and a second amount is added.
  const toggleVoucher = (voucher: Voucher) => {
    if (action.isBusy()) return;
    if (selected.includes(voucher.code)) setTicked(selected.filter((code) => code !== voucher.code));
    else setTicked(withCode(selected, voucher, known) ?? selected);
  };

  const typeCode = (text: string) => {
    if (action.isBusy()) return;
    setCodeText(plainDigits(visibleText(text)).toUpperCase());
    setCodeError(null);
  };

  const addTypedCode = () => {
    if (action.isBusy()) return;
    // `checkTypedCode` compares this with normalized codes, so it has to be normalized as well to
    // match one of the rider's own.
    const code = normalizeVoucherCode(codeText);
    if (!code) return setCodeError('Vui lòng nhập mã voucher.');
    setRunning('check');
    setCodeError(null);
    return action.run((context) => checkCode(code, context));
  };

  const checkCode = async (code: string, { signal, isCurrent }: ScreenActionContext) => {
    let checked: CheckedCode;
    try {
      checked = await checkTypedCode(code, booking, signal);
    } catch (error) {
      // The action may already be outdated here, so `isCurrent` is handed on to the alert.
      return tellFailure(error, 'Chưa kiểm tra được mã khuyến mãi', UNCHECKED_TEXT, isCurrent);
    }
    // After the wait the form may have moved on. An outdated result must not change the ticks or
    // the field.
    if (!isCurrent()) return;
    const { voucher, refusal } = checked;
    // The text stays in the field, so the rider can correct it.
    if (!voucher) return setCodeError(refusal);

    // The code moves from the field into the list, ticked or with the reason why it is not.
    const together = refusal ? null : withCode(selected, voucher, known);
    showFirst(voucher);
    setCodeText('');
    if (together) setTicked(together);
    else setCodeError(refusal ?? MIXED_TEXTS[voucher.discountType]);
  };

  const applySelection = () => {
    if (action.isBusy()) return;
    setRunning('apply');
    // Hidden ticks do not count: if all ticked codes are unavailable, applying takes the codes off
    // the booking without asking the server.
    return action.run(selected.length > 0 ? applyCodes : takeCodesOff);
  };

  const takeCodesOff = ({ leave }: ScreenActionContext) => {
    useBookingStore.getState().clearVoucher();
    leave(onDone);
  };

  const applyCodes = async ({ signal, isCurrent, leave }: ScreenActionContext) => {
    let preview: VoucherPreview;
    try {
      preview = await voucherService.previewMany(selected, booking.fareVnd, paymentMethod, fareQuoteToken, signal);
    } catch (error) {
      // The draft is untouched and the form stays open, so the rider keeps the earlier codes and
      // can try again.
      return tellFailure(error, 'Chưa áp dụng được mã khuyến mãi', 'Không áp dụng được mã đã chọn.', isCurrent);
    }
    if (!isCurrent()) return;
    // If the answer does not list the codes one by one, they are stored with the details from the
    // list and no discount of their own.
    const priced = preview.items.length > 0 ? preview.items : selected.map((code) => unpriced(code, known));
    // Without a known fare the server priced the codes for a fare of 1, so its amounts mean
    // nothing for the ride and are stored as 0. No estimate is passed, unlike in `voucherChecks`,
    // which names the price that it checked.
    useBookingStore.getState().setVouchers(
      priced.map((item) => (hasFare ? item : { ...item, discountAmount: 0 })),
      {
        discountAmount: hasFare ? preview.discountAmount : 0,
        priceSummary: preview.priceSummary,
      },
    );
    leave(onDone);
  };

  return {
    paymentMethod,
    selected,
    selectedType: chosenType(selected, known),
    isUnavailable: (voucher: Voucher) => unavailable.has(voucher.code),
    codeText,
    busy: action.busy,
    checking: action.busy && running === 'check',
    applying: action.busy && running === 'apply',
    toggleVoucher,
    typeCode,
    addTypedCode,
    applySelection,
  };
}

export type VoucherSelection = ReturnType<typeof useVoucherSelection>;

/** Shown if the rider types a code of one type while codes of the other type are chosen. */
const MIXED_TEXTS = {
  PERCENT: 'Đang chọn mã số tiền — bỏ chọn trước khi dùng mã phần trăm.',
  FIXED: 'Đang chọn mã phần trăm — không thể thêm mã số tiền.',
};

/**
 * A code that is not in the list, for example because the list has not loaded, becomes a fixed
 * amount of 0.
 */
const unpriced = (code: string, known: KnownTypes) => {
  const { discountType = 'FIXED', discountValue = 0 } = known[code] ?? {};
  return { code, discountType, discountValue, discountAmount: 0 };
};

/** Shows no alert for a lost connection, because the network notice shows it. */
async function tellFailure(error: unknown, title: string, fallback: string, isCurrent: () => boolean) {
  const { message } = toApiFailure(error, fallback);
  if (message) await showQueuedAlert(title, message, { isCurrent });
}
