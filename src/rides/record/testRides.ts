/*
 * Builders give tests complete, valid records, so that a test states only the fields it is about.
 * Each call makes a new object and spreads the overrides last, so a nested value such as
 * `priceSummary` is replaced whole, not merged. The default amounts agree with each other: 20% of
 * 52,000 is 10,400, which is 1,040 + 9,360, and leaves 41,600 for the driver. Keep such sums
 * consistent when changing a default.
 */
import type { PriceSummary } from './priceSummary';
import type { PlacePoint, Ride } from './ride';

/** For tests: a motorbike ride during the search for a driver. `ride` overrides any field. */
export const aRide = (ride: Partial<Ride> = {}): Ride => ({
  id: '1a2b3c4d-0000-4000-8000-000000000000',
  status: 'SEARCHING',
  riderId: 'rider-1',
  driverId: null,
  pickupLat: 10.7769,
  pickupLng: 106.7009,
  pickupAddress: '1 Lê Lợi, Phường Bến Nghé, Quận 1',
  dropoffLat: 10.8188,
  dropoffLng: 106.6519,
  dropoffAddress: 'Sân bay Tân Sơn Nhất, Tân Bình',
  distanceKm: 8.4,
  vehicleType: 'BIKE',
  paymentMethod: 'CASH',
  createdAt: '2026-01-31T01:30:00.000Z',
  priceSummary: aPriceSummary(),
  ...ride,
});

/** For tests: 52,000 dong in cash, 41,600 of it for the driver. */
export const aPriceSummary = (summary: Partial<PriceSummary> = {}): PriceSummary => ({
  version: 1,
  fareBeforeDiscountVnd: 52_000,
  voucherBaseVnd: 52_000,
  fareListVnd: 52_000,
  fareAmountVnd: 52_000,
  routeFareListVnd: 52_000,
  routeFareAmountVnd: 52_000,
  discountVnd: 0,
  dropoffChangeFeeTotalVnd: 0,
  passThroughTotalVnd: 0,
  otherFeesVnd: 0,
  customerPaysTotalVnd: 52_000,
  walletPaidVnd: 0,
  cashDueVnd: 52_000,
  driverCancellationCompensationVnd: 0,
  programReserveFeeVnd: 1_040,
  operationFeeVnd: 9_360,
  totalFeePercent: 20,
  roundingAdjustmentVnd: 0,
  driverNetVnd: 41_600,
  requiresCashConfirmation: true,
  displayFees: [],
  ...summary,
});

/**
 * A place with a position different from the pickup and drop-off of `aRide`, so tests can tell
 * them apart.
 */
export const aPlace = (place: Partial<PlacePoint> = {}): PlacePoint => ({
  lat: 10.7626,
  lng: 106.6822,
  address: '227 Nguyễn Văn Cừ, Quận 5',
  ...place,
});
