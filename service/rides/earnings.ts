// What drivers have earned each day with rides and parcels, and as compensation for cancelled rides.
import { z } from 'zod';
import { vietnamDateKey } from '../../src/core/text/vietnamDay.ts';
import { now } from '../base/clock.ts';
import { day } from '../base/fields.ts';
import type { Resource } from '../base/routes.ts';
import { sharesOf } from '../deliveries/fees.ts';
import { type Order, ordersOf } from '../deliveries/order.ts';
import { type Ride, ridesOf } from './ride.ts';
import { compensationOf, shownSummary } from './rideView.ts';

/**
 * One line in a driver's earnings, whichever of three sources it comes from. Rides and parcels are
 * turned into this common form on each request, merged with the latest first, and then filtered by
 * day, summed and cut into pages. Nothing is stored, so a later reversal of a parcel's settlement
 * also lowers the total of its past day. Days are those of Vietnam, not UTC.
 */
interface Earning {
  id: string;
  kind: 'RIDE' | 'DELIVERY' | 'CANCEL_COMPENSATION';
  occurredAt: string;
  amountVnd: number;
}

const PAGE_SIZE = 20;
const DAY_MS = 86_400_000;

const query = z.strictObject({
  date: day.optional(),
  page: z.coerce.number().int().positive(),
  basis: z.literal('EVENT_DATE'),
});

export const driverEarnings: Resource = {
  routes({ driver }) {
    driver.get('/drivers/me/earnings', { query }, ({ account, query: { date, page } }) => {
      const today = vietnamDateKey(now());
      // The week is the current one even if `date` asks for an older day, so `weekVnd` doesn't
      // move when the driver browses.
      const week = weekOf(today);
      const earned = earningsOf(account.id);
      const on = (...days: string[]) => earned.filter(({ occurredAt }) => days.includes(dayOf(occurredAt)));
      const entries = on(date ?? today);
      // With 45 entries there are 3 pages, and page 2 holds entries 21 to 40. A day without
      // earnings still has one page, and a page past the end is empty.
      return {
        from: week[0],
        today,
        date: date ?? today,
        page,
        totalPages: Math.max(1, Math.ceil(entries.length / PAGE_SIZE)),
        todayVnd: totalOf(on(today)),
        weekVnd: totalOf(on(...week)),
        days: week.map((date) => ({ date })),
        entries: entries.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
      };
    });

    driver.get('/rides/driver/today-earnings', {}, ({ account }) => {
      const today = vietnamDateKey(now());
      const earned = earningsOf(account.id).filter(({ occurredAt }) => dayOf(occurredAt) === today);
      // Counts entries of every kind, parcels and compensations included.
      return { rideCount: earned.length, netVnd: totalOf(earned) };
    });
  },
};

/** Latest first. */
function earningsOf(driverId: string): Earning[] {
  // Keeps only rides that this account drove, and drops those that earned nothing to list.
  const rides = ridesOf(driverId).flatMap((ride) => (ride.driverId === driverId ? (earningOf(ride) ?? []) : []));
  const parcels = ordersOf(driverId).flatMap((order) => earningOfParcel(order) ?? []);
  // Compares the times as text, which equals their order in time as long as all share one ISO
  // format.
  return [...rides, ...parcels].sort((a, b) => b.occurredAt.localeCompare(a.occurredAt));
}

function earningOf(ride: Ride): Earning | null {
  const { id, completedAt, cancelledAt } = ride;
  if (completedAt) {
    // A completed ride is listed even if its net amount is unknown, then with 0.
    return { id, kind: 'RIDE', occurredAt: completedAt, amountVnd: shownSummary(ride).driverNetVnd ?? 0 };
  }
  const amountVnd = compensationOf(ride);
  // A cancelled ride appears only if the driver gets something for it.
  return cancelledAt && amountVnd > 0 ? { id, kind: 'CANCEL_COMPENSATION', occurredAt: cancelledAt, amountVnd } : null;
}

function earningOfParcel(order: Order): Earning | null {
  const { id, settledAt, settlementReversedAt } = order;
  if (settledAt === null || settlementReversedAt !== null) return null;
  return { id, kind: 'DELIVERY', occurredAt: settledAt, amountVnd: sharesOf(order.feeVnd).driverNetVnd };
}

/**
 * A ride that ends at 18:30 UTC belongs to the next day, as it is 01:30 in Vietnam.
 */
const dayOf = (time: string) => vietnamDateKey(Date.parse(time));
const totalOf = (earned: Earning[]) => earned.reduce((sum, { amountVnd }) => sum + amountVnd, 0);

/** The days of the week that `today` is in, Monday first. */
function weekOf(today: string): string[] {
  // Noon UTC with UTC getters keeps the date independent of the server's time zone.
  const noon = Date.parse(`${today}T12:00:00Z`);
  // getUTCDay counts from Sunday as 0. The shift gives Monday 0, Wednesday 2 and Sunday 6, so
  // Sunday closes the week instead of opening it.
  const sinceMonday = (new Date(noon).getUTCDay() + 6) % 7;
  return Array.from({ length: 7 }, (_, index) =>
    new Date(noon + (index - sinceMonday) * DAY_MS).toISOString().slice(0, 10),
  );
}
