/*
 * Tests how a ride reaches the phone's display outside the app: movement is recorded, a snapshot
 * is built from it and the ride, and snapshots are sent one at a time. Movement is cleared before
 * each test. The sending module keeps what is shown and which ids have ended, so the steps of the
 * last test build on each other.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { rideActivity } from '@/platform/rideActivity';
import type { Ride } from '../record/ride';
import { aRide } from '../record/testRides';
import { endActiveRideActivity, syncActiveRideActivity } from './activeRideActivity';
import { buildActiveRideActivitySnapshot } from './rideActivitySnapshot';
import { clearActiveRideMovement, recordActiveRideMovement, useActiveRideActivityProgressStore } from './rideMovement';

const BEN_THANH = { lat: 10.7725, lng: 106.698 };
/**
 * A degree of latitude is about 111,320 metres, so changing only lat gives a chosen distance.
 */
const metresNorth = (metres: number) => ({ ...BEN_THANH, lat: BEN_THANH.lat + metres / 111_320 });
const movement = () => useActiveRideActivityProgressStore.getState().movement;

beforeEach(() => clearActiveRideMovement());

test('progress begins when the vehicle moves, never falls, and starts again with each leg', () => {
  // The suffix tells legs apart: a new one starts progress again even if ride and status stay the
  // same.
  const sample = { rideId: 'ride-1', status: 'ON_RIDE', phaseKeySuffix: 'destination:Sân bay' } as const;
  const drive = (metres: number, remainingDistanceKm: number, more = {}) => {
    recordActiveRideMovement({ ...sample, position: metresNorth(metres), remainingDistanceKm, ...more });
    return movement()?.progress;
  };
  // 8 of 10 km remain, yet progress is 0 because the vehicle has not been seen moving.
  expect(drive(0, 8, { plannedDistanceKm: 10 })).toBe(0);
  // 23 metres from the start do not count as movement, while 26 do.
  expect(drive(23, 7.9)).toBe(0); // standing at a traffic light
  // Measured against the planned distance: (10 - 7.9) / 10 = 0.21.
  expect(drive(26, 7.9)).toBeCloseTo(0.21);
  // 9 km left would mean 0.1, so the higher value is kept.
  expect(drive(400, 9)).toBeCloseTo(0.21); // a detour
  // Taken at its word, 0 km left would mean full progress.
  expect(drive(500, 0)).toBeCloseTo(0.21); // no distance at all
  // The 5 km would give 0.5, but a sample without a valid position is ignored.
  expect(drive(500, 5, { position: { lat: Number.NaN, lng: 1 } })).toBeCloseTo(0.21);
  expect(drive(500, 3, { phaseKeySuffix: 'destination:Chợ Lớn' })).toBe(0);

  // Clearing for another ride leaves this one alone.
  clearActiveRideMovement('another');
  expect(movement()).toMatchObject({ rideId: 'ride-1', remainingDistanceKm: 3, hasMoved: false });
  clearActiveRideMovement('ride-1');
  expect(movement()).toBeNull();
});

const driver = { id: 'driver-1', name: ' Trần Văn Bình ', licensePlate: '59X3-123.45' };
/**
 * The part after the comma is cut off in the expected texts. While riding, the detail is this
 * stop; at the drop-off it is the final address.
 */
const withStop = { intermediateDestinationAddress: 'Hồ Con Rùa, Quận 3' };

