import type { DispatchAccess } from './dispatchState';

/** Hears of offers and rides until `unsubscribe`, across reconnections and new sockets. */
export const subscribe =
  ({ set }: DispatchAccess) =>
  (): void =>
    set({ subscribed: true });

export const unsubscribe =
  ({ set }: DispatchAccess) =>
  (): void =>
    set({ subscribed: false, skippedOfferUntil: {}, homeScheduledRides: [], skippingOfferKey: null });
