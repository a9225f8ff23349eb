import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import type { LatLng } from '@/core/geo/geoMath';
import type { StoreAccess } from '@/core/storeAccess';
import type { Ride } from '../record/ride';
import type { VehicleType } from '../vehicles/vehicleKeys';
import { createRideCreateAttemptTracker } from './rideCreateAttempt';
import type { RideEstimate } from './rideEstimate';

/** Prices of the trip being booked, one per vehicle. */
interface EstimateState {
  estimatesByVehicle: Record<VehicleType, RideEstimate>;
  estimating: boolean;
  estimateFailed: boolean;
  /** Requested vehicles that the server no longer offers. */
  estimateUnavailableVehicles: VehicleType[];
  /** The key of the last complete answer. Its prices are valid until `estimateExpiresAt`, in ms of `steadyNow`. */
  successfulEstimateRequestKey: string | null;
  estimateRequestKey: string | null;
  estimateExpiresAt: number;
}

export interface RideState extends EstimateState {
  activeRide: Ride | null;
  /** When the server was asked for `activeRide`: a value of `thisMoment`. */
  rideAsOf: number;
  /** A cancelled ride to which the booking screen has not reacted yet. */
  cancelledRideId: string | null;
  /** The ride that the last booking has become. */
  bookedRideId: string | null;
  driverLocation: DriverMapLocation | null;
  booking: boolean;
  /** A booking was sent and has no answer. `askAboutBooking` finds out what has become of it. */
  bookingUnsettled: boolean;
  cancelling: boolean;
  bookingErrorCode: string | null;
  /** The text of the last failed price request or booking. */
  error: string | null;
  /** Whether the store follows the socket. */
  subscribed: boolean;
  ratingPromptSkippedIds: Record<string, true>;
}

export interface DriverMapLocation extends LatLng {
  heading: number | null;
}

export type RideStoreAccess = StoreAccess<RideState>;

export const NO_ESTIMATES: EstimateState = {
  estimatesByVehicle: {},
  estimating: false,
  estimateFailed: false,
  estimateUnavailableVehicles: [],
  successfulEstimateRequestKey: null,
  estimateRequestKey: null,
  estimateExpiresAt: 0,
};

/** While the rider books or cancels, the store does not look for other rides. */
export const isBusy = ({ booking, cancelling }: RideState): boolean => booking || cancelling;

/** "unreadable": the server has answered, but not with the ride. "lost": no answer came. */
export type RideRead = 'read' | 'unreadable' | 'lost';

/** Simultaneous callers share one request. Answers are not kept. */
export const rideReads = createMemoryReadCache<RideRead>(0);
export const openRideReads = createMemoryReadCache<OpenRide>(0);

export interface OpenRide {
  /** Null if the rider has no open ride. */
  ride: Ride | null;
  askedAt: number;
}

let moment = 0;

/** Says how old an answer is: of two answers, the one that was requested at the lower moment is older. */
export const thisMoment = (): number => moment;

/**
 * To be called when one of the rider's rides has changed. A running request may not know of it, so the next caller
 * sends a new one.
 */
export function nextMoment(): number {
  rideReads.clear();
  openRideReads.clear();
  moment += 1;
  return moment;
}

export const NO_RIDE = {
  activeRide: null,
  cancelledRideId: null,
  bookedRideId: null,
  driverLocation: null,
} satisfies Partial<RideState>;

/** Holds the key of a booking whose outcome is unknown. */
export const bookingAttempts = createRideCreateAttemptTracker();
