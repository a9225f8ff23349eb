import { answerStatus } from '@/core/api/apiErrors';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { endRide } from './activeRide';
import type { DispatchAccess } from './dispatchState';
import { takeRide } from './takeRide';

/** Reads the active ride again and updates the store. Never fails. */
export async function reconcileActiveRide(store: DispatchAccess): Promise<void> {
  const known = store.get().activeRide;
  if (!known) return;
  let fresh: Ride | null = null;
  try {
    fresh = await rideService.getRide(known.id);
  } catch (failure) {
    if (answerStatus(failure) !== 404) return;
  }
  const state = store.get();
  if (!fresh && state.activeRide?.id === known.id) store.set(endRide(state, known.id));
  // An event has replaced the record since we asked: it is newer than this answer.
  if (fresh && state.activeRide === known) takeRide(store, fresh);
}
