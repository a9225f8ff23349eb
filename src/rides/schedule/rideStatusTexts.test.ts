/*
 * The tests fix the exact Vietnamese texts that riders and drivers read about a ride, by status,
 * by who holds it and by whether it is scheduled. Further tests cover list labels and dates, the
 * schedules on a driver's home, invitations and the format of deductions. The status texts get a
 * fixed `now`, so they do not depend on the clock of the machine.
 */
import { expect, test } from '@jest/globals';
import type { Ride, RideStatus } from '../record/ride';
import { aRide } from '../record/testRides';
import {
  getDriverCustomerRideStatusCopy,
  getScheduledRiderStatusCopy,
  isScheduledInvitation,
  rideActivityDateCaption,
  rideActivityLabel,
} from './rideStatusTexts';
import { driverHomeSchedules, formatTripDeduction, tripSectionTitle } from './tripTexts';

/**
 * The pickup is only 15 minutes after `now` but falls on the next calendar day at +07:00, which is
 * why `T` says "ngày mai" (tomorrow).
 */
const now = new Date('2026-01-31T23:55:00+07:00');
const scheduledAt = '2026-02-01T00:10:00+07:00';
const T = 'Đón lúc 00:10 ngày mai';
const waiting = { scheduledEligibilityWaiting: true };

// Each row gives the title and the full second line, or null for a ride that has ended. The third
// row shows that waiting wins over the driver: the line about the accepted schedule disappears.
test.each<[RideStatus, Partial<Ride>, [string, string] | null]>([
  ['RESERVED', {}, ['Đặt trước', `${T} · Đang chờ tài xế nhận lịch`]],
  ['RESERVED', { driverId: 'd1' }, ['Đặt trước', `${T} · Tài xế đã nhận lịch`]],
  ['RESERVED', { driverId: 'd1', ...waiting }, ['Lịch đón đang chờ xử lý', T]],
  ['SEARCHING', {}, ['Đang tìm tài xế', T]],
  ['ACCEPTED', { driverId: 'd1' }, ['Tài xế đang tới', `${T} · Tài xế đang di chuyển tới điểm đón`]],
  ['ARRIVED', { driverId: 'd1' }, ['Tài xế đã tới', `${T} · Tài xế đang chờ bạn tại điểm đón`]],
  ['ON_RIDE', { driverId: 'd1' }, ['Đang di chuyển', `${T} · Đang chở bạn tới điểm đến`]],
  ['ARRIVED_DROPOFF', { driverId: 'd1' }, ['Đã tới điểm trả', `${T} · Đang xác nhận thanh toán`]],
  ['COMPLETED', { driverId: 'd1' }, null],
  ['CANCELLED', {}, null],
])('a scheduled ride %s %j for its rider', (status, fields, copy) => {
  const ride = aRide({ status, scheduledAt, ...fields });
  // `copy &&` passes a null row through, so the ended rides expect null itself.
  expect(getScheduledRiderStatusCopy(ride, now)).toEqual(copy && { title: copy[0], meta: copy[1] });
  // Without a pickup time there is no scheduled text, whatever the status.
  expect(getScheduledRiderStatusCopy({ ...ride, scheduledAt: null }, now)).toBeNull();
});

