/*
 * Checks the pure functions behind the ride details: rows of route, money and metadata, durations,
 * the cancel button and access to the contract. Rides come from aRide with just the fields that
 * matter to a case, and rows are mostly compared as "label: value" strings in their order on the
 * page. The expected texts are the Vietnamese ones the user reads, so a change of wording has to
 * be made here too.
 */
import { expect, test } from '@jest/globals';
import type { UserRole } from '@/core/config/appVariant';
import type { Ride } from '@/rides/record/ride';
import { aPriceSummary, aRide } from '@/rides/record/testRides';
import { type CancelControl, cancelControl } from './cancelControl';
import { rideDropoffHistoryRows } from './dropoffHistory';
import { hasTransportContract } from './hasTransportContract';
import { driverMoneyRows, metadataRows, riderPaymentRows, routeRows, type TripRow } from './tripDetailsRows';
import { formatRideDuration } from './tripDetailsTexts';

const at = (address: string) => ({ address, lat: 10.77, lng: 106.7 });
/**
 * Change n leads from "Nơi n" to "Nơi n + 1", so a chain of changes fits together. The last
 * argument replaces single fields to make an entry incomplete.
 */
const change = (changeNumber: number, more = {}) => ({
  changeNumber,
  changedAt: '2026-02-01T01:00:00.000Z',
  previous: at(`Nơi ${changeNumber}`),
  next: at(`Nơi ${changeNumber + 1}`),
  ...more,
});

// The count decides what is shown. With count 2, changes 3, 1, 2 are sorted and the third is
// dropped. With count 3, the blank address and the null latitude remove changes 1 and 3, yet the
// first row still says 3. An unreadable list costs the former places but not the count.
test.each<[string, unknown, unknown, string[]]>([
  ['no change', [change(1)], 0, []],
  ['no count', [change(1)], undefined, []],
  ['half a change', [change(1)], 1.5, []],
  ['one change', [change(1)], 1, ['Số lần đổi điểm đến: 1', 'Điểm đến cũ: Nơi 1']],
  [
    'changes in disorder, one of them not counted yet',
    [change(3), change(1), change(2)],
    2,
    ['Số lần đổi điểm đến: 2', 'Điểm đến cũ 1: Nơi 1', 'Điểm đến cũ 2: Nơi 2'],
  ],
  [
    'changes that lack something',
    [change(1, { previous: at(' ') }), change(2), change(3, { next: { ...at('Nơi 4'), lat: null } }), null],
    3,
    ['Số lần đổi điểm đến: 3', 'Điểm đến cũ 2: Nơi 2'],
  ],
  ['no list', 'none', 2, ['Số lần đổi điểm đến: 2']],
])('former drop-offs: %s', (_name, history, count, rows) => {
  expect(rideDropoffHistoryRows(history, count).map((row) => row.join(': '))).toEqual(rows);
});

// Minutes are rounded, with a minimum of one: 20 seconds round to 0 and become 1, and 89 minutes
// 40 seconds round to 90, which is 1 hour 30.
test.each([
  ['00:00:20', '1 phút'],
  ['01:29:40', '1 giờ 30 phút'],
  ['02:00:00', '2 giờ'],
  [null, ''],
])('a ride that ends after %s took "%s"', (end, text) => {
  // A null end is passed on as null instead of being built into a date string.
  expect(formatRideDuration('2026-02-01T00:00:00Z', end && `2026-02-01T${end}Z`)).toBe(text);
});

test('a ride that ends before it began has no duration', () => {
  // The difference is minus one hour, which is treated like an unknown duration.
  expect(formatRideDuration('2026-02-01T00:00:00Z', '2026-01-31T23:00:00Z')).toBe('');
});

/**
 * Formatted amounts can hold no-break spaces; they become plain ones so that the expected strings
 * can be typed normally.
 */
const read = (rows: TripRow[]) => rows.map(({ label, value }) => `${label}: ${value.replaceAll('\u00A0', ' ')}`);

test('a rider reads what they paid: the discount, the changed route, and the rest that the wallet left', () => {
  // The amounts add up: 60,000 − 8,000 + 5,000 + 10,000 = 67,000, of which the wallet pays 50,000
  // and cash 17,000. As there is a discount, the fare row shows the list price.
  const priceSummary = aPriceSummary({
    routeFareListVnd: 60_000,
    discountVnd: 8_000,
    dropoffChangeFeeTotalVnd: 5_000,
    displayFees: [{ id: 'toll', label: 'Phí cầu đường', kind: 'PASS_THROUGH', amountVnd: 10_000 }],
    customerPaysTotalVnd: 67_000,
    walletPaidVnd: 50_000,
    cashDueVnd: 17_000,
  });
  const ride = aRide({ status: 'COMPLETED', paymentMethod: 'REFERRAL_WALLET', priceSummary });
  expect(read(riderPaymentRows(ride))).toEqual([
    'Cước chuyến: 60.000 ₫',
    'Ưu đãi: −8.000 ₫',
    'Phí đổi điểm đến: 5.000 ₫',
    'Phí cầu đường: 10.000 ₫',
    'Thanh toán: 67.000 ₫',
    'Phương thức: Ví thưởng + tiền mặt',
    'Ví thưởng: 50.000 ₫',
    'Tiền mặt: 17.000 ₫',
  ]);
});