// Each row holds the changes to the ride, then the texts for the rider and for the driver;
// undefined means that there is no snapshot.
test.each<[Partial<Ride>, string | undefined, string | undefined]>([
  [{ status: 'RESERVED' }, undefined, undefined],
  [{ status: 'SEARCHING' }, 'Đang tìm tài xế | Xe máy | 1 Lê Lợi', undefined],
  [
    { status: 'ACCEPTED', driver },
    'Tài xế đang đến đón | Trần Văn Bình • 59X3-123.45 | 1 Lê Lợi',
    'Đang đến đón khách | Khách hàng | 1 Lê Lợi',
  ],
  [
    { status: 'ARRIVED', driver: { ...driver, name: ' ' }, rider: { name: 'An ' } },
    'Tài xế đã đến điểm đón | 59X3-123.45 | 1 Lê Lợi',
    'Chờ chở khách | An | 1 Lê Lợi',
  ],
  [
    { status: 'ON_RIDE', ...withStop },
    'Chuyến đi đang diễn ra | zuvo đang đồng hành cùng bạn | Hồ Con Rùa',
    'Đang chở khách | Khách hàng | Hồ Con Rùa',
  ],
  [
    { status: 'ARRIVED_DROPOFF', ...withStop },
    'Đã đến điểm trả khách | Chuyến đi sắp hoàn tất | Sân bay Tân Sơn Nhất',
    'Đã đến điểm trả khách | Khách hàng | Sân bay Tân Sơn Nhất',
  ],
  [{ status: 'COMPLETED' }, undefined, undefined],
])('%j outside the app', (ride, forRider, forDriver) => {
  const textsFor = (role: 'rider' | 'driver') => {
    const snapshot = buildActiveRideActivitySnapshot(aRide(ride), role, null);
    return snapshot ? `${snapshot.title} | ${snapshot.subtitle} | ${snapshot.detail}` : undefined;
  };
  expect([textsFor('rider'), textsFor('driver')]).toEqual([forRider, forDriver]);
});

test('the vehicle is only shown moving if it has moved on the current leg', () => {
  const ride = aRide({ status: 'ACCEPTED', vehicleType: 'CAR_GAS_4' });
  const moving = {
    rideId: ride.id,
    status: 'ACCEPTED',
    progress: 0.4,
    remainingDistanceKm: 2,
    hasMoved: true,
  } as const;
  const snapshot = (change = {}) => buildActiveRideActivitySnapshot(ride, 'rider', { ...moving, ...change });
  // ACCEPTED is the second of five steps, hence 1 of 4. The 0.4 within the leg travels separately.
  expect(snapshot()).toMatchObject({ vehicleKind: 'car', progress: 1, progressMax: 4, movementProgress: 0.4 });
  // Each change breaks one of the three conditions for showing movement.
  for (const other of [{ rideId: 'other' }, { status: 'ON_RIDE' }, { hasMoved: false }]) {
    expect(snapshot(other)).not.toHaveProperty('showsMovement');
  }
});

test('each change is sent to the phone once, and nothing about rides that have ended', async () => {
  const sync = jest.spyOn(rideActivity, 'sync').mockResolvedValue(true);
  const end = jest.spyOn(rideActivity, 'end').mockResolvedValue(true);
  const snapshot = (id: string, status: Ride['status'] = 'SEARCHING') => {
    const built = buildActiveRideActivitySnapshot(aRide({ id, status }), 'rider', null);
    if (!built) throw new Error('nothing to show');
    return built;
  };

  // Both calls are made before either finishes. The second waits its turn, finds its text already
  // on display and sends nothing.
  await Promise.all([syncActiveRideActivity(snapshot('1')), syncActiveRideActivity(snapshot('1'))]);
  expect(sync).toHaveBeenCalledTimes(1);
  expect(await syncActiveRideActivity(snapshot('1', 'ACCEPTED'), () => false)).toBe(true); // a newer snapshot follows
  // The phone is not called, but '2' now counts as ended, which is why '3' is used below.
  expect(await endActiveRideActivity('2')).toBe(true); // not the one on display
  expect([sync.mock.calls.length, end.mock.calls.length]).toEqual([1, 0]);

  // The sync is queued first, but the end marks '1' as ended before the queued task runs. The task
  // checks again and skips the phone, so sync stays at one call.
  const late = syncActiveRideActivity(snapshot('1', 'ACCEPTED'));
  const ended = endActiveRideActivity('1');
  expect(await Promise.all([late, ended])).toEqual([true, true]);
  expect([sync.mock.calls.length, end.mock.calls]).toEqual([1, [['1']]]);

  // The first attempt answers false, the second rejects and the third falls back to the true set
  // above. The same snapshot is sent each time, because only a successful one is remembered as
  // shown.
  sync.mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('no notifications'));
  const answers = [];
  for (let attempt = 0; attempt < 3; attempt++) answers.push(await syncActiveRideActivity(snapshot('3')));
  expect(answers).toEqual([false, false, true]); // a failed call does not stop later ones
});
