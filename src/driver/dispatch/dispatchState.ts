import type { DispatchOffer, Ride } from '@/rides/record/ride';

/** What an online driver is offered, and the rides that are theirs. All keys are ride ids, unless said otherwise. */
export interface DispatchState {
  /** The offers at hand, and the reservations that this driver holds. */
  offerCache: Readonly<Record<string, DispatchOffer>>;
  /** Waits for the host of incoming offers to open it. */
  incomingRequest: DispatchOffer | null;
  /** The ride whose offer, or which itself, is on the ride screen. */
  presentedOfferId: string | null;
  /** Came during a ride, and waits to be shown on top of it. */
  pendingRelayOffer: DispatchOffer | null;
  activeRide: Ride | null;
  /** Whether the last reading of the driver's rides succeeded. Else they may be on one without `activeRide`. */
  isActiveRideRead: boolean;
  /** The server has given this ride to the driver, and no screen has shown it yet: the home opens it. */
  foundRideId: string | null;
  /** The driver's next ride, which waits for the end of the active one. */
  heldRelayRide: Ride | null;
  homeScheduledRides: readonly Ride[];
  /** Whether the store hears of offers. */
  subscribed: boolean;
  /** Until when an offer is not taken in again. By offer id, or the ride's where the offer has none. */
  skippedOfferUntil: Readonly<Record<string, number>>;
  /** Until when the end of an offer is the driver's own doing. */
  selfSkippedRideUntil: Readonly<Record<string, number>>;
  /** The offer that is being skipped: the next one waits. */
  skippingOfferKey: string | null;
  /** The ride that is being accepted: the next offer waits. */
  acceptingRideId: string | null;
}

/** What an event, an answer or a press changes in the store. */
export type Change = Partial<DispatchState>;

/** For operations that wait for an answer, and change the store then. */
export interface DispatchAccess {
  get(): DispatchState;
  set(change: Change): void;
}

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

/** What a skip is remembered by: the same ride may be offered again under another offer id. */
export const skipKey = (rideId: string, offerId?: string | null): string => offerId || rideId;

/** The map without one of its entries; the same map when it has none. */
export function without<Value>(map: Readonly<Record<string, Value>>, key: string): Readonly<Record<string, Value>> {
  if (!(key in map)) return map;
  const { [key]: _, ...rest } = map;
  return rest;
}

type Lane = 'activeRide' | 'heldRelayRide' | 'incomingRequest' | 'pendingRelayOffer' | 'presentedOfferId';

/** Empties those of the lanes that hold this ride. */
export function leaving(state: DispatchState, rideId: string, lanes: readonly Lane[]): Change {
  const idIn = (lane: Lane) => (lane === 'presentedOfferId' ? state.presentedOfferId : state[lane]?.id);
  return Object.fromEntries(lanes.filter((lane) => idIn(lane) === rideId).map((lane) => [lane, null]));
}
