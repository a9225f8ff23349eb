/*
 * Combines the fee entries, the server's preview of the total and the payment requests into one
 * state for the end of a ride, with the actions that move it on. In the fees step the total comes
 * from the preview, and going on publishes it; in the payment step it comes from the ride, and
 * going on completes the ride. Returned records reach the opened ride through `takeRecord`, often
 * by way of `take`, which first tidies the locally kept fees and the payment marker. A request
 * with an unknown outcome is followed by a lookup, not by a second send.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { extractApiErrorCode, Unconfirmed } from '@/core/api/apiErrors';
import { toApiFailure } from '@/core/api/apiFailure';
import { useAppActive } from '@/core/screen/useAppActive';
import { isPriceSummary } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { holdsFees } from '@/rides/service/passThroughFees';
import { rideService } from '@/rides/service/rideService';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { takeRecord } from '../screen/takeRecord';
import {
  type Completion,
  completionMessage,
  feesStayEditable,
  firstCompletionStep,
  isPaidByTransfer,
  mayComplete,
  mayContinue,
  TOTAL_MISSING,
} from './completionRules';
import { canResumeDriverPayment, clearDriverPayment, rememberDriverPayment } from './driverPaymentResume';
import { forgetEnteredFees, readEnteredFees } from './enteredFees';
import { useFeeEntries } from './useFeeEntries';
import { usePassThroughFeePreview } from './usePassThroughFeePreview';
import { usePaymentRequests } from './usePaymentRequests';

/** Leads a ride from its drop-off to its end: fees, the final total, the payment. */
export function useRideCompletion(opened: OpenedRide, ride: Ride) {
  const isOpen = usePaymentOpening(opened);
  const isAppActive = useAppActive();
  const [isEditingAgain, setEditingAgain] = useState(false);
  // Holds the confirmed amount instead of a yes or no. If the driver confirms 120000 and the total
  // becomes 150000, the two no longer match and `isReceived` turns false without a reset.
  const [receivedVnd, setReceivedVnd] = useState<number | null>(null);
  const [round, setRound] = useState(0);
  const { isWorking, failure: requestFailure, clearFailure, request } = usePaymentRequests(opened);

  useInterruptedCorrection(ride, () => setEditingAgain(true));

  const isTotalFinal = Boolean(ride.paymentSummaryReadyAt) || canResumeDriverPayment(ride.id);
  const step = firstCompletionStep(ride, { isTotalFinal, isEditingAgain });
  const fees = useFeeEntries(ride, step === 'fees');
  // Waits for the fee entries: before their first load `fees.lines` is empty, and the server would
  // calculate a total without them.
  const asksForTotal = isOpen && step === 'fees' && !fees.loading && !fees.failed;
  const { preview, ...previewing } = usePassThroughFeePreview(ride, fees.lines, asksForTotal, round);

  // The ride's own summary is ignored in the fees step, because it does not follow the amounts
  // being typed.
  const known = step === 'fees' ? preview?.priceSummary : ride.priceSummary;
  const summary = isPriceSummary(known) ? known : null;
  const isBusy = isWorking || fees.loading;
  const completion: Completion = {
    ride,
    step,
    summary,
    isBusy: isBusy || previewing.loading,
    failure: requestFailure ?? (fees.failed ? TOLD : previewing.error),
    isReceived: summary !== null && receivedVnd === summary.customerPaysTotalVnd,
  };

  /** Shows the ride as the server has it now, even if its page has been left. */
  const take = (record: Ride) => {
    // Entries left behind after the total is final could be mistaken by `useInterruptedCorrection`
    // for an unfinished correction at the next mount, which would reopen the fees.
    if (record.status === 'COMPLETED' || record.paymentSummaryReadyAt) forgetEnteredFees();
    if (record.status === 'COMPLETED') clearDriverPayment(record.id);
    else if (record.paymentSummaryReadyAt) {
      rememberDriverPayment(record.id);
      setEditingAgain(false);
    }
    takeRecord(opened, record);
  };

  const publishTotal = async () => {
    if (!summary || !mayContinue(completion)) return;
    const saved = (ride.passThroughFees ?? []).filter(({ amountVnd }) => amountVnd > 0);
    // In the fees step these lines and `summary` come from the same preview, so the fees sent are
    // the ones behind `expectedTotalVnd`.
    const lines = preview?.lines ?? saved.map(({ id, amountVnd }) => ({ id, amountVnd }));
    // A ride paid by transfer also publishes the transfer total if its flow version is at least 1
    // (a missing version counts as 0), and allows no fee edit afterwards. Other rides publish only
    // the summary and stay editable.
    const publication = {
      publishBankTransferTotal: isPaidByTransfer(ride) && (ride.bankTransferFlowVersion ?? 0) >= 1,
      publishPaymentSummary: true,
      allowPublishedFeeEdit: !isPaidByTransfer(ride),
      expectedTotalVnd: summary.customerPaysTotalVnd,
    };
    // Null covers a failure, a request not sent because other work is running, and an answer that
    // came after the session changed; nothing is taken over then. A locked transfer total is
    // marked unconfirmed, so that `retry` reads the ride again.
    const published = await request(
      async () => withTotal(await rideService.updatePassThroughFees(ride.id, lines, publication)),
      (error) => ({
        ...toApiFailure(error, 'Không thể khóa tổng tiền chuyến.'),
        isUnconfirmed: error instanceof Unconfirmed || extractApiErrorCode(error) === 'BANK_TRANSFER_TOTAL_LOCKED',
      }),
    );
    if (published) take(published);
  };

  const complete = async () => {
    if (!summary || !mayComplete(completion)) return;
    const confirmation = {
      cashCollected: summary.requiresCashConfirmation,
      bankTransferReceived: isPaidByTransfer(ride) && completion.isReceived,
      expectedTotalVnd: summary.customerPaysTotalVnd,
    };
    const completed = await request(
      () => rideService.complete(ride.id, confirmation),
      async (error) => {
        if (extractApiErrorCode(error) === 'RIDE_PAYMENT_TOTAL_CHANGED') {
          // `request` returns null after a failure, so the changed ride has to be taken over here.
          // If this fetch fails as well, the original failure is still reported.
          const changed = await rideService.getRide(ride.id).catch(() => null);
          if (changed) take(changed);
        }
        return {
          ...toApiFailure(error, 'Không thể lưu phụ phí và hoàn thành chuyến.'),
          isUnconfirmed: error instanceof Unconfirmed,
        };
      },
    );
    if (completed) take(completed);
  };

  const askAgain = () => {
    setRound(round + 1);
    fees.refresh();
  };
  const lookUp = async () => {
    // Carried over if the lookup fails too, because `request` replaces the earlier failure.
    // Without it, the next retry in the fees step would only renew the preview and leave the first
    // outcome unknown.
    const wasUnconfirmed = requestFailure?.isUnconfirmed ?? false;
    const present = await request(
      async () => withTotal(await rideService.getRide(ride.id)),
      (error) => ({ ...toApiFailure(error, TOTAL_MISSING), isUnconfirmed: wasUnconfirmed }),
    );
    if (!present) return;
    const { status, paymentSummaryReadyAt } = present;
    // Tells a final total that includes the entered fees from an older one. With 10000 saved and
    // 20000 entered, the ride must not go through `take`, which would forget the entries and end
    // the editing; it goes to `takeRecord` directly and the fees stay open.
    const lacksFees = step === 'fees' && feesStayEditable(present) && !holdsFees(present, fees.lines);
    if (status === 'COMPLETED' || (paymentSummaryReadyAt && !lacksFees)) return take(present);
    if (paymentSummaryReadyAt) setEditingAgain(true); // that is the total before the correction
    takeRecord(opened, present);
    askAgain();
  };
  // Never resends a publication or a completion. It reads the ride, or renews the preview and the
  // fee options, and the driver then goes on again.
  const retry = () => {
    if (isBusy) return;
    if (requestFailure?.isUnconfirmed || (step === 'payment' && !summary)) return void lookUp();
    clearFailure();
    askAgain();
  };

  return {
    ...completion,
    isOpen,
    /** While this is true, the driver can only wait. */
    isBusy,
    isWorking,
    isReckoning: previewing.loading,
    isUnconfirmed: requestFailure?.isUnconfirmed ?? false,
    fees,
    mayGoOn: mayContinue(completion) || mayComplete(completion),
    // Both actions check their own rule first, so a call while `mayGoOn` is false sends nothing.
    goOn: () => void (step === 'payment' ? complete() : publishTotal()),
    /** Null while the app is in the background, because an alert that comes then is lost. */
    message: isOpen && isAppActive ? completionMessage(completion) : null,
    mayRetry: !isWorking && (completion.failure !== null || completionMessage(completion) !== null),
    retry,
    toggleReceived: () => setReceivedVnd(completion.isReceived || !summary ? null : summary.customerPaysTotalVnd),
    /** Undefined if the fees cannot be corrected any more. */
    editFees:
      step === 'payment' && feesStayEditable(ride) && !requestFailure?.isUnconfirmed
        ? () => {
            clearFailure();
            setEditingAgain(true);
          }
        : undefined,
  };
}

