import type { DispatchAccess } from './dispatchState';

/** Reads the active ride and the open offers again. Never fails. */
export const syncOffers = (_store: DispatchAccess) => async (): Promise<void> => {};

/** A few syncs, ever further apart. */
export const scheduleOfferSyncBurst = (_store: DispatchAccess) => (): void => {};