// Texts are written as "title|meta", and '' stands for null. The ride belongs to d1 in each row.
// That explains the empty scheduled SEARCHING pair: such a ride has a text only while it has no
// driver. RESERVED is empty when booked for now, since only scheduled rides have a text for it.
test.each<[RideStatus, [own: string, others: string], [own: string, others: string]]>([
  // for the driver who holds the ride, and for another; booked for now, and scheduled
  ['RESERVED', ['', ''], [`Đặt trước|${T} · Đã nhận lịch`, `Đặt trước|${T} · Đã có tài xế`]],
  ['SEARCHING', ['Đang tìm tài xế|Khách đang đặt xe ngay', 'Đang tìm tài xế|Khách đang đặt xe ngay'], ['', '']],
  [
    'ACCEPTED',
    ['Bạn đang tới đón|Đang di chuyển tới điểm đón', 'Đã ghép tài xế khác|Khách đang có chuyến với tài xế khác'],
    [`Bạn đang tới đón|${T} · Di chuyển tới điểm đón`, `Đã ghép tài xế khác|${T}`],
  ],
  [
    'ARRIVED',
    ['Chờ chở khách|Đang chờ khách lên xe', 'Tài xế đã tới đón|Khách đang lên xe'],
    [`Chờ chở khách|${T} · Đang chờ khách lên xe`, `Tài xế đã tới đón|${T}`],
  ],
  [
    'ON_RIDE',
    ['Đang chở khách|Đang di chuyển tới điểm đến', 'Đang di chuyển|Khách đang trên chuyến'],
    [`Đang chở khách|${T} · Đang tới điểm đến`, `Đang di chuyển|${T}`],
  ],
  [
    'ARRIVED_DROPOFF',
    ['Đã tới điểm trả|Chờ hoàn tất chuyến', 'Đã tới điểm trả|Chờ hoàn tất chuyến'],
    [`Đã tới điểm trả|${T} · Chờ hoàn tất chuyến`, `Đã tới điểm trả|${T} · Chờ hoàn tất chuyến`],
  ],
  ['COMPLETED', ['', ''], ['', '']],
  ['CANCELLED', ['', ''], ['', '']],
])('a customer’s ride %s for a driver', (status, forNow, scheduled) => {
  // Reads the same ride as its holder d1 and then as d2, in the order of the pairs in the table.
  const read = (ride: Ride) =>
    ['d1', 'd2'].map((driverId) => {
      const copy = getDriverCustomerRideStatusCopy(ride, driverId, now);
      return copy ? `${copy.title}|${copy.meta}` : '';
    });
  expect(read(aRide({ status, driverId: 'd1' }))).toEqual(forNow);
  expect(read(aRide({ status, driverId: 'd1', scheduledAt }))).toEqual(scheduled);
});

test('for a driver: a reservation without a driver, and one that waits for eligibility', () => {
  const read = (fields: Partial<Ride>) => getDriverCustomerRideStatusCopy(aRide({ scheduledAt, ...fields }), 'd1', now);
  // Neither ride has a driver, so both read as an open reservation, and the second line is the
  // pickup time alone.
  expect([read({ status: 'RESERVED' }), read({ status: 'SEARCHING' })]).toEqual([
    { title: 'Đặt trước', meta: T },
    { title: 'Đặt trước', meta: T },
  ]);
  // For the holder, waiting changes the title but keeps the detail, unlike the rider's text, which
  // drops it.
  expect(read({ status: 'RESERVED', driverId: 'd1', ...waiting })).toEqual({
    title: 'Lịch đón đang chờ xử lý',
    meta: `${T} · Đã nhận lịch`,
  });
  // If the driver's own id is not known yet, no ride is theirs, not even one without a driver.
  expect(getDriverCustomerRideStatusCopy(aRide({ status: 'ACCEPTED' }), undefined, now)?.title).toBe(
    'Đã ghép tài xế khác',
  );
});

// The rows show which field wins. Waiting beats the activity status for both roles; after that the
// activity status decides for the driver and is ignored for the rider. 'NEWER' stands for a value
// that this app does not know: the driver gets null rather than undefined, and the rider still
// gets the label of the reservation.
test.each<[Partial<Ride>, string | null, string | null]>([
  // ride → label for the driver, for the rider
  [{ status: 'RESERVED', ...waiting, activityStatus: 'TAKEN' }, 'Lịch đón đang chờ xử lý', 'Lịch đón đang chờ xử lý'],
  [{ status: 'RESERVED' }, 'Đặt trước', 'Đặt trước'],
  [{ status: 'RESERVED', scheduledPhase: 'OWNER_LOCKED' }, 'Chuyến nối', 'Đặt trước'],
  [{ status: 'SEARCHING', activityStatus: 'DECLINED' }, 'Đã bỏ qua', null],
  [{ status: 'CANCELLED', activityStatus: 'EXPIRED' }, 'Lời mời đã hết hạn', null],
  [{ status: 'RESERVED', activityStatus: 'NEWER' as never }, null, 'Đặt trước'],
  [{ status: 'COMPLETED' }, null, null],
])('in a list %j reads "%s" for the driver and "%s" for the rider', (fields, forDriver, forRider) => {
  const ride = aRide(fields);
  expect([rideActivityLabel(ride), rideActivityLabel(ride, 'rider')]).toEqual([forDriver, forRider]);
});

