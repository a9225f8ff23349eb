/*
 * Works out the trip between two places, prices it and fills in the remaining booking fields, so
 * that the result can go straight to addRide; nothing is stored here.
 */
import { fareFor, newCharges } from './prices.ts';
import type { addRide, Place } from './ride.ts';
import { tripThrough } from './trips.ts';

interface Wish {
  riderId: string;
  vehicleType: string;
  pickup: Place;
  dropoff: Place;
  scheduledAt?: string | null;
}

/** A booking without extras, paid in cash at today's price. */
export function plainBooking({ scheduledAt = null, ...wish }: Wish): Parameters<typeof addRide>[0] {
  // The trip comes first because the fare is calculated from its distance and duration.
  const trip = tripThrough([wish.pickup, wish.dropoff], wish.vehicleType);
  const { fareVnd, surgeMultiplier } = fareFor(wish.vehicleType, trip);
  return {
    ...wish,
    scheduledAt,
    intermediateDestination: null,
    trip,
    surgeMultiplier,
    charges: newCharges(fareVnd),
    vouchers: [],
    paymentMethod: 'CASH',
    bankTransferFlowVersion: null,
    riderNote: null,
    preferredFuelType: null,
    passengerCount: null,
    passengerList: [],
  };
}
