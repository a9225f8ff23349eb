import { useCallback, useEffect, useMemo, useState } from 'react';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { BookingToast } from '../booking/useBookingToast';
import { autoApplyVouchers, revalidateVouchers } from './voucherChecks';
import { forgetVoucherPreviews } from './voucherService';

export interface AppliedVouchers {
  /**
   * The codes of the draft are valid for the current price, or there are none. Also false while the app looks for codes
   * to apply, but not longer than `LONGEST_WAIT_MS`. The rider can book only if this is true.
   */
  settled: boolean;
  /** Why the check failed. The codes stay. */
  error: string | null;
  /** The check takes long. The rider can remove the codes instead of waiting. */
  isSlow: boolean;
  /** Checks the codes again, also those that have been confirmed for this price. */
  checkAgain(): void;
}

/** A quick booking waits this long for its discount. After that, the rider can book without it. */
const LONGEST_WAIT_MS = 2_500;

/** The codes on the booking, checked again with each new price. */
export function useAppliedVouchers({ selected }: BookingEstimates, toast: BookingToast): AppliedVouchers {
  const codes = useBookingStore((draft) => draft.vouchers);
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const checkedOn = useBookingStore((draft) => draft.voucherEstimate);
  const hasCodes = codes.length > 0;
  const isChecked = !hasCodes || (selected !== null && checkedOn === selected);
  const settled = !useAutomaticVouchers(selected, hasCodes) && isChecked;

  const question = useMemo(() => ({ codes, paymentMethod, selected }), [codes, paymentMethod, selected]);
  const [failure, setFailure] = useState<{ question: unknown; text: string } | null>(null);
  const error = !isChecked && failure?.question === question ? failure.text : null;
  const isOpen = !isChecked && !error && question.paymentMethod !== 'REFERRAL_WALLET';
  const [slowQuestion, setSlowQuestion] = useState<unknown>(null);
  const isSlow = isOpen && slowQuestion === question;

  useEffect(() => {
    if (!isOpen || !question.selected) return;
    const run = new AbortController();
    const timer = setTimeout(() => setSlowQuestion(question), LONGEST_WAIT_MS);
    void revalidateVouchers(question.selected, toast, run.signal).then(
      (text) => text && setFailure({ question, text }),
    );
    return () => {
      run.abort();
      clearTimeout(timer);
    };
  }, [isOpen, question, toast]);

  const checkAgain = useCallback(() => {
    forgetVoucherPreviews();
    useBookingStore.setState({ voucherEstimate: null });
    setFailure(null);
  }, []);
  useEffect(() => forgetVoucherPreviews, []); // when the form closes: a booking may have used up codes
  return useMemo(() => ({ settled, error, isSlow, checkAgain }), [settled, error, isSlow, checkAgain]);
}

/** Finds codes and applies them automatically. Answers whether the first search for them is still running. */
function useAutomaticVouchers(selected: BookingEstimates['selected'], hasCodes: boolean): boolean {
  const [hasLooked, setHasLooked] = useState(false);
  const paysFromWallet = useBookingStore((draft) => draft.paymentMethod === 'REFERRAL_WALLET');
  const isWanted = useBookingStore((draft) => !draft.voucherOptOut);
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const preferred = useBookingStore((draft) => draft.preferredVoucherCodes);
  const pending = useBookingStore((draft) => draft.pendingVoucherCode);

  useEffect(() => {
    if (paysFromWallet && hasCodes) useBookingStore.getState().releaseVoucher();
  }, [paysFromWallet, hasCodes]);

  // A booking that was sent keeps its price: a code found now would show a discount that the ride does not have.
  const isBooking = useRideStore((state) => state.booking);
  const mayLook = !isBooking && !paysFromWallet && !hasCodes && isWanted;
  const looksFor = mayLook && selected?.fareAmount ? selected : null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: tries again with another way to pay or other codes
  useEffect(() => {
    if (!looksFor) return;
    const run = new AbortController();
    const finish = () => run.signal.aborted || setHasLooked(true);
    const timer = setTimeout(finish, LONGEST_WAIT_MS);
    void autoApplyVouchers(looksFor, run.signal).finally(finish);
    return () => {
      run.abort();
      clearTimeout(timer);
    };
  }, [looksFor, paymentMethod, preferred, pending]);
  return looksFor !== null && !hasLooked;
}