test('amounts that an old ride lacks are shown as "—", not as zero', () => {
  // Without a price summary the total still comes from the ride's own field, which is a string
  // here; the fare has no such substitute and becomes a dash.
  const ride = aRide({ status: 'COMPLETED', paymentMethod: 'WALLET', priceSummary: null, customerPaysTotal: '45000' });
  expect(read(riderPaymentRows(ride))).toEqual(['Cước chuyến: —', 'Thanh toán: 45.000 ₫', 'Phương thức: MoMo']);
  expect(read(driverMoneyRows(ride))).toEqual([
    'Cước chuyến: —',
    'Thuế + phí vận hành: —',
    'Tổng chuyến: —',
    'Tài xế nhận: —',
  ]);
  // With this flag there are no rows at all, rather than a column of dashes.
  expect(driverMoneyRows({ ...ride, historyDetailsUnavailable: true })).toEqual([]);
});

test('each side reads who cancelled a reservation, and what it costs or brings them', () => {
  // The fee is a string and the compensation a number, so both forms are covered. Each reader gets
  // just the amount that concerns them.
  const ride = aRide({
    status: 'CANCELLED',
    scheduledAt: '2026-02-01T01:00:00.000Z',
    cancelledBy: 'RIDER',
    cancelReason: 'Khách hủy lịch đặt trước',
    cancelFee: '12000',
    driverCancelCompensation: 9_000,
  });
  // Skips the ride code and the time, which metadataRows puts first; a new row ahead of them would
  // break this.
  const [, , ...forRider] = read(metadataRows(ride, 'rider'));
  expect(forRider).toEqual([
    'Trạng thái: Đã hủy lịch đặt trước',
    'Người hủy: Bạn đã huỷ chuyến.',
    'Lý do hủy: Khách hủy lịch đặt trước',
    'Phí hủy: 12.000 ₫',
    'Dịch vụ: Xe máy',
  ]);
  const forDriver = read(metadataRows(ride, 'driver'));
  expect(forDriver).toContain('Người hủy: Khách hàng đã huỷ chuyến.');
  expect(forDriver).toContain('Bù do khách hủy: 9.000 ₫');
  // The driver's compensation for a cancelled ride is in the metadata rows, so the money rows stay
  // empty.
  expect(driverMoneyRows(ride)).toEqual([]);
});

// The stop alone would make the last place "Điểm đến 2", but a changed drop-off takes precedence
// and makes it "Điểm đến mới". Its empty address is replaced by the text for an unknown place.
test('a ride with a stop whose drop-off was changed names all its places in order', () => {
  const ride = aRide({
    intermediateDestinationAddress: 'Nhà thờ',
    dropoffChangeCount: 1,
    dropoffChangeHistory: [change(1)],
    dropoffAddress: '',
  });
  expect(routeRows(ride).map(({ label }) => label)).toEqual([
    'Điểm đón',
    'Điểm đến 1',
    'Số lần đổi điểm đến',
    'Điểm đến cũ',
    'Điểm đến mới',
  ]);
  expect(routeRows(ride).at(-1)?.value).toBe('Chưa xác định');
});

const scheduledAt = '2026-02-01T01:00:00.000Z';
/**
 * Expected wherever a running ride may be cancelled from its own screen.
 */
const HAND_BACK: CancelControl = { label: 'Huỷ chuyến', returnsToRide: true };

// The second object says whether the details were opened from the ride's screen and whether that
// screen allowed cancelling. A driver needs both: leaving out "allowed" gives null even in a
// status that can be cancelled. A rider's reservation needs neither, but the origin decides
// whether the ride's screen or this page cancels it.
test.each<[string, UserRole, Partial<Ride>, { fromRide?: boolean; allowed?: boolean }, CancelControl | null]>([
  ['a running ride, from its screen', 'rider', { status: 'ACCEPTED' }, { fromRide: true }, HAND_BACK],
  ['a running ride, from elsewhere', 'rider', { status: 'ACCEPTED' }, {}, null],
  ['a trip under way', 'rider', { status: 'ON_RIDE' }, { fromRide: true }, null],
  [
    'a reservation, from its screen',
    'rider',
    { status: 'RESERVED', scheduledAt },
    { fromRide: true },
    { label: 'Hủy lịch', returnsToRide: true },
  ],
  [
    'a reservation, from elsewhere',
    'rider',
    { status: 'SEARCHING', scheduledAt },
    {},
    { label: 'Hủy lịch', returnsToRide: false },
  ],
  ['their ride', 'driver', { status: 'ARRIVED' }, { fromRide: true, allowed: true }, HAND_BACK],
  ['their ride, which they may not cancel', 'driver', { status: 'ARRIVED' }, { fromRide: true }, null],
  ['a reservation, from elsewhere', 'driver', { status: 'RESERVED', scheduledAt }, { allowed: true }, null],
])('cancelling %s as a %s', (_name, role, fields, { fromRide, allowed }, control) => {
  const ride = aRide(fields);
  // Undefined cannot equal the ride's id, so it stands for details opened from elsewhere.
  const sourceRideId = fromRide ? ride.id : undefined;
  expect(cancelControl({ role, ride, sourceRideId, cancellationAllowed: allowed })).toEqual(control);
});

test.each<[string, UserRole, Partial<Ride>, boolean]>([
  ['a motorbike ride', 'rider', { vehicleType: 'BIKE_PLUS', status: 'COMPLETED' }, false],
  ['a car ride that is over', 'rider', { status: 'COMPLETED' }, true],
  ['a car ride that is over', 'driver', { status: 'COMPLETED' }, false],
  ['a car ride under way', 'driver', { status: 'ON_RIDE' }, true],
  ['a car ride that no driver accepted', 'rider', { status: 'CANCELLED', acceptedAt: null }, false],
])('the contract of %s, for a %s', (_name, reader, fields, isShown) => {
  // The fields of the case come last, so they can override the accepted car ride set up here, as
  // acceptedAt: null does.
  const ride = aRide({ vehicleType: 'CAR_GAS_4', acceptedAt: scheduledAt, driver: { id: 'driver-1' }, ...fields });
  expect(hasTransportContract(ride, reader)).toBe(isShown);
});
