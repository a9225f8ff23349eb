// The records of all rides, and the accounts that they belong to.
import { randomUUID } from 'node:crypto';
import type { Companion } from '@/rides/record/bookingTypes';
import type { DropoffChange, RideStatus } from '@/rides/record/ride';
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import type { Account } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { keep } from '../base/state.ts';
import type { Rating } from '../drivers.ts';
import type { Voucher } from '../vouchers.ts';
import type { Charges } from './prices.ts';
import type { Trip } from './trips.ts';

export interface Place extends LatLng {
  address: string;
}

/** When each step happened, or null if it has not. */
interface Times {
  createdAt: string;
  acceptedAt: string | null;
  arrivedAt: string | null;
  startedAt: string | null;
  intermediateDestinationArrivedAt: string | null;
  arrivedDropoffAt: string | null;
  paymentSummaryReadyAt: string | null;
  completedAt: string | null;
  cancelledAt: string | null;
  pickupChangedAt: string | null;
  dropoffChangedAt: string | null;
}

/** What the rider chose at the booking. It never changes. */
interface Booking {
  vehicleType: string;
  paymentMethod: 'CASH' | 'BANK_TRANSFER' | 'REFERRAL_WALLET';
  bankTransferFlowVersion: number | null;
  scheduledAt: string | null;
  riderNote: string | null;
  preferredFuelType: string | null;
  passengerCount: number | null;
  passengerList: Companion[];
}

export interface Ride extends Booking, Times {
  id: string;
  status: RideStatus;
  riderId: string;
  driverId: string | null;
  scheduledPhase: 'OWNER_HELD' | 'OWNER_LOCKED' | null;
  statusHistory: { status: RideStatus }[];
  pickup: Place;
  intermediateDestination: Place | null;
  dropoff: Place;
  dropoffChanges: DropoffChange[];
  trip: Trip;
  surgeMultiplier: number;
  charges: Charges;
  vouchers: Voucher[];
  cancelledBy: 'RIDER' | 'DRIVER' | null;
  cancelledByAdmin: boolean;
  cancelReason: string | null;
  driverLocation: (LatLng & { observedAt: string }) | null;
  riderLocation: (LatLng & { observedAt: string }) | null;
  locationRequestedAt: string | null;
  /** The positions that the driver's phone measured during the trip, in the order in which they arrived. */
  travelFixes: TravelFix[];
  rating: Rating | null;
}

export interface TravelFix extends LatLng {
  accuracy: number;
  sampledAt: number;
}

const state = keep('rides', () => ({
  rides: new Map<string, Ride>(),
  /** The rides that each account has or had a part in, latest last. */
  byAccount: new Map<string, Set<string>>(),
  /** The open rides of each account. */
  openByAccount: new Map<string, Set<string>>(),
}));

type NewRide = Booking &
  Pick<
    Ride,
    'riderId' | 'pickup' | 'intermediateDestination' | 'dropoff' | 'trip' | 'surgeMultiplier' | 'charges' | 'vouchers'
  >;

export function addRide(fields: NewRide, more: Partial<Ride> = {}): Ride {
  const status = fields.scheduledAt === null ? 'SEARCHING' : 'RESERVED';
  const ride: Ride = {
    id: randomUUID(),
    status,
    driverId: null,
    scheduledPhase: null,
    statusHistory: [{ status }],
    dropoffChanges: [],
    createdAt: timeText(),
    acceptedAt: null,
    arrivedAt: null,
    startedAt: null,
    intermediateDestinationArrivedAt: null,
    arrivedDropoffAt: null,
    paymentSummaryReadyAt: null,
    completedAt: null,
    cancelledAt: null,
    pickupChangedAt: null,
    dropoffChangedAt: null,
    cancelledBy: null,
    cancelledByAdmin: false,
    cancelReason: null,
    driverLocation: null,
    riderLocation: null,
    locationRequestedAt: null,
    travelFixes: [],
    rating: null,
    ...fields,
    ...more,
  };
  state.rides.set(ride.id, ride);
  for (const party of partiesOf(ride)) {
    involve(party, ride);
    if (isOpen(ride)) note(state.openByAccount, party, ride);
  }
  return ride;
}

/** Lists the ride among the account's rides from now on. */
export const involve = (accountId: string, ride: Ride) => note(state.byAccount, accountId, ride);

function note(lists: Map<string, Set<string>>, accountId: string, ride: Ride) {
  lists.set(accountId, (lists.get(accountId) ?? new Set()).add(ride.id));
}

const partiesOf = ({ riderId, driverId }: Ride) => (driverId === null ? [riderId] : [riderId, driverId]);

/** Whether the account has or had a part in the ride. */
export const isInvolved = (accountId: string, { id }: Ride) => state.byAccount.get(accountId)?.has(id) ?? false;

export const findRide = (id: string) => state.rides.get(id) ?? null;

/** All rides that the account has or had a part in, latest last. */
export const ridesOf = (accountId: string) => listed(state.byAccount, accountId);

/** The account's open rides: as their rider, or as their driver. */
export const openRidesOf = (accountId: string) => listed(state.openByAccount, accountId);

const listed = (lists: Map<string, Set<string>>, accountId: string): Ride[] =>
  [...(lists.get(accountId) ?? [])].map((id) => state.rides.get(id)).filter((ride) => ride !== undefined);

/** Whether the account is the ride's rider or its present driver. */
export const isParty = ({ id }: Account, { riderId, driverId }: Ride) => id === riderId || id === driverId;

/** The ride, if the caller is its rider or its present driver. Refuses others. */
export function rideOf(account: Account, id: string): Ride {
  const ride = findRide(id);
  return ride && isParty(account, ride) ? ride : refuse(404, 'Không tìm thấy chuyến đi.');
}

const followers: ((ride: Ride) => void)[] = [];

/** Calls `follow` whenever a ride gets another status or another driver. */
export function followRides(follow: (ride: Ride) => void) {
  followers.push(follow);
}

export function setStatus(ride: Ride, status: RideStatus) {
  ride.status = status;
  ride.statusHistory.push({ status });
  if (!isOpen(ride)) for (const party of partiesOf(ride)) state.openByAccount.get(party)?.delete(ride.id);
  for (const follow of followers) follow(ride);
}

/** Gives the ride to a driver. With null, it has no driver any more. */
export function assign(ride: Ride, driverId: string | null) {
  if (ride.driverId) state.openByAccount.get(ride.driverId)?.delete(ride.id);
  ride.driverId = driverId;
  if (driverId !== null) {
    involve(driverId, ride);
    note(state.openByAccount, driverId, ride);
  }
  for (const follow of followers) follow(ride);
}

export const isOpen = ({ status }: Ride) => status !== 'COMPLETED' && status !== 'CANCELLED';
export const isRunning = ({ status }: Ride) => ['ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF'].includes(status);

/** The places of a ride in order: pickup, stop if there is one, drop-off. */
export const stopsOf = ({
  pickup,
  intermediateDestination,
  dropoff,
}: Pick<Ride, 'pickup' | 'intermediateDestination' | 'dropoff'>) =>
  [pickup, intermediateDestination, dropoff].filter((stop) => stop !== null);
