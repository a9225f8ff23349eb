// The rides that the accounts to start with have behind them.
import { BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, findAccount, RIDER_PHONE } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import type { Resource } from '../base/routes.ts';
import { plainBooking } from './plainBooking.ts';
import { addRide, type Place } from './ride.ts';
import { rateDriver } from './settling.ts';

const DAY_MS = 86_400_000;
const POST_OFFICE = { lat: 10.77995, lng: 106.69995, address: 'Bưu điện Trung tâm Sài Gòn, Quận 1' };
const BEN_THANH = { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' };
const AIRPORT = { lat: 10.81338, lng: 106.66524, address: 'Ga quốc nội, Sân bay Tân Sơn Nhất' };

export const firstRides: Resource = {
  seed() {
    const toAirport = addFinishedRide(CAR_DRIVER_PHONE, 'CAR_GAS_4', POST_OFFICE, AIRPORT, 9 * DAY_MS);
    // The ride is null if an account is missing, and then there is nothing to rate.
    if (toAirport) rateDriver(toAirport, { liked: true, tags: ['Tài xế thân thiện'], comment: null });
    addFinishedRide(BIKE_DRIVER_PHONE, 'BIKE', BEN_THANH, POST_OFFICE, 2 * DAY_MS);
  },
  routes() {},
};

/**
 * Builds the ride in its final state instead of playing its steps. Returns null, and adds nothing,
 * unless both the rider and the driver exist.
 */
function addFinishedRide(driverPhone: string, vehicleType: string, pickup: Place, dropoff: Place, agoMs: number) {
  const rider = findAccount('rider', RIDER_PHONE);
  const driver = findAccount('driver', driverPhone);
  if (!rider || !driver) return null;
  const booking = plainBooking({ riderId: rider.id, vehicleType, pickup, dropoff });
  const { durationMin } = booking.trip;
  // Counts minutes from the creation of the ride, which lies `agoMs` before the service's present
  // time. With a trip of 20 minutes, the ride starts at minute 6, arrives at 26 and is completed
  // at 27.
  const at = (minutes: number) => timeText(now() - agoMs + minutes * 60_000);
  // Must stay in the order in which a ride goes through them, and end with the status given below.
  const steps = ['SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF', 'COMPLETED'] as const;
  return addRide(booking, {
    status: 'COMPLETED',
    statusHistory: steps.map((status) => ({ status })),
    driverId: driver.id,
    createdAt: at(0),
    acceptedAt: at(1),
    arrivedAt: at(5),
    startedAt: at(6),
    arrivedDropoffAt: at(6 + durationMin),
    paymentSummaryReadyAt: at(6 + durationMin),
    completedAt: at(7 + durationMin),
  });
}
