/*
 * Checks which texts a screen reader gets while a rider's ride moves through its steps. Changes go
 * into the ride store, a small component passes the active ride to the announcing hook and draws
 * the notice host, and the test device records what was announced. `said` reads that record from a
 * shared counter, so each call consumes the texts that the next one no longer sees. The store, the
 * notices, the device record and the counter therefore have to be cleared together before a test.
 */
import { beforeEach, expect, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import { appIs } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import { RideNoticeHost } from '../display/RideNoticeHost';
import type { Ride } from '../record/ride';
import { aPriceSummary, aRide } from '../record/testRides';
import { useRideStore } from '../store/rideStore';
import { useRideNoticeStore } from './rideNoticeStore';
import { useRideAnnouncements } from './useRideAnnouncements';

/**
 * Hook and notice host run side by side because both can speak: the hook tells the steps, the host
 * tells the notices, and a change must not be told twice.
 */
function Companion() {
  useRideAnnouncements(useRideStore((state) => state.activeRide));
  return <RideNoticeHost />;
}

/**
 * `driverId` and `driver` change together: the hook recognises another driver by the id, but reads
 * name and plate from the record.
 */
const hung = { driverId: 'hung', driver: { id: 'hung', name: 'Trần Văn Hùng', licensePlate: '59X3-123.45' } };
const lan = { driverId: 'lan', driver: { id: 'lan', name: 'Lê Thị Lan', licensePlate: '59C1-678.90' } };

/** Newer records of the current ride arrive at the same time. */
const hear = (...changes: Partial<Ride>[]) =>
  act(async () => {
    for (const change of changes) {
      // The store is read again for each change, so that a later record builds on the ride as it
      // is by then. All changes share one `act`, so the hook sees them as one update.
      const { activeRide, takeRecord } = useRideStore.getState();
      takeRecord({ ...aRide(activeRide ?? {}), ...change });
    }
  });
const follow = (ride: Ride | null) => act(async () => useRideStore.setState({ activeRide: ride }));

let heard = 0;
/** What has been announced since the last call. */
const said = () => {
  // With two texts already read, `heard` is 2 and the slice starts at the third.
  const texts = testDevice.records('announcedTexts').slice(heard);
  heard += texts.length;
  return texts.map((text) => text.replace(/\s₫/, ' ₫'));
};

beforeEach(async () => {
  testDevice.reset();
  // Has to restart along with the device record; a leftover count would skip the first texts of
  // the next test.
  heard = 0;
  useRideNoticeStore.getState().reset();
  useRideStore.getState().clear();
});

test('each step of the ride is announced once; positions and repeated records are not', async () => {
  await render(<Companion />);
  await follow(aRide());
  expect(said()).toEqual(['Đang tìm tài xế']);
  await hear({ status: 'ACCEPTED', ...hung });
  expect(said()).toEqual(['Tài xế đang đến đón, Trần Văn Hùng, 59X3-123.45']);
  // Neither the note nor the driver's position is part of the announced subject, which consists of
  // ride id, driver id and step texts.
  await hear({ riderNote: 'Cổng sau' }, { driver: { ...hung.driver, lat: 10.7, lng: 106.7 } } as Partial<Ride>);
  await act(async () => useRideStore.setState({ driverLocation: { lat: 10.7, lng: 106.7, heading: null } }));
  expect(said()).toEqual([]);
  await hear({ status: 'ARRIVED' });
  expect(said()).toEqual(['Tài xế đã đến điểm đón, Trần Văn Hùng, 59X3-123.45']);
  await hear({ status: 'ON_RIDE' });
  await hear({ status: 'ARRIVED_DROPOFF' });
  expect(said()).toEqual(['Chuyến đi đang diễn ra', 'Đã đến điểm trả khách']);
  const paymentSummaryReadyAt = '2026-01-31T02:00:00.000Z';
  await hear({ paymentSummaryReadyAt });
  // The amount is one of the step texts, so a new total of 57.000 changes the subject and is
  // announced again.
  await hear({ priceSummary: aPriceSummary({ customerPaysTotalVnd: 57_000 }) });
  await hear({ status: 'COMPLETED' });
  expect(said()).toEqual(['Thanh toán, 52.000 ₫, Tiền mặt', 'Thanh toán, 57.000 ₫, Tiền mặt', 'Chuyến đi hoàn thành']);
});

test('a cancellation by the driver is only told by the notice, and the next driver is announced', async () => {
  await render(<Companion />);
  await follow(aRide({ status: 'ACCEPTED', ...hung }));
  // Discards the announcement of the first driver, so that the next check sees only what follows.
  said();
  await hear({ status: 'SEARCHING', driverId: null, driver: null });
  expect(said()).toEqual(['Đang tìm tài xế khác.']);
  // A notice whose key starts with this ride's id silences the hook, so the rematch notice must be
  // gone before the next driver can be announced.
  await hear({ status: 'ACCEPTED', ...lan });
  expect(said()).toEqual(['Tài xế đang đến đón, Lê Thị Lan, 59C1-678.90']);
});

test('of several changes at once or behind another app, only the last is announced; after a start, the current step', async () => {
  // The ride is in the store before the first render, as when the app starts during a ride.
  await follow(aRide({ status: 'ACCEPTED', ...hung }));
  await render(<Companion />);
  expect(said()).toEqual(['Tài xế đang đến đón, Trần Văn Hùng, 59X3-123.45']);
  await hear({ status: 'ARRIVED' }, { status: 'ON_RIDE' });
  expect(said()).toEqual(['Chuyến đi đang diễn ra']);
  await appIs('background');
  await hear({ status: 'ARRIVED_DROPOFF' });
  await hear({ status: 'COMPLETED' });
  expect(said()).toEqual([]);
  await appIs('active');
  expect(said()).toEqual(['Chuyến đi hoàn thành']);
  await appIs('background');
  await appIs('active');
  // Covers two cases with one check: returning to the app repeats nothing, and a reserved ride has
  // no step to announce.
  await follow(aRide({ id: 'reserved', status: 'RESERVED' }));
  expect(said()).toEqual([]);
});
