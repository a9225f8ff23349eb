import { useCallback, useEffect, useMemo, useState } from 'react';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { BookingToast } from '../booking/useBookingToast';
import { autoApplyVouchers, revalidateVouchers } from './voucherChecks';
import { forgetVoucherPreviews } from './voucherService';

export interface AppliedVouchers {
  /** The codes of the draft hold for the price at hand, or there are none. Nothing is booked before. */
  settled: boolean;
  /** Why a check gave no answer; the codes stay. */
  error: string | null;
  retry(): void;
}

/** The codes on the booking, checked again with each new price. */
export function useAppliedVouchers({ selected }: BookingEstimates, toast: BookingToast): AppliedVouchers {
  const codes = useBookingStore((draft) => draft.vouchers);
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const checkedOn = useBookingStore((draft) => draft.voucherEstimate);
  const hasCodes = codes.length > 0;
  const settled = !hasCodes || (selected !== null && checkedOn === selected);
  useAutomaticVouchers(selected, hasCodes);

  const question = useMemo(() => ({ codes, paymentMethod, selected }), [codes, paymentMethod, selected]);
  const [failure, setFailure] = useState<{ question: unknown; text: string } | null>(null);
  const error = !settled && failure?.question === question ? failure.text : null;
  const isOpen = !settled && !error && question.paymentMethod !== 'REFERRAL_WALLET';

  useEffect(() => {
    if (!isOpen || !question.selected) return;
    const run = new AbortController();
    void revalidateVouchers(question.selected, toast, run.signal).then(
      (text) => text && setFailure({ question, text }),
    );
    return () => run.abort();
  }, [isOpen, question, toast]);

  const retry = useCallback(() => setFailure(null), []);
  useEffect(() => forgetVoucherPreviews, []);
  return useMemo(() => ({ settled, error, retry }), [settled, error, retry]);
}

/** Codes that the rider need not ask for. */
function useAutomaticVouchers(selected: BookingEstimates['selected'], hasCodes: boolean): void {
  const paysFromWallet = useBookingStore((draft) => draft.paymentMethod === 'REFERRAL_WALLET');
  const isWanted = useBookingStore((draft) => !draft.voucherOptOut);
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const preferred = useBookingStore((draft) => draft.preferredVoucherCodes);
  const pending = useBookingStore((draft) => draft.pendingVoucherCode);

  useEffect(() => {
    if (paysFromWallet && hasCodes) useBookingStore.getState().releaseVoucher();
  }, [paysFromWallet, hasCodes]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another way to pay or another choice of codes is another try
  useEffect(() => {
    if (paysFromWallet || hasCodes || !isWanted || !selected?.fareAmount) return;
    const run = new AbortController();
    void autoApplyVouchers(selected, run.signal);
    return () => run.abort();
  }, [selected, paysFromWallet, hasCodes, isWanted, paymentMethod, preferred, pending]);
}
