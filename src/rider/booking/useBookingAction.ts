import { useCallback, useMemo } from 'react';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { useRideStore } from '@/rides/store/rideStore';

export interface BookingAction {
  /** For drawing: while an action runs, every control of the form is disabled. */
  busy: boolean;
  /** The same as `busy`, but up to date at the moment of a press. */
  isBlocked(): boolean;
  run(task: (context: ScreenActionContext) => unknown): Promise<void>;
}

/**
 * Lets the booking screen do only one thing at a time. A booking counts until the store has its result, even after the
 * action has ended.
 */
export function useBookingAction(): BookingAction {
  const { busy, isBusy, run } = useScreenAction('rider-booking', { networkAware: true });
  const isBooking = useRideStore((state) => state.booking);
  const isBlocked = useCallback(() => isBusy() || useRideStore.getState().booking, [isBusy]);
  return useMemo(() => ({ busy: busy || isBooking, isBlocked, run }), [busy, isBooking, isBlocked, run]);
}
