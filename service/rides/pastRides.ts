// Finished rides: those that the first accounts start with, and as many more as a test asks for.
import { z } from 'zod';
import { BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, findAccount, RIDER_PHONE } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { phone } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { rebuildContract } from './contract.ts';
import { plainBooking } from './plainBooking.ts';
import { addRide, type Place, type Ride } from './ride.ts';
import { rideOverrides } from './rideView.ts';
import { rateDriver } from './settling.ts';

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
const POST_OFFICE = { lat: 10.77995, lng: 106.69995, address: 'Bưu điện Trung tâm Sài Gòn, Quận 1' };
const BEN_THANH = { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' };
const AIRPORT = { lat: 10.81338, lng: 106.66524, address: 'Ga quốc nội, Sân bay Tân Sơn Nhất' };
const LONG_ADDRESS = {
  lat: 10.7731,
  lng: 106.7043,
  address:
    'Hẻm 178/12/5A đường Nguyễn Thị Minh Khai nối dài, Phường Võ Thị Sáu, Quận 3, Thành phố Hồ Chí Minh, Việt Nam',
};

/**
 * The list gives both the PastKind type and the values that the request schema accepts. A new kind
 * also needs its own case in makeKind.
 */
const PAST_KINDS = ['completed', 'cancelled', 'flatPrices', 'withoutDetails', 'oldContract'] as const;
export type PastKind = (typeof PAST_KINDS)[number];

const pastRidesWanted = z.strictObject({
  count: z.number().int().positive().max(5_000).default(1),
  /** The rides take these kinds in turn, beginning with the latest ride. */
  kinds: z.array(z.enum(PAST_KINDS)).min(1).default(['completed']),
  rider: phone.default(RIDER_PHONE),
});

export const pastRides: Resource = {
  seed() {
    // The older ride goes in first, because the lists by account keep the order of adding and are
    // read as latest last.
    const toAirport = addPastRide({ car: true, pickup: POST_OFFICE, dropoff: AIRPORT, agoMs: 9 * DAY_MS });
    rateDriver(toAirport, { liked: true, tags: ['Tài xế thân thiện'], comment: null });
    addPastRide({ car: false, pickup: BEN_THANH, dropoff: POST_OFFICE, agoMs: 2 * DAY_MS });
  },

  routes({ local }) {
    local.post('/__local/past-rides', { body: pastRidesWanted }, ({ body: { count, kinds, rider } }) =>
      Array.from({ length: count }, (_, index) => {
        // With the kinds completed and cancelled and a count of 3, the rides become completed,
        // cancelled, completed. The schema demands at least one kind, so the remainder is never
        // taken by zero.
        const kind = kinds[index % kinds.length];
        const car = kind === 'oldContract' || index % 2 === 1;
        const [pickup, dropoff] = index % 3 === 0 ? [LONG_ADDRESS, AIRPORT] : [BEN_THANH, POST_OFFICE];
        // Index 0 is created 24 hours ago, index 1 44 hours ago and index 2 64 hours ago. The
        // distinct times give the history, which sorts by createdAt, a definite order.
        const ride = addPastRide({ car, pickup, dropoff, agoMs: DAY_MS + index * 20 * HOUR_MS, rider });
        // Changes the stored record itself and sets overrides by its id, so the ride has to be
        // added first.
        makeKind(ride, kind);
        return ride.id;
      }),
    );
  },
};

interface PastRide {
  car: boolean;
  pickup: Place;
  dropoff: Place;
  agoMs: number;
  rider?: string;
}

/**
 * Adds a ride that is over from the beginning. The status passed to addRide replaces the one it
 * would choose, so the ride never enters the lists of open rides. As setStatus is not involved,
 * the followers of rides are not called.
 */
function addPastRide({ car, pickup, dropoff, agoMs, rider = RIDER_PHONE }: PastRide): Ride {
  const riderId = accountId('rider', rider);
  const driverId = accountId('driver', car ? CAR_DRIVER_PHONE : BIKE_DRIVER_PHONE);
  const booking = plainBooking({ riderId, vehicleType: car ? 'CAR_GAS_4' : 'BIKE', pickup, dropoff });
  const { durationMin } = booking.trip;
  // Counts minutes from the creation of the ride. With a trip of 12 minutes, the drop-off is
  // reached at minute 18 and the ride is completed at minute 19.
  const at = (minutes: number) => timeText(now() - agoMs + minutes * 60_000);
  const steps = ['SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF', 'COMPLETED'] as const;
  return addRide(booking, {
    status: 'COMPLETED',
    statusHistory: steps.map((status) => ({ status })),
    driverId,
    createdAt: at(0),
    acceptedAt: at(1),
    arrivedAt: at(5),
    startedAt: at(6),
    arrivedDropoffAt: at(6 + durationMin),
    paymentSummaryReadyAt: at(6 + durationMin),
    completedAt: at(7 + durationMin),
  });
}

const accountId = (role: 'rider' | 'driver', number: string) =>
  findAccount(role, number)?.id ?? refuse(404, `There is no ${role} ${number}.`);

function makeKind(ride: Ride, kind: PastKind) {
  switch (kind) {
    case 'cancelled': {
      const atPickup = ['SEARCHING', 'ACCEPTED', 'ARRIVED', 'CANCELLED'] as const;
      // Turns the finished ride into one cancelled at the pickup. The new values are all read
      // before Object.assign writes any, so cancelledAt still gets the old startedAt, minute 6,
      // although startedAt itself becomes null.
      Object.assign(ride, {
        status: 'CANCELLED',
        statusHistory: atPickup.map((status) => ({ status })),
        cancelledBy: 'RIDER',
        cancelReason: 'Tôi đổi kế hoạch',
        cancelledAt: ride.startedAt,
        startedAt: null,
        arrivedDropoffAt: null,
        paymentSummaryReadyAt: null,
        completedAt: null,
      });
      return rideOverrides.rides.set(ride.id, { cancelFee: 10_000, driverCancelCompensation: 8_000 });
    }
    case 'flatPrices': // an old record, without a summary and with amounts as texts
      return rideOverrides.rides.set(ride.id, { priceSummary: null, customerPaysTotal: '48000' });
    case 'withoutDetails':
      return rideOverrides.rides.set(ride.id, {
        priceSummary: null,
        settlement: null,
        distanceKm: null,
        pickupAddress: '',
        dropoffAddress: '',
        historyDetailsUnavailable: true,
      });
    case 'oldContract':
      return rebuildContract(ride.id);
    // Nothing to do, since addPastRide has already made a completed ride.
    case 'completed':
  }
}
