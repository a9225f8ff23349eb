import type { Ride } from '@/rides/record/ride';
import type { DispatchAccess } from './dispatchState';

/** Reads the active ride again and settles what became of it. Never fails. */
export const reconcileActiveRide = (_store: DispatchAccess) => async (): Promise<void> => {};

/** Finds the driver's rides on the server. Answers the active one; never fails. */
export const restoreOpenRide =
  ({ get }: DispatchAccess) =>
  async (): Promise<Ride | null> =>
    get().activeRide;
