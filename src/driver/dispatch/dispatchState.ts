import type { StoreAccess } from '@/core/storeAccess';
import type { DispatchOffer, Ride } from '@/rides/record/ride';

/** What an online driver is offered, and the rides that are theirs. All keys are ride ids, unless said otherwise. */
export interface DispatchState {
  /** Open offers, and the reservations that this driver has accepted. */
  offerCache: Readonly<Record<string, DispatchOffer>>;
  /** The offer that `DriverIncomingOfferHost` opens next. */
  incomingRequest: DispatchOffer | null;
  /** The ride that the ride page shows, as an offer or under way. */
  presentedOfferId: string | null;
  /** The offer that came during a ride, for the ride after it. */
  pendingRelayOffer: DispatchOffer | null;
  activeRide: Ride | null;
  /** Whether the driver's rides were last read successfully. If not, they may have a ride although `activeRide` is null. */
  isActiveRideRead: boolean;
  /** The server has given this ride to the driver, and no screen has shown it yet: the home opens it. */
  foundRideId: string | null;
  /** The driver's next ride, which waits for the end of the active one. */
  heldRelayRide: Ride | null;
  homeScheduledRides: readonly Ride[];
  /** Whether the store listens for offers. */
  subscribed: boolean;
  /** Until when a refused offer is ignored. By offer id, or by ride id if the offer has none. */
  skippedOfferUntil: Readonly<Record<string, number>>;
  /** Until when no notice says that the offer of this ride has ended. By ride id. */
  selfSkippedRideUntil: Readonly<Record<string, number>>;
  /** The offer whose refusal is being sent. The next offer waits for that. */
  skippingOfferKey: string | null;
  /** The ride whose acceptance is being sent. The next offer waits for that. */
  acceptingRideId: string | null;
}

/** What an event, an answer or a press changes in the store. */
export type Change = Partial<DispatchState>;

/** For operations that wait for an answer and change the store afterwards. */
export type DispatchAccess = StoreAccess<DispatchState>;

export const NOTHING_DISPATCHED: DispatchState = {
  offerCache: {},
  incomingRequest: null,
  presentedOfferId: null,
  pendingRelayOffer: null,
  activeRide: null,
  isActiveRideRead: false,
  foundRideId: null,
  heldRelayRide: null,
  homeScheduledRides: [],
  subscribed: false,
  skippedOfferUntil: {},
  selfSkippedRideUntil: {},
  skippingOfferKey: null,
  acceptingRideId: null,
};

/** Skips are remembered by offer id, because the same ride may be offered again under another one. */
export const skipKey = (rideId: string, offerId?: string | null): string => offerId || rideId;

/** The map without this entry. If it has no such entry, the same map is returned. */
export function without<Value>(map: Readonly<Record<string, Value>>, key: string): Readonly<Record<string, Value>> {
  if (!(key in map)) return map;
  const { [key]: _, ...rest } = map;
  return rest;
}

type Lane = 'activeRide' | 'heldRelayRide' | 'incomingRequest' | 'pendingRelayOffer' | 'presentedOfferId';

/** Sets those of the lanes to null that hold this ride. */
export function withoutRide(state: DispatchState, rideId: string, lanes: readonly Lane[]): Change {
  const idIn = (lane: Lane) => (lane === 'presentedOfferId' ? state.presentedOfferId : state[lane]?.id);
  return Object.fromEntries(lanes.filter((lane) => idIn(lane) === rideId).map((lane) => [lane, null]));
}
