import { useCallback, useMemo } from 'react';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { useRideStore } from '@/rides/store/rideStore';

export interface BookingAction {
  /** For what is drawn: while something runs, every control of the form is disabled. */
  busy: boolean;
  /** The same, asked at the moment of a press. */
  isBlocked(): boolean;
  run(task: (context: ScreenActionContext) => unknown): Promise<void>;
}

/** The one thing that the booking screen does at a time. A booking counts from its first moment to its last. */
export function useBookingAction(): BookingAction {
  const { busy, isBusy, run } = useScreenAction('rider-booking', { networkAware: true });
  const isBooking = useRideStore((state) => state.booking);
  const isBlocked = useCallback(() => isBusy() || useRideStore.getState().booking, [isBusy]);
  return useMemo(() => ({ busy: busy || isBooking, isBlocked, run }), [busy, isBooking, isBlocked, run]);
}
