import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import type { DispatchState } from './dispatchState';
import { isOpenOffer } from './offerTiming';

type ActiveRide = Pick<Ride, 'status'> | null;

/** During a ride, nearby offers open nothing. `shouldPollDriverOffers` tells whether another ride may follow this one. */
export const blocksNearbyWhileActive = (activeRide: ActiveRide): boolean => isDriverActiveStatus(activeRide?.status);

type IngestState = Pick<
  DispatchState,
  'activeRide' | 'heldRelayRide' | 'offerCache' | 'presentedOfferId' | 'pendingRelayOffer' | 'incomingRequest'
>;

export interface IngestDecision {
  action: 'ignore' | 'cache_only' | 'set_pending_relay' | 'update_cache_presented' | 'update_incoming' | 'set_incoming';
}

/** What is done with an offer that arrives. */
export function decideOfferIngest(state: IngestState, offer: DispatchOffer): IngestDecision {
  return { action: ingestAction(state, offer) };
}

function ingestAction(state: IngestState, offer: DispatchOffer): IngestDecision['action'] {
  const { activeRide, heldRelayRide, offerCache, presentedOfferId } = state;
  if (!offer.id || !isOpenOffer(offer)) return 'ignore';
  if ([activeRide, heldRelayRide, offerCache[offer.id]].some((ride) => ride?.id === offer.id && isHeld(ride))) {
    return 'ignore';
  }

  const isOnRide = blocksNearbyWhileActive(activeRide);
  if (offer.source === 'RELAY' && isOnRide) {
    return state.pendingRelayOffer ? 'cache_only' : 'set_pending_relay';
  }
  if (presentedOfferId === offer.id) return 'update_cache_presented';
  if (isOnRide) return 'cache_only';
  if (state.incomingRequest?.id === offer.id) return 'update_incoming';
  return state.incomingRequest ? 'cache_only' : 'set_incoming';
}

/** Whether a driver has accepted the ride: then it is no longer an offer. */
const isHeld = ({ driverId, status }: Ride) =>
  Boolean(driverId) && (status === 'RESERVED' || isDriverActiveStatus(status));

interface RemovalState {
  activeRide: Ride | null;
  heldRelayRide: Ride | null;
  /** The offer of this ride that the store knows. */
  currentOffer: DispatchOffer | null;
}

/** Whether to ignore the end of an offer, because the driver has the ride or a newer offer of it. */
export function shouldIgnoreOfferRemoval(
  { activeRide, heldRelayRide, currentOffer }: RemovalState,
  { rideId, offerId }: { rideId: string; offerId?: string | null },
): boolean {
  const held = [activeRide, heldRelayRide, currentOffer].find((ride) => ride?.id === rideId && ride.driverId);
  if (isDriverActiveStatus(held?.status) || (held?.status === 'RESERVED' && held.scheduledAt)) return true;
  const known = currentOffer?.id === rideId ? currentOffer.offerId : null;
  return Boolean(offerId && known && known !== offerId);
}
