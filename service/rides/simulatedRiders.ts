// Riders without a phone. A test or a developer makes them, and has them book.
import { z } from 'zod';
import { type Account, accountById, createAccount, findAccount } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { phone } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { allDrivers, driverOf } from '../drivers.ts';
import { vehicleKey } from '../vehicles.ts';
import { startSearch } from './dispatch.ts';
import { plainBooking } from './plainBooking.ts';
import { addRide, type Place } from './ride.ts';
import { planReservation } from './schedule.ts';

const HALF_HOUR_MS = 30 * 60_000;

const NAMES = [
  'Nguyễn Thị Thuỳ Dương',
  'Trần Quốc Toản',
  'Phạm Hoàng Bảo Ngọc',
  'Lê Văn Đức',
  'Công Tằng Tôn Nữ Hoàng Phương Thảo Nguyên',
  'Đỗ Khánh Linh',
];
const TRIPS: [from: Place, to: Place][] = [
  [
    { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' },
    { lat: 10.81338, lng: 106.66524, address: 'Ga quốc nội, Sân bay Tân Sơn Nhất' },
  ],
  [
    { lat: 10.77995, lng: 106.69995, address: 'Bưu điện Trung tâm Sài Gòn, 2 Công xã Paris, Phường Bến Nghé, Quận 1' },
    { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh, 28 Võ Văn Tần, Quận 3' },
  ],
  [
    { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh, 28 Võ Văn Tần, Quận 3' },
    { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' },
  ],
];

/**
 * Goes up by one per customer and is never lowered here. The phone number, the default name and
 * the trip all follow from it.
 */
const state = keep('simulatedRiders', () => ({ count: 0 }));

const customers = z.strictObject({
  /** The driver whose customers they are. Without it, the first driver who is online. */
  driver: phone.optional(),
  books: z.enum(['now', 'later', 'nothing']).default('now'),
  /** Without it, the driver's own kind. */
  vehicleType: vehicleKey.optional(),
  name: z.string().nullable().optional(),
  times: z.number().int().min(1).max(100).default(1),
});

export const simulatedRiders: Resource = {
  routes({ local }) {
    local.post('/__local/customers', { body: customers }, ({ body }) => {
      // A phone number that matches no driver ends in a 404; it does not fall back to a driver who
      // is online.
      const driver = body.driver ? findAccount('driver', body.driver) : firstDriverOnline();
      if (!driver) refuse(404, body.driver ? `There is no driver ${body.driver}.` : 'No driver is online.');
      // Each round makes a new rider, so `times: 3` gives three riders with at most one ride each.
      // With `books: 'nothing'` the `rideId` is null.
      return Array.from({ length: body.times }, () => {
        const rider = newCustomer(driver, body.name);
        const ride = body.books === 'nothing' ? null : book(rider, driver, body);
        return { riderId: rider.id, rideId: ride?.id ?? null };
      });
    });
  },
};

/**
 * Takes the first match in the order of `allDrivers`, and returns null if nobody is online.
 */
function firstDriverOnline(): Account | null {
  const driver = allDrivers().find(({ isOnline }) => isOnline);
  return driver ? accountById(driver.accountId) : null;
}

/** A rider who has registered with the driver's code. */
function newCustomer(driver: Account, name: string | null | undefined): Account {
  // Takes the number before raising the count: the first customer gets 0, thus the phone number
  // 0998000000 and the first name. Number 6 starts the six names again.
  const number = state.count++;
  // A missing name and a null name differ: without one the customer gets a name from the list,
  // while null is passed on as null. `referrerId` ties the rider to the driver.
  return createAccount('rider', `0998${String(number).padStart(6, '0')}`, {
    name: name === undefined ? NAMES[number % NAMES.length] : name,
    referrerId: driver.id,
  });
}

function book(rider: Account, driver: Account, { books, vehicleType }: z.infer<typeof customers>) {
  // `newCustomer` has already raised the count, so the first customer, with count 1, gets the
  // second trip.
  const [pickup, dropoff] = TRIPS[state.count % TRIPS.length];
  // Adds six half hours and rounds up to a full one. At 10:10 that is 20.33 + 6, rounded up to 27
  // half hours, so 13:30; at exactly 10:00 it is 13:00. The result is at least three hours ahead
  // and less than three and a half.
  const inThreeHours = Math.ceil(now() / HALF_HOUR_MS + 6) * HALF_HOUR_MS;
  const ride = addRide(
    plainBooking({
      riderId: rider.id,
      vehicleType: vehicleType ?? driverOf(driver).vehicleType,
      pickup,
      dropoff,
      scheduledAt: books === 'later' ? timeText(inThreeHours) : null,
    }),
  );
  // A reservation is handed to the schedule; only a ride for now starts its search at once. Both
  // need the ride that `addRide` returned.
  if (books === 'later') planReservation(ride);
  else startSearch(ride);
  return ride;
}
