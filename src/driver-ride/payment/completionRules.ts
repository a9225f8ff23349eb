import type { ApiFailure } from '@/core/api/apiFailure';
import type { PriceSummary } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { isBikeVehicleKey } from '@/rides/vehicles/vehicleKeys';

/** First fees are entered, or for a motorbike the total is checked. Then the total is final, and the rider pays. */
export type CompletionStep = 'fees' | 'review' | 'payment';

export const isPaidByTransfer = ({ paymentMethod }: Ride): boolean => paymentMethod === 'BANK_TRANSFER';

/** Whether the driver may correct the fees after the rider has seen the total. */
export const feesStayEditable = (ride: Ride): boolean => !isBikeVehicleKey(ride.vehicleType) && !isPaidByTransfer(ride);

interface Progress {
  isTotalFinal: boolean;
  /** The driver has gone back to the fees. */
  isEditingAgain: boolean;
}

export function firstCompletionStep(ride: Ride, { isTotalFinal, isEditingAgain }: Progress): CompletionStep {
  if (isEditingAgain && feesStayEditable(ride)) return 'fees';
  if (isTotalFinal) return 'payment';
  return isBikeVehicleKey(ride.vehicleType) ? 'review' : 'fees';
}

/** A request of the payment that has failed. */
export interface PaymentFailure extends ApiFailure {
  /** It is not known whether the server has done it. */
  isUnconfirmed: boolean;
}

export interface Completion {
  ride: Ride;
  step: CompletionStep;
  /** What the server asks for; null while it is not known. */
  summary: PriceSummary | null;
  isBusy: boolean;
  failure: ApiFailure | PaymentFailure | null;
  /** The driver has confirmed that the transfer has come. */
  isReceived: boolean;
}

export const mayContinue = (completion: Completion): boolean => completion.step !== 'payment' && isReady(completion);

export const mayComplete = (completion: Completion): boolean =>
  completion.step === 'payment' && isReady(completion) && (!awaitsTransfer(completion) || completion.isReceived);

const isReady = ({ ride, summary, isBusy, failure }: Completion) =>
  !isBusy && !failure && summary !== null && ride.paymentMethod !== 'WALLET';

/** Whether there is a transfer that the driver has to check. */
export const awaitsTransfer = ({ ride, summary }: Pick<Completion, 'ride' | 'summary'>): boolean =>
  isPaidByTransfer(ride) && summary?.customerPaysTotalVnd !== 0;

export const TOTAL_MISSING = 'Chưa tải được tổng thanh toán. Thử lại.';

/** Why the driver cannot go on, if they need to be told. */
export function completionMessage({ ride, summary, isBusy, failure }: Completion): string | null {
  if (isBusy) return null;
  if (failure) return failure.message;
  if (ride.paymentMethod === 'WALLET') {
    return 'Chuyến MoMo chưa có xác nhận thanh toán. Vui lòng liên hệ hỗ trợ để xử lý.';
  }
  return summary ? null : TOTAL_MISSING;
}
