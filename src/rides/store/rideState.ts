import type { LatLng } from '@/core/geo/geoMath';
import type { Ride } from '../record/ride';
import type { VehicleType } from '../vehicles/vehicleKeys';
import { createRideCreateAttemptTracker } from './rideCreateAttempt';
import type { RideEstimate } from './rideEstimate';

/** Prices of the trip being booked, one per vehicle. */
export interface EstimateState {
  estimatesByVehicle: Record<VehicleType, RideEstimate>;
  estimating: boolean;
  estimateFailed: boolean;
  /** Asked for, and refused as no longer offered. */
  estimateUnavailableVehicles: VehicleType[];
  /** What the last complete answer was asked with; it holds until `estimateExpiresAt` on the clock of `steadyNow`. */
  successfulEstimateRequestKey: string | null;
  estimateRequestKey: string | null;
  estimateExpiresAt: number;
}

export interface RideState extends EstimateState {
  activeRide: Ride | null;
  /** A cancelled ride that the booking screen has yet to react to. */
  cancelledRideId: string | null;
  /** Just booked: the booking screen has yet to turn from the draft to this ride. */
  bookedRideId: string | null;
  driverLocation: DriverMapLocation | null;
  booking: boolean;
  /** A booking was sent, and nobody knows what became of it. docs/structure.md tells how it ends. */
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

/** What the operations of the store get to work with. */
export interface RideStoreAccess {
  get(): RideState;
  set(change: Partial<RideState>): void;
}

export const NO_ESTIMATES: EstimateState = {
  estimatesByVehicle: {},
  estimating: false,
  estimateFailed: false,
  estimateUnavailableVehicles: [],
  successfulEstimateRequestKey: null,
  estimateRequestKey: null,
  estimateExpiresAt: 0,
};

export const NO_RIDE = {
  activeRide: null,
  cancelledRideId: null,
  bookedRideId: null,
  driverLocation: null,
} satisfies Partial<RideState>;

/** The key of a booking that was sent and is not settled. */
export const bookingAttempts = createRideCreateAttemptTracker();

let rideFound = new AbortController();

/** Aborts once the ride of a booking is found whose answer was lost: what the rider reads of that is outdated then. */
export const bookingFound = (): AbortSignal => rideFound.signal;

export function noteBookingFound(): void {
  rideFound.abort();
  rideFound = new AbortController();
}

let news = 0;

/**
 * Rises with each event that tells of another ride than the one at hand, or does not tell of which, and when the connection
 * is back: events were missed. The store takes nothing from them. A read that began at a lower number may hang on the lost
 * connection, or its answer may be older than the event.
 */
export const newsRevision = (): number => news;

export function raiseNewsRevision(): void {
  news += 1;
}

let writes = 0;

/** Rises with each change that the rider makes. The answer to a read that began at a lower number is dropped. */
export const writeRevision = (): number => writes;

export function raiseWriteRevision(): number {
  writes += 1;
  return writes;
}

/** Rises with both. Nobody joins a read that began at a lower number. */
export const readRevision = (): number => writes + news;
