/*
 * Refuses an offer. It leaves the driver's state at once, before the server answers, and a mark
 * keeps a sync from bringing it back for a minute. While the answer is due, `skippingOfferKey`
 * holds the next offer back, but for no longer than a second. If the call fails, the mark is
 * removed and the offers are read again.
 */
import { captureApiAuthSession } from '@/core/api/apiToken';
import { steadyNow } from '@/core/clock/steadyNow';
import type { DispatchOffer } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { type Change, type DispatchAccess, type DispatchState, skipKey, without, withoutRide } from './dispatchState';
import { SELF_SKIP_ALERT_SUPPRESS_MS } from './offerTiming';
import { restoreOpenRide } from './restoreOpenRide';
import { syncOffers } from './syncOffers';
import { promoteNextOffer } from './takeOffer';

const SKIPPED_FOR_MS = 60_000;
const NEXT_OFFER_WAITS_MS = 1_000;
const REMEMBERED_SKIPS = 256;

/** The driver refuses an offer. Fails when the server does not take the refusal. */
export async function skipOffer(store: DispatchAccess, rideId: string, offerId?: string | null): Promise<void> {
  const { get, set } = store;
  const isSameSession = captureApiAuthSession();
  // Has to be read before `dismissOffer` takes the offer out of the cache, so that the mark and
  // the server call name the same offer.
  const skippedId = offerId ?? get().offerCache[rideId]?.offerId;
  const key = skipKey(rideId, skippedId);
  // A second refusal overwrites the key. The timer and the `finally` of the first one then leave
  // the newer key alone.
  const isCurrent = () => get().skippingOfferKey === key;
  set({ ...markSelfSkipped(get(), rideId), ...dismissOffer(get(), rideId, skippedId), skippingOfferKey: key });
  const letNextOfferOpen = () => {
    if (!isCurrent()) return;
    set({ skippingOfferKey: null });
    set(promoteNextOffer(get()));
  };
  const slowAnswer = setTimeout(letNextOfferOpen, NEXT_OFFER_WAITS_MS);
  try {
    const skipped = await rideService.skip(rideId, skippedId);
    if (!skipped && isSameSession()) await restoreOpenRide(store); // the ride may already be the driver's
  } catch (failure) {
    set({ skippedOfferUntil: without(get().skippedOfferUntil, key) }); // the offer may still be open
    void syncOffers(store);
    throw failure;
  } finally {
    clearTimeout(slowAnswer);
    if (isCurrent()) set({ skippingOfferKey: null });
  }
}

/** Removes an offer and ignores it for a minute. Without an offer id, this holds for all offers of the ride. */
export function dismissOffer(state: DispatchState, rideId: string, offerId?: string | null): Change {
  const now = steadyNow();
  const key = skipKey(rideId, offerId);
  // If either side lacks an offer id, the ride id decides. If O1 is refused while the cache
  // already holds O2 for the same ride, O2 stays there, and so does `presentedOfferId`, which
  // names only the ride.
  const isMeant = (offer: DispatchOffer) => !offerId || !offer.offerId || offer.offerId === offerId;
  const isOther = (offer: DispatchOffer | null | undefined) => offer?.id === rideId && !isMeant(offer);
  const cached = state.offerCache[rideId];

  const lanes = (['incomingRequest', 'pendingRelayOffer'] as const).filter((lane) => !isOther(state[lane]));
  // Without its old entry, a repeated refusal goes to the end as the newest. `slice(1 - 256)`
  // keeps the last 255 marks, so the new one makes 256 at most.
  const marks = Object.entries(without(state.skippedOfferUntil, key)).filter(([, until]) => until > now);
  return {
    skippedOfferUntil: Object.fromEntries([...marks.slice(1 - REMEMBERED_SKIPS), [key, now + SKIPPED_FOR_MS]]),
    ...(!isOther(cached) && { offerCache: without(state.offerCache, rideId) }),
    ...withoutRide(state, rideId, isOther(cached) ? lanes : [...lanes, 'presentedOfferId']),
  };
}

/** For the next seconds, no notice says that the offer of this ride has ended. */
export function markSelfSkipped({ selfSkippedRideUntil }: DispatchState, rideId: string): Change {
  if (!rideId) return {};
  const now = steadyNow();
  // Lapsed marks go whenever a new one is set, so the record does not keep growing.
  const live = Object.entries(selfSkippedRideUntil).filter(([, until]) => until >= now);
  return { selfSkippedRideUntil: { ...Object.fromEntries(live), [rideId]: now + SELF_SKIP_ALERT_SUPPRESS_MS } };
}

/**
 * A ride without a mark compares `undefined` with a number, which gives false.
 */
export const isSelfSkipped = ({ selfSkippedRideUntil }: DispatchState, rideId: string): boolean =>
  selfSkippedRideUntil[rideId] >= steadyNow();
