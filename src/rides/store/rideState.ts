import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import type { LatLng } from '@/core/geo/geoMath';
import type { Ride } from '../record/ride';
import type { VehicleType } from '../vehicles/vehicleKeys';
import { createRideCreateAttemptTracker } from './rideCreateAttempt';
import type { RideEstimate } from './rideEstimate';

/** Prices of the trip being booked, one per vehicle. */
interface EstimateState {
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
  /** The moment at which the server was asked for what `activeRide` says. */
  rideAsOf: number;
  /** A cancelled ride that the booking screen has yet to react to. */
  cancelledRideId: string | null;
  /** The ride that the last booking has become, as long as the app follows it. */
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

/** While the rider books or cancels, nobody looks for other rides. */
export const isBusy = ({ booking, cancelling }: RideState): boolean => booking || cancelling;

/** "unknown": the server has no such ride of this rider. */
export type RideRead = 'read' | 'unknown' | 'failed';

/** Callers at the same moment share one request. */
export const rideReads = createMemoryReadCache<RideRead>(0);
export const openRideReads = createMemoryReadCache<OpenRide>(0);

export interface OpenRide {
  /** null: the rider has none. */
  ride: Ride | null;
  askedAt: number;
}

let moment = 0;

/** An answer is as old as the moment at which it was asked for. */
export const thisMoment = (): number => moment;

/** Something has happened to the rider's rides. A request under way may not know it: the next caller sends a new one. */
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

/** The key of a booking that was sent and is not settled. */
export const bookingAttempts = createRideCreateAttemptTracker();
