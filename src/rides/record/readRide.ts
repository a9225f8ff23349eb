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

/** The server answered without a ride that can be read. What it was asked to do may be done all the same. */
export class UnreadableRide extends Error {
  constructor() {
    super('Chưa đọc được thông tin chuyến. Vui lòng thử lại.');
  }
}

/**
 * A ride as it comes from the server; null when it cannot be used: without an id or a status, or without its places.
 * Only a ride that is over, or of which the server keeps no details, may lack them: its coordinates are no numbers then.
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

/** The ride of an answer that has to hold one. */
export function requireRide(answer: unknown): Ride {
  const ride = readRide(answer);
  if (!ride) throw new UnreadableRide();
  return ride;
}

/** The rides of a list, without those that cannot be read. */
export const readRides = (value: unknown): Ride[] => rowsIn(value, readRide);

/** For a list that tells whether there is a ride at all: only a list can say that there is none. */
export const requireRides = (value: unknown): Ride[] => requireRows(value, readRide);

/** Where somebody was; null without coordinates that a point can have. */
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
  next: (value) => readPlace(value) as DropoffChange['next'], // a change without it is left out
};

const dropoffChange = (value: unknown) =>
  isRecord(value) && readPlace(value.next) ? readFields(value, DROPOFF_CHANGE) : null;

/** Amounts stay as they came: the readers of prices tell those that cannot be used from missing ones. */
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
