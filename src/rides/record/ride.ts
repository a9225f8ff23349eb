import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { VehicleType } from '../vehicles/vehicleKeys';
import type { PriceSummary } from './priceSummary';

export type RideStatus =
  | 'RESERVED' // booked for later; a driver may already hold it
  | 'SEARCHING'
  | 'ACCEPTED' // the driver is on the way to the pickup
  | 'ARRIVED' // the driver waits at the pickup
  | 'ON_RIDE'
  | 'ARRIVED_DROPOFF' // at the drop-off, the payment is being settled
  | 'COMPLETED'
  | 'CANCELLED'; // also a search that ended without a driver

/** ISO 8601. */
export type Time = string;

/** Old rides carry some numbers as texts: read them with `readNumber`. */
export type NumberOrText = number | string;

/** A ride as the server answers and pushes it, read by `readRide`. Absent and null mean the same. */
export interface Ride {
  id: string;
  status: RideStatus;

  riderId?: string | null;
  rider?: { id?: string | null; name?: string | null; phone?: string | null } | null;
  /** The driver who accepted the ride or holds the reservation; null if there is none. */
  driverId?: string | null;
  driver?: RideDriver | null;

  pickupLat: number;
  pickupLng: number;
  pickupAddress: string;
  /** The drop-off after the latest accepted change. */
  dropoffLat: number;
  dropoffLng: number;
  dropoffAddress: string;
  intermediateDestinationLat?: number | null;
  intermediateDestinationLng?: number | null;
  intermediateDestinationAddress?: string | null;
  /** The planned distance. */
  distanceKm?: NumberOrText | null;

  vehicleType: VehicleType;
  pricingSnapshot?: { vehicleSnapshot?: VehicleSnapshot | null } | null;
  /** WALLET is no longer offered, old rides still carry it. */
  paymentMethod?: PaymentMethod | 'WALLET' | null;
  /** From 1 on the driver publishes the final total before the rider transfers it. */
  bankTransferFlowVersion?: number | null;
  riderNote?: string | null;
  preferredFuelType?: string | null;
  /** The driver sees the rider's position unless this is false. */
  shareLiveLocation?: boolean | null;

  /** Pickup time of a scheduled ride; null for a ride booked for now. */
  scheduledAt?: Time | null;
  /** OWNER_HELD: a driver holds the reservation. OWNER_LOCKED: it is that driver's next ride. */
  scheduledPhase?: 'OWNER_HELD' | 'OWNER_LOCKED' | null;
  /** A reservation that waits for its driver's eligibility, or for its contract. */
  scheduledEligibilityWaiting?: boolean | null;
  scheduledContractWaiting?: boolean | null;

  createdAt?: Time | null;
  acceptedAt?: Time | null;
  arrivedAt?: Time | null;
  startedAt?: Time | null;
  intermediateDestinationArrivedAt?: Time | null;
  arrivedDropoffAt?: Time | null;
  /** The driver published the total: it is final, and the rider may pay. */
  paymentSummaryReadyAt?: Time | null;
  completedAt?: Time | null;
  /** When the driver's waiting time at the pickup begins to count, and the server's time when it said so. */
  waitingStartsAt?: Time | null;
  waitingServerNow?: Time | null;

  pickupChangedAt?: Time | null;
  dropoffChangedAt?: Time | null;
  /** Never falls: a record with a lower count is older. */
  dropoffChangeCount?: number | null;
  dropoffChangeHistory?: DropoffChange[] | null;

  /** Null also when the system ended the ride. */
  cancelledBy?: 'RIDER' | 'DRIVER' | null;
  cancelledByAdmin?: boolean | null;
  /** A code or a free text: `cancelReasonLabel` reads it. */
  cancelReason?: string | null;
  cancelFee?: NumberOrText | null;
  driverCancelCompensation?: NumberOrText | null;
  statusHistory?: { status: RideStatus }[] | null;

  /** Missing on old rides: their amounts are in the flat fields below. */
  priceSummary?: PriceSummary | null;
  /** Fees that the driver paid on the way. The rider refunds them. */
  passThroughFees?: { id: string; amountVnd: number }[] | null;
  longDistance?: boolean | null;
  includedVatAmount?: NumberOrText | null;
  settlement?: {
    driverNet?: NumberOrText | null;
    totalDeducted?: NumberOrText | null;
    includedVatAmount?: NumberOrText | null;
    transportObligations?: { operator?: { name?: string | null } | null } | null;
  } | null;
  customerPaysTotal?: NumberOrText | null;
  passThroughFeeTotal?: NumberOrText | null;
  fareAmount?: NumberOrText | null;
  discountAmount?: NumberOrText | null;
  referralWalletHeldAmount?: NumberOrText | null;
  referralWalletPaidAmount?: NumberOrText | null;
  dropoffChangeFeeTotal?: NumberOrText | null;
  /** An old ride that lacks route or money details. */
  historyDetailsUnavailable?: boolean | null;

  rating?: RideRating | null;

  /** How a ride in a driver's list relates to that driver. */
  activityStatus?: 'SCHEDULED' | 'RELAY' | 'DECLINED' | 'TAKEN' | 'CANCELLED' | 'EXPIRED' | null;
  /** Only on rides that are, or were, offered to the driver who reads them. */
  offerId?: string | null;
  offerExpiresAt?: Time | null;
  source?: 'NEARBY' | 'RELAY' | 'OWNER' | null;
}

/** The driver as the rider sees them. */
export interface RideDriver {
  id: string;
  name?: string | null;
  phone?: string | null;
  /** Reference of the profile picture. */
  avatar?: string | null;
  licensePlate?: string | null;
  likeCount?: number | null;
  vehicleType?: VehicleType | null;
  fuelType?: 'ELECTRIC' | 'GASOLINE' | null;
  /** The last position that they reported. */
  currentLocation?: (LatLng & { observedAt?: Time | null }) | null;
}

/** The vehicle as it was when the ride was priced. */
export interface VehicleSnapshot {
  key?: VehicleType | null;
  label?: string | null;
  category?: 'bike' | 'car' | null;
  seats?: number | null;
}

export interface RideRating {
  riderToDriverLiked?: boolean | null;
  /** Riders used to give stars: 4 and 5 count as liked. */
  riderToDriverScore?: number | null;
  riderToDriverTags?: string[] | null;
  comment?: string | null;
  driverToRiderLiked?: boolean | null;
  driverToRiderScore?: number | null;
}

/** One accepted change of the drop-off. */
export interface DropoffChange {
  /** Counts from 1. */
  changeNumber: number;
  changedAt?: Time | null;
  previous?: (LatLng & { address: string }) | null;
  next: LatLng & { address: string };
}

/** A ride as it is offered to a driver. The same ride offered again has a new `offerId`. */
export type DispatchOffer = Ride;

/**
 * A place that the user chose. If it came from the phone's position, it keeps the accuracy and time of that position.
 */
export interface PlacePoint extends LocationFix {
  address: string;
}

declare module '@/core/screen/routes' {
  interface RouteRecords {
    placePoint: PlacePoint;
  }
}
