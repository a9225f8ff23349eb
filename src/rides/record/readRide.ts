import { requireRows, rowsIn } from '@/core/api/answerFields';
import {
  flag,
  isRecord,
  list,
  number,
  type Readers,
  readFields,
  readText,
  record,
  requiredText,
  text,
  time,
} from '@/core/api/readFields';
import type { LatLng } from '@/core/geo/geoMath';
import { type DisplayFee, type PriceSummary, readNumber } from './priceSummary';
import type {
  DropoffChange,
  NumberOrText,
  Ride,
  RideDriver,
  RideRating,
  RideStatus,
  Time,
  VehicleSnapshot,
} from './ride';

/** The answer holds no readable ride. The server may still have done what it was asked to do. */
export class UnreadableRide extends Error {
  constructor() {
    super('Chưa đọc được thông tin chuyến. Vui lòng thử lại.');
  }
}

/**
 * Reads a ride from the server. Null if it has no id, no status or no places. Rides that have ended or lack their
 * details may come without places; their coordinates are then NaN.
 */
export function readRide(value: unknown): Ride | null {
  if (!isRecord(value) || typeof value.id !== 'string') return null;
  const ride = readFields(value, RIDE);
  if (!ride.id || !ride.status) return null;
  const mayLackPlaces = ride.status === 'COMPLETED' || ride.status === 'CANCELLED' || ride.historyDetailsUnavailable;
  return hasPlaces(ride) || mayLackPlaces ? ride : null;
}

/** Whether a map can show where the ride begins and ends. */
export const hasPlaces = ({ pickupLat, pickupLng, dropoffLat, dropoffLng }: Ride): boolean =>
  [pickupLat, pickupLng, dropoffLat, dropoffLng].every(Number.isFinite);

/** Reads a ride. Fails if it cannot be read. */
export function requireRide(answer: unknown): Ride {
  const ride = readRide(answer);
  if (!ride) throw new UnreadableRide();
  return ride;
}

/** The rides of a list, without those that cannot be read. */
export const readRides = (value: unknown): Ride[] => rowsIn(value, readRide);

/** Fails if the answer holds no list: only a list can say that there is no ride. */
export const requireRides = (value: unknown): Ride[] => requireRows(value, readRide);

/** A position with its time. Null if the coordinates are not valid. */
export function readPosition(value: unknown): (LatLng & { observedAt?: Time | null }) | null {
  const point = readPoint(value);
  return point && { ...point, observedAt: time(point.observedAt) };
}

function readPoint(value: unknown): (Record<string, unknown> & LatLng) | null {
  if (!isRecord(value)) return null;
  const [lat, lng] = [latitude(value.lat), longitude(value.lng)];
  return Number.isFinite(lat) && Number.isFinite(lng) ? { ...value, lat, lng } : null;
}

const degrees = (limit: number) => (value: unknown) => {
  const angle = readNumber(value);
  return Math.abs(angle) <= limit ? angle : Number.NaN;
};
const latitude = degrees(90);
const longitude = degrees(180);

const optionalDegrees = (read: (value: unknown) => number) => (value: unknown) =>
  value === undefined ? undefined : number(read(value));

const amount = (value: unknown): NumberOrText | null | undefined => (typeof value === 'string' ? value : number(value));

function readPlace(value: unknown): DropoffChange['next'] | null {
  const point = readPoint(value);
  return point && { ...point, address: requiredText(point.address) };
}

const DRIVER: Readers<RideDriver> = {
  id: requiredText,
  name: text,
  phone: text,
  avatar: text,
  licensePlate: text,
  likeCount: number,
  vehicleType: text,
  fuelType: text,
  currentLocation: (value) => (value === undefined ? undefined : readPosition(value)),
};

const VEHICLE: Readers<VehicleSnapshot> = { key: text, label: text, category: text, seats: number };

const RATING: Readers<RideRating> = {
  riderToDriverLiked: flag,
  riderToDriverScore: number,
  riderToDriverTags: list(readText),
  comment: text,
  driverToRiderLiked: flag,
  driverToRiderScore: number,
};

const DROPOFF_CHANGE: Readers<DropoffChange> = {
  changeNumber: readNumber,
  changedAt: time,
  previous: (value) => (value === undefined ? undefined : readPlace(value)),
  // Never null: `dropoffChange` leaves out changes without it.
  next: (value) => readPlace(value) as DropoffChange['next'],
};

const dropoffChange = (value: unknown) =>
  isRecord(value) && readPlace(value.next) ? readFields(value, DROPOFF_CHANGE) : null;

/** Keeps the amounts unchecked: `ridePrices` treats an amount that cannot be used differently from a missing one. */
function priceSummary(value: unknown): PriceSummary | null | undefined {
  if (value === undefined) return undefined;
  return isRecord(value) ? ({ ...value, displayFees: rowsIn(value.displayFees, displayFee) } as PriceSummary) : null;
}

const displayFee = (value: unknown) =>
  isRecord(value) ? ({ ...value, label: requiredText(value.label) } as DisplayFee) : null;

const RIDE: Readers<Ride> = {
  id: requiredText,
  status: requiredText,

  riderId: text,
  rider: record({ id: text, name: text, phone: text }),
  driverId: text,
  driver: record(DRIVER),

  pickupLat: latitude,
  pickupLng: longitude,
  pickupAddress: requiredText,
  dropoffLat: latitude,
  dropoffLng: longitude,
  dropoffAddress: requiredText,
  intermediateDestinationLat: optionalDegrees(latitude),
  intermediateDestinationLng: optionalDegrees(longitude),
  intermediateDestinationAddress: text,
  distanceKm: amount,

  vehicleType: requiredText,
  pricingSnapshot: record({ vehicleSnapshot: record(VEHICLE) }),
  paymentMethod: text,
  bankTransferFlowVersion: number,
  riderNote: text,
  preferredFuelType: text,
  shareLiveLocation: flag,

  scheduledAt: time,
  scheduledPhase: text,
  scheduledEligibilityWaiting: flag,
  scheduledContractWaiting: flag,

  createdAt: time,
  acceptedAt: time,
  arrivedAt: time,
  startedAt: time,
  intermediateDestinationArrivedAt: time,
  arrivedDropoffAt: time,
  paymentSummaryReadyAt: time,
  completedAt: time,
  waitingStartsAt: time,
  waitingServerNow: time,

  pickupChangedAt: time,
  dropoffChangedAt: time,
  dropoffChangeCount: number,
  dropoffChangeHistory: list(dropoffChange),

  cancelledBy: text,
  cancelledByAdmin: flag,
  cancelReason: text,
  cancelFee: amount,
  driverCancelCompensation: amount,
  statusHistory: list((value) => (isRecord(value) ? (value as { status: RideStatus }) : null)),

  priceSummary,
  passThroughFees: list((value) => (isRecord(value) ? (value as { id: string; amountVnd: number }) : null)),
  longDistance: flag,
  includedVatAmount: amount,
  settlement: record({
    driverNet: amount,
    totalDeducted: amount,
    includedVatAmount: amount,
    transportObligations: record({ operator: record({ name: text }) }),
  }),
  customerPaysTotal: amount,
  passThroughFeeTotal: amount,
  fareAmount: amount,
  discountAmount: amount,
  referralWalletHeldAmount: amount,
  referralWalletPaidAmount: amount,
  dropoffChangeFeeTotal: amount,
  historyDetailsUnavailable: flag,

  rating: record(RATING),

  activityStatus: text,
  offerId: text,
  offerExpiresAt: time,
  source: text,
};