test('lists show the end of a ride; without one, its pickup time; without that, its booking', () => {
  // These times lie on both sides of midnight at +07:00: 16:59 UTC is 23:59 on 31 January and
  // 17:01 UTC is 00:01 on 1 February. A caption built in UTC would show the wrong day.
  const createdAt = '2026-01-31T16:59:00.000Z';
  const completedAt = '2026-01-31T17:01:00.000Z';
  expect(rideActivityDateCaption(aRide({ createdAt }))).toBe('23:59 31/01/2026');
  expect(rideActivityDateCaption(aRide({ createdAt, scheduledAt, completedAt }))).toBe('00:01 01/02/2026');
  // This ride has no end time, so its planned pickup is shown, with a prefix that says it was only
  // expected.
  const cancelled = aRide({ status: 'CANCELLED', createdAt, scheduledAt });
  expect(rideActivityDateCaption(cancelled)).toBe('Giờ đón dự kiến · 00:10 01/02/2026');
});

test('a driver’s home lists the reservations that they hold, the next pickup first', () => {
  const held = { status: 'RESERVED', driverId: 'd1', scheduledPhase: 'OWNER_HELD', scheduledAt } as const;
  // The input is out of order on purpose. 'b' and 'a' share a pickup time and 'b' comes first, so
  // a stable sort by time alone would not give the expected order. The last three rides each break
  // one condition: declined, without a driver, or no longer RESERVED.
  const rides = [
    aRide({ ...held, id: 'late', scheduledAt: '2026-02-02T00:10:00+07:00' }),
    aRide({ ...held, id: 'b' }),
    aRide({ ...held, id: 'a', scheduledPhase: 'OWNER_LOCKED', activityStatus: 'RELAY' }),
    aRide({ ...held, id: 'declined', activityStatus: 'DECLINED' }),
    aRide({ ...held, id: 'nobody’s', driverId: null }),
    aRide({ ...held, id: 'running', status: 'ACCEPTED' }),
  ];
  expect(driverHomeSchedules(rides).map(({ id }) => id)).toEqual(['a', 'b', 'late']);
  expect(rides[0].id).toBe('late'); // the list of the caller is not changed
  expect([rides[0], rides[5], aRide()].map(tripSectionTitle)).toEqual([
    'Chuyến lên lịch',
    'Chuyến đang chạy',
    'Chuyến đang chạy',
  ]);
  // An invitation needs the status RESERVED, no driver, the source OWNER and an offer id. The
  // cases after it are a ride already held, one without an offer, and no ride.
  const invitation = aRide({ ...held, driverId: null, source: 'OWNER', offerId: 'o1' });
  expect([invitation, rides[0], { ...invitation, offerId: null }, null].map(isScheduledInvitation)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('a deduction is always written with a minus', () => {
  // The sign of the input does not matter: both 15,000 and -15,000 get the minus. An amount that
  // rounds to 0 has no sign, and NaN becomes a dash. The minus is the typographic character, not a
  // hyphen, and a no-break space precedes the currency sign.
  expect([15_000, -15_000, 0.4, Number.NaN].map(formatTripDeduction)).toEqual([
    '−15.000\u00a0₫',
    '−15.000\u00a0₫',
    '0\u00a0₫',
    '—',
  ]);
});
