import { answerStatus } from '@/core/api/apiErrors';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { rideService } from '@/rides/service/rideService';
import { tellOfCancellation } from './cancellationNotice';
import type { DispatchAccess } from './dispatchState';
import { promoteHeldRelayAfterComplete, releaseCancelledRide } from './rideLanes';

/** Reads the active ride again and settles what became of it. Never fails. */
export const reconcileActiveRide = (store: DispatchAccess) => async (): Promise<void> => {
  const { get, set } = store;
  const known = get().activeRide;
  if (!known) return;
  let fresh: Ride | null = null;
  try {
    fresh = await rideService.getRide(known.id);
  } catch (failure) {
    if (answerStatus(failure) !== 404) return;
  }
  const { activeRide } = get();
  if (fresh ? activeRide !== known : activeRide?.id !== known.id) return; // somebody was faster

  if (fresh?.status === 'CANCELLED') {
    tellOfCancellation(get(), fresh);
    releaseCancelledRide(store)(known.id);
  } else if (isDriverActiveStatus(fresh?.status)) {
    set({ activeRide: fresh });
  } else {
    promoteHeldRelayAfterComplete(store)(known.id);
    if (get().activeRide?.id === known.id) set({ activeRide: null, presentedOfferId: null, pendingRelayOffer: null });
  }
};