export type RideCompletion = ReturnType<typeof useRideCompletion>;

/**
 * Stands for a failure that an alert has already explained: there is no text to repeat, but it is
 * not null, so `mayRetry` can still become true.
 */
const TOLD = { message: null };

/** Fails if the ride has no total: the driver would not know what to collect. */
function withTotal(ride: Ride): Ride {
  // A completed ride passes even without a summary. For others the error is thrown inside
  // `request`, which turns it into a failure for the driver.
  if (ride.status !== 'COMPLETED' && !isPriceSummary(ride.priceSummary)) throw new Error(TOTAL_MISSING);
  return ride;
}

/** Opens the payment once the driver sees the ride at its drop-off. */
function usePaymentOpening(opened: OpenedRide): boolean {
  const isFocused = useIsFocused();
  const isSeen = useAppActive() && isFocused;
  useEffect(() => {
    // Sets the payment only while it has no value, so coming back to the page does not overwrite a
    // later one. The background delays this first opening but does not undo it; the result below
    // depends on focus alone.
    if (isSeen && !opened.get().payment) opened.set({ payment: 'open' });
  }, [isSeen, opened]);
  return useOpenedRideState(opened, ({ payment }) => payment === 'open') && isFocused;
}

/**
 * Finds out whether the driver left while correcting the fees. The total without the correction must not count as final.
 */
function useInterruptedCorrection(ride: Ride, onFound: () => void) {
  const look = useEffectEvent(async (isHere: () => boolean) => {
    if (!ride.paymentSummaryReadyAt) return;
    const kept = await readEnteredFees(ride);
    if (isHere() && Object.keys(kept).length > 0) onFound();
  });
  // Runs only at mount, because entries found then stem from an earlier visit, while those typed
  // later belong to the editing in progress. `left` drops an answer that arrives after the page is
  // gone.
  useEffect(() => {
    let left = false;
    void look(() => !left);
    return () => {
      left = true;
    };
  }, []);
}
