import { useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { chosenType, type KnownTypes, withCode } from './codeCombination';
import type { useVoucherList } from './useVoucherList';
import { normalizeVoucherCode, voucherUnavailableReason } from './voucherRules';
import { type Voucher, type VoucherPreview, voucherService } from './voucherService';

/** The price that the codes are chosen for. */
export interface FareForVouchers {
  /** 0: none is known yet. */
  fareAmount: number;
  fareQuoteToken?: string;
}

const ANY_FARE = 1; // the server prices codes on it when no fare is known

/** Which codes the rider ticks and types for their booking, and how the booking gets them. */
export function useVoucherSelection(
  { fareAmount, fareQuoteToken }: FareForVouchers,
  { vouchers, showFirst }: ReturnType<typeof useVoucherList>,
  onDone: () => void,
) {
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const action = useScreenAction(`voucher-selection:${fareAmount}:${fareQuoteToken ?? ''}:${paymentMethod}`);
  const [ticked, setTicked] = useState(() => useBookingStore.getState().vouchers.map(({ code }) => code));
  const [checkedTypes, setCheckedTypes] = useState<KnownTypes>({});
  const [codeText, setCodeText] = useState('');
  const [codeError, setCodeError] = useState<string | null>(null);
  const [running, setRunning] = useState<'check' | 'apply'>('check'); // which of the two, while the action is busy
  useOperationErrorPopup(codeError, 'voucher', () => setCodeError(null));

  const hasFare = fareAmount > 0;
  const fareVnd = hasFare ? fareAmount : ANY_FARE;
  const known: KnownTypes = {
    ...checkedTypes,
    ...Object.fromEntries(vouchers.map((voucher) => [voucher.code, voucher])),
  };
  const unavailableReason = (voucher: Voucher) =>
    voucherUnavailableReason(voucher, { paymentMethod, hasFare, fareAmount });
  const unavailable = new Set(vouchers.filter(unavailableReason).map(({ code }) => code));
  const selected = ticked.filter((code) => !unavailable.has(code));

  const toggleVoucher = (voucher: Voucher) => {
    if (action.isBusy()) return;
    if (selected.includes(voucher.code)) setTicked(selected.filter((code) => code !== voucher.code));
    else setTicked(withCode(selected, voucher, known) ?? selected);
  };

  const typeCode = (text: string) => {
    if (action.isBusy()) return;
    setCodeText(text.toUpperCase());
    setCodeError(null);
  };

  const addTypedCode = () => {
    const code = normalizeVoucherCode(codeText);
    if (action.isBusy()) return;
    if (!code) return setCodeError('Vui lòng nhập mã voucher.');
    setRunning('check');
    setCodeError(null);
    return action.run((context) => checkCode(code, context));
  };

  const checkCode = async (code: string, { signal, isCurrent }: ScreenActionContext) => {
    const own = await voucherService.mine({ force: true }).catch(() => []);
    if (!isCurrent()) return;
    const owned = own.find((voucher) => normalizeVoucherCode(voucher.code) === code);
    /** The code moves from the field into the list, with the reason why it is not ticked. */
    const list = (voucher: Voucher, reason: string | null) => {
      showFirst(voucher, own);
      setCodeText('');
      setCodeError(reason);
    };

    const reason = owned && unavailableReason(owned);
    if (reason) return list(owned, reason);

    let preview: VoucherPreview;
    try {
      preview = await voucherService.preview(owned?.code ?? code, fareVnd, paymentMethod, fareQuoteToken, signal);
    } catch (error) {
      if (!isCurrent()) return;
      const isRefused = answerStatus(error) === 400;
      if (isRefused && owned) {
        return list(owned, toApiFailure(error, 'Mã chưa áp dụng được cho chuyến hiện tại.').message);
      }
      const { message } = toApiFailure(error, 'Chưa kiểm tra được mã khuyến mãi. Vui lòng thử lại.');
      if (isRefused) setCodeError(message);
      else if (message) await showQueuedAlert('Chưa kiểm tra được mã khuyến mãi', message, { isCurrent });
      return;
    }
    if (!isCurrent()) return;

    const { discountType = 'FIXED', discountValue = 0 } = preview;
    const voucher = owned ?? { id: `manual-${code}`, code, discountType, discountValue, source: 'MANUAL' };
    const together = withCode(selected, { code: voucher.code, discountType }, known);
    setCheckedTypes((types) => ({ ...types, [voucher.code]: { discountType, discountValue } }));
    setTicked(together ?? selected);
    list(voucher, together ? null : MIXED_TEXTS[discountType]);
  };

  const applySelection = () => {
    if (action.isBusy()) return;
    setRunning('apply');
    return action.run(selected.length > 0 ? applyCodes : takeCodesOff);
  };

  const takeCodesOff = ({ leave }: ScreenActionContext) => {
    useBookingStore.getState().clearVoucher();
    leave(onDone);
  };

  const applyCodes = async ({ signal, isCurrent, leave }: ScreenActionContext) => {
    let preview: VoucherPreview;
    try {
      preview = await voucherService.previewMany(selected, fareVnd, paymentMethod, fareQuoteToken, signal);
    } catch (error) {
      if (!isCurrent()) return;
      const { message } = toApiFailure(error, 'Không áp dụng được mã đã chọn.');
      if (message) await showQueuedAlert('Chưa áp dụng được mã khuyến mãi', message, { isCurrent });
      return;
    }
    if (!isCurrent()) return;
    const priced = preview.items.length > 0 ? preview.items : selected.map((code) => unpriced(code, known));
    useBookingStore.getState().setVouchers(
      priced.map((item) => (hasFare ? item : { ...item, discountAmount: 0 })),
      {
        fareBasis: hasFare ? fareAmount : null,
        discountAmount: hasFare ? preview.discountAmount : 0,
        priceSummary: preview.priceSummary,
      },
    );
    leave(onDone);
  };

  return {
    selected,
    selectedType: chosenType(selected, known),
    isUnavailable: (voucher: Voucher) => unavailable.has(voucher.code),
    paymentMethod,
    codeText,
    typeCode,
    busy: action.busy,
    checking: action.busy && running === 'check',
    applying: action.busy && running === 'apply',
    toggleVoucher,
    addTypedCode,
    applySelection,
  };
}

export type VoucherSelection = ReturnType<typeof useVoucherSelection>;

/** Of a percentage or an amount that was typed while the other kind is chosen. */
const MIXED_TEXTS = {
  PERCENT: 'Đang chọn mã số tiền — bỏ chọn trước khi dùng mã phần trăm.',
  FIXED: 'Đang chọn mã phần trăm — không thể thêm mã số tiền.',
};

const unpriced = (code: string, known: KnownTypes) => {
  const { discountType = 'FIXED', discountValue = 0 } = known[code] ?? {};
  return { code, discountType, discountValue, discountAmount: 0 };
};
