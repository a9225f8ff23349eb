// The ride's record as rider and driver get it, and the event that sends it to them.
import type { PriceSummary } from '@/rides/record/priceSummary';
import type { Ride as RideAnswer } from '@/rides/record/ride';
import { type Account, accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { driverOf, eligibilityOf } from '../drivers.ts';
import { isElectric, vehicleOf } from '../vehicles.ts';
import { priceSummaryOf } from './prices.ts';
import { isParty, type Ride } from './ride.ts';
import { isLongDistance } from './trips.ts';
import { waitingStartsAt } from './waiting.ts';

export const OPERATOR_NAME = 'Công ty TNHH Vận tải Zuvo';
export const VAT_PERCENT = 8;

/** Fields that a test has set, by ride. They replace those of the record, in `priceSummary` one by one. */
export const rideOverrides = keep('rideOverrides', () => ({ rides: new Map<string, Record<string, unknown>>() }));

/**
 * Builds the record anew for each reader and puts the overrides over it last, so they win over the
 * ride's real values without changing the ride itself.
 */
export function rideFor(reader: Account, ride: Ride): RideAnswer {
  const answer = rideAsItIs(reader, ride);
  const fields = rideOverrides.rides.get(ride.id);
  if (!fields) return answer;
  // `priceSummary` must follow the spread of `fields`, which would otherwise put the partial
  // override in place of the whole summary. With the override `{ otherFeesVnd: 3000 }` the other
  // amounts stay as computed; an override of null removes the summary.
  return { ...answer, ...fields, priceSummary: fields.priceSummary === null ? null : shownSummary(ride) };
}

/** The price with these charges, as the apps see it. */
export const shownSummary = (ride: Ride, charges = ride.charges): PriceSummary => ({
  ...priceSummaryOf(charges),
  ...(rideOverrides.rides.get(ride.id)?.priceSummary as Partial<PriceSummary> | undefined),
});

/** What the driver gets for a ride that was cancelled. */
export const compensationOf = ({ id }: Ride) => Number(rideOverrides.rides.get(id)?.driverCancelCompensation ?? 0);

/**
 * The record before overrides. It depends on the reader in three places: the rider's phone number
 * and the driver's card are only for parties to the ride, and the settlement amounts only for
 * drivers.
 */
function rideAsItIs(reader: Account, ride: Ride): RideAnswer {
  const { pickup, intermediateDestination, dropoff, charges, trip } = ride;
  // The VAT and the settlement below are taken from this same summary, so the three agree. It
  // comes from the charges alone; an override of `priceSummary` is applied later and does not
  // reach the other two.
  const priceSummary = priceSummaryOf(charges);
  // Both waiting times are null in any other status. The service's own time goes out with the
  // start, so an app can work out the wait without its phone's clock.
  const waitsAtPickup = ride.status === 'ARRIVED';
  return {
    id: ride.id,
    status: ride.status,
    riderId: ride.riderId,
    rider: riderOf(ride, isParty(reader, ride)),
    driverId: ride.driverId,
    driver: isParty(reader, ride) ? driverCard(ride) : null,
    pickupLat: pickup.lat,
    pickupLng: pickup.lng,
    pickupAddress: pickup.address,
    dropoffLat: dropoff.lat,
    dropoffLng: dropoff.lng,
    dropoffAddress: dropoff.address,
    intermediateDestinationLat: intermediateDestination?.lat ?? null,
    intermediateDestinationLng: intermediateDestination?.lng ?? null,
    intermediateDestinationAddress: intermediateDestination?.address ?? null,
    distanceKm: trip.distanceKm,
    vehicleType: ride.vehicleType,
    pricingSnapshot: { vehicleSnapshot: vehicleSnapshot(ride.vehicleType) },
    paymentMethod: ride.paymentMethod,
    bankTransferFlowVersion: ride.bankTransferFlowVersion,
    riderNote: ride.riderNote,
    preferredFuelType: ride.preferredFuelType,
    shareLiveLocation: true,
    scheduledAt: ride.scheduledAt,
    scheduledPhase: ride.scheduledPhase,
    scheduledEligibilityWaiting: awaitsEligibility(ride),
    createdAt: ride.createdAt,
    acceptedAt: ride.acceptedAt,
    arrivedAt: ride.arrivedAt,
    startedAt: ride.startedAt,
    intermediateDestinationArrivedAt: ride.intermediateDestinationArrivedAt,
    arrivedDropoffAt: ride.arrivedDropoffAt,
    paymentSummaryReadyAt: ride.paymentSummaryReadyAt,
    completedAt: ride.completedAt,
    waitingStartsAt: waitsAtPickup ? waitingStartsAt(ride) : null,
    waitingServerNow: waitsAtPickup ? timeText() : null,
    pickupChangedAt: ride.pickupChangedAt,
    dropoffChangedAt: ride.dropoffChangedAt,
    dropoffChangeCount: ride.dropoffChanges.length,
    dropoffChangeHistory: ride.dropoffChanges,
    cancelledBy: ride.cancelledBy,
    cancelledByAdmin: ride.cancelledByAdmin,
    cancelReason: ride.cancelReason,
    statusHistory: ride.statusHistory,
    priceSummary,
    passThroughFees: charges.fees.map(({ id, amountVnd }) => ({ id, amountVnd })),
    includedVatAmount: includedVat(priceSummary.routeFareAmountVnd),
    longDistance: isLongDistance(trip),
    settlement: reader.role === 'driver' ? settlementOf(priceSummary) : { transportObligations },
    rating: ride.rating && {
      riderToDriverLiked: ride.rating.liked,
      riderToDriverTags: ride.rating.tags,
      comment: ride.rating.comment,
    },
  };
}

/** Whether the driver who holds the reservation may not take rides at the moment. */
export function awaitsEligibility({ status, driverId }: Ride) {
  // Only a reservation that somebody holds can give true. Without a driver, in another status, or
  // if the account is not found, the answer is false.
  const holder = status === 'RESERVED' && driverId !== null ? accountById(driverId) : null;
  return holder !== null && !eligibilityOf(driverOf(holder)).canReceiveRides;
}

/** Sends the ride to its rider and its driver, and to a driver who has just lost it. */
export function announce(ride: Ride, formerDriverId?: string | null) {
  // The set keeps an account from getting the event twice when the former driver is also the
  // present one. Null and undefined ids are skipped below.
  for (const id of new Set([ride.riderId, ride.driverId, formerDriverId])) {
    const account = id ? accountById(id) : null;
    // The record is built inside the loop because it differs by reader; one answer must not be
    // shared between the accounts.
    if (account) sendEvent(account, 'ride:updated', rideFor(account, ride));
  }
}

/**
 * The part of an amount that is VAT already contained in it, hence the division by 108 and not by
 * 100: 108,000 gives 8,000, and 50,000 gives 3,703.7, rounded to 3,704.
 */
export function includedVat(vnd: number) {
  return Math.round((vnd * VAT_PERCENT) / (100 + VAT_PERCENT));
}

function riderOf({ riderId }: Ride, showsPhone: boolean) {
  const rider = accountById(riderId);
  return { id: riderId, name: rider?.name ?? null, phone: showsPhone ? rider?.phone : null };
}

/**
 * Null until the ride has a driver whose account exists. `currentLocation` is left out, not null,
 * while no location is known.
 */
function driverCard({ driverId, driverLocation }: Ride): RideAnswer['driver'] {
  const account = driverId === null ? null : accountById(driverId);
  if (!account) return null;
  // This `vehicleType` is that of the driver's own vehicle, and the fuel type follows from it; the
  // type that was booked stands in the ride's record.
  const { licensePlate, likeCount, vehicleType } = driverOf(account);
  return {
    id: account.id,
    name: account.name,
    phone: account.phone,
    avatar: account.avatar,
    licensePlate,
    likeCount,
    vehicleType,
    fuelType: isElectric(vehicleType) ? 'ELECTRIC' : 'GASOLINE',
    ...(driverLocation ? { currentLocation: driverLocation } : {}),
  };
}

/**
 * Picks the four fields by name, so that nothing else in the vehicle's entry gets into the record.
 */
function vehicleSnapshot(vehicleType: string) {
  const { key, label, category, seats } = vehicleOf(vehicleType);
  return { key, label, category, seats };
}

/**
 * Reads `transportObligations` only when it is called, after the module has loaded, so that
 * constant can stand below it.
 */
const settlementOf = (summary: ReturnType<typeof priceSummaryOf>) => ({
  driverNet: summary.driverNetVnd,
  totalDeducted: summary.driverDeductionsTotalVnd,
  includedVatAmount: includedVat(summary.routeFareAmountVnd),
  transportObligations,
});

/** The company that by law carries the rider. */
const transportObligations = { operator: { name: OPERATOR_NAME } };
