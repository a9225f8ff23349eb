/*
 * Drives the proximity reminder on a simulated phone, from an update of a ride or parcel, through
 * the region that the phone is asked to watch, to the stored record and the notification.
 * `startPhone` loads the modules afresh and returns the handles that a test uses. The region last
 * asked for lives in module memory and the reminder in storage, so a restart of the app is played
 * by resetting the modules and handing the stored text to a new phone. Entering a region is an
 * event sent to the background task, as the real phone would send it.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { aDelivery } from '@/delivery/model/testDeliveries';
import type { TaskEvent } from '@/platform/backgroundTasks';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';

const TASK = 'kivra-ride-proximity-v1';
const KEY = '@kivra/ride_proximity_state_v1';

/**
 * A pickup's identifier holds no coordinates, so it stays the same when the pickup moves. A ride's
 * destination has its latitude and longitude at the end.
 */
const PICKUP = 'kivra-ride-proximity:ride-1:pickup';
const toPickup = aRide({ id: 'ride-1', status: 'ACCEPTED', pickupLat: 10.77, pickupLng: 106.7, pickupAddress: 'Chợ' });
const onRide: Ride = {
  ...toPickup,
  status: 'ON_RIDE',
  dropoffLat: 10.8,
  dropoffLng: 106.65,
  dropoffAddress: 'Ga, Q. 3',
};

beforeEach(() => {
  jest.useRealTimers();
  // The watched region and the queue are module variables. Without the reset, the next test would
  // start with the region of the one before.
  jest.resetModules();
});

/** A driver's phone with the permissions and the driver's consent, which a test may take away. */
async function startPhone({ consents = true, stored = null as string | null } = {}) {
  const { appInfo } = await import('@/platform/appInfo');
  // Without a driver app's id, `follow` would answer false before it reads or asks anything.
  appInfo.applicationId = 'com.kivra.driver.local';
  const { testDevice } = await import('@/platform/testDevice');
  testDevice.set('backgroundLocationPermission', 'granted');
  testDevice.set('notificationPermission', 'granted');
  const { storage } = await import('@/platform/storage');
  if (stored) await storage.set(KEY, stored);
  const { acceptDriverBackgroundLocation } = await import('@/core/session/driverPrivacyAcceptance');
  if (consents) await acceptDriverBackgroundLocation();

  // Loading this defines the task; the events of `send` reach the reminder through it.
  await import('./proximityTask');
  const { syncRideProximityReminder } = await import('./proximityReminder');
  const { geofenceRunning, startGeofence } = await import('@/platform/backgroundTasks');
  const { shownNotifications } = await import('@/platform/notifications');
  // Waits until the event has been handled, so a test can look at its effects straight after.
  const send = (event: Partial<TaskEvent>) => Promise.all(testDevice.send('task', { name: TASK, ...event } as never));
  return {
    testDevice,
    appInfo,
    startGeofence,
    follow: syncRideProximityReminder,
    send,
    // Event type 1 is the entering of a region, the one type that reminds.
    enter: (identifier = PICKUP) => send({ data: { eventType: 1, region: { identifier } } }),
    isWatching: () => geofenceRunning(TASK),
    /** Where the phone was asked to watch, in the order of asking. */
    regions: () => testDevice.records('geofences').map(({ identifier, latitude }) => [identifier, latitude]),
    reminders: async () => (await shownNotifications()).map(({ title, data }) => [title, data.type, data.rideId]),
    stored: () => storage.get(KEY),
  };
}

test('the region moves with the pickup until the driver was near, and each point reminds once', async () => {
  const phone = await startPhone();
  phone.testDevice.set('appState', 'background');
  expect(await phone.follow(toPickup)).toBe(true);
  await phone.follow({ ...toPickup, driverId: 'me' });
  await phone.follow({ ...toPickup, pickupLat: 10.78, pickupAddress: 'Chợ mới, Q. 1' });
  expect(phone.regions()).toEqual([
    [PICKUP, 10.77],
    [PICKUP, 10.78],
  ]);

  // The first event marks the record as fired before it posts; the second finds the mark and
  // stops.
  await phone.enter();
  await phone.enter();
  expect(phone.testDevice.records('postedNotifications')).toHaveLength(1);
  expect(await phone.reminders()).toEqual([['Sắp đến Chợ mới', 'RIDE_PROXIMITY', 'ride-1']]);
  // True means "already given" here: the fired record still has the pickup's identifier, so the
  // move to 10.79 starts no new watch.
  expect(await phone.follow({ ...toPickup, pickupLat: 10.79 })).toBe(true);
  expect(await phone.isWatching()).toBe(false);

  await phone.follow(onRide);
  // The first two entries are the pickup at 10.77 and 10.78. A region for 10.79 would show up here
  // as well.
  expect(phone.regions().slice(2)).toEqual([['kivra-ride-proximity:ride-1:destination:10.8:106.65', 10.8]]);
  expect(await phone.reminders()).toEqual([]); // the driver is past the pickup
  // With no next point left, the region, the notification and the record are all removed.
  expect(await phone.follow({ ...onRide, status: 'ARRIVED_DROPOFF' })).toBe(false);
  expect([await phone.isWatching(), await phone.stored()]).toEqual([false, null]);
});

// Entering while the app is active still marks the reminder as fired. The second `follow`
// therefore sets no region, and the second event is ignored.
test('a driver who is looking at the app gets no notification, and none after leaving it either', async () => {
  const phone = await startPhone();
  await phone.follow(toPickup);
  await phone.enter();
  phone.testDevice.set('appState', 'background');
  await phone.follow(toPickup);
  await phone.enter();
  expect(phone.testDevice.records('postedNotifications')).toEqual([]);
});

test('after a restart the region is set again, as the pickup may have moved, unless it has reminded already', async () => {
  const before = await startPhone();
  await before.follow(toPickup);
  const waiting = await before.stored();
  await before.enter();
  // This record is marked as fired, although the app was open and nothing was posted.
  const given = await before.stored();

  jest.resetModules();
  const phone = await startPhone({ stored: waiting });
  // The phone is still watching.
  await phone.startGeofence(TASK, { identifier: PICKUP, latitude: 10.77, longitude: 106.7, radius: 500 });
  // The new run does not know where the phone's region lies, so it sets it again. The second call
  // finds the same place in memory and leaves it alone.
  await phone.follow({ ...toPickup, pickupLat: 10.78 });
  await phone.follow({ ...toPickup, pickupLat: 10.78 });
  // The first entry is the region that the test itself started.
  expect(phone.regions().slice(1)).toEqual([[PICKUP, 10.78]]);

  jest.resetModules();
  const last = await startPhone({ stored: given });
  expect(await last.follow(toPickup)).toBe(true);
  expect(last.regions()).toEqual([]);
});

// No ride is followed on the second phone: identifier and title can come from the stored record
// alone.
test('an app that the phone has started without a screen reminds from what is stored', async () => {
  const before = await startPhone();
  await before.follow(toPickup);
  const stored = await before.stored();
  jest.resetModules();
  const phone = await startPhone({ stored });
  phone.testDevice.set('appState', 'background');
  await phone.enter();
  expect(await phone.reminders()).toEqual([['Sắp đến Chợ', 'RIDE_PROXIMITY', 'ride-1']]);
});

// The causes stop at different steps: a permission or the location services before anything is
// stored, a failed write before the region is set, and a failing or hanging geofence after the
// record is written, which is then removed.
test.each([
  ['backgroundLocationPermission', 'denied'],
  ['notificationPermission', 'denied'],
  ['locationServices', false],
  ['geofences', 'fail'],
  ['geofences', 'hang'],
  ['storageWrites', 'fail'],
] as const)('with %s: %s no reminder is set, and the next update of the ride sets it', async (name, trouble) => {
  // The phone is set up before the trouble begins; otherwise the consent could not be stored
  // either.
  const phone = await startPhone();
  jest.useFakeTimers();
  phone.testDevice.set(name, trouble as never);
  const answer = phone.follow(toPickup);
  // A hanging geofence is given up after 5 seconds, so 10 are enough for an answer.
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await answer).toBe(false);
  phone.testDevice.set(name, name.endsWith('Permission') ? ('granted' as never) : undefined);
  expect(await phone.follow(toPickup)).toBe(true);
  expect(await phone.isWatching()).toBe(true);
});

// The record stays in storage while the permission is missing. The region is set again because
// stopping has cleared the watched place.
test('without the permission for notifications the phone watches nothing, until it is granted again', async () => {
  const phone = await startPhone();
  await phone.follow(toPickup);
  phone.testDevice.set('notificationPermission', 'denied');
  expect(await phone.follow(toPickup)).toBe(false);
  expect(await phone.isWatching()).toBe(false);
  phone.testDevice.set('notificationPermission', 'granted');
  expect(await phone.follow(toPickup)).toBe(true);
  expect(phone.regions()).toHaveLength(2);
});

// Another ride's region and event type 2 change nothing. The error makes the app forget what it
// watched, which is why the next `follow` asks for a second region.
test('only entering the region of the next point reminds, and a region that the phone has lost is set again', async () => {
  const phone = await startPhone();
  phone.testDevice.set('appState', 'background');
  await phone.follow(toPickup);
  await phone.enter('kivra-ride-proximity:ride-0:pickup');
  await phone.send({ data: { eventType: 2, region: { identifier: PICKUP } } });
  await phone.send({ data: null, error: { code: '1000', message: 'Geofences are not available.' } });
  expect(await phone.reminders()).toEqual([]);
  await phone.follow(toPickup);
  expect(phone.regions()).toHaveLength(2);
});

test('no driver is watched without their consent, and no rider at all', async () => {
  // The stored text is cut off and cannot be parsed. It counts as no reminder, yet it must be
  // removed too.
  const phone = await startPhone({ consents: false, stored: '{"rideId":"ride-1"' });
  expect(await phone.follow(toPickup)).toBe(false);
  expect(await phone.stored()).toBeNull();
  jest.resetModules();
  const rider = await startPhone();
  // Set after the start, because `startPhone` makes every phone a driver's.
  rider.appInfo.applicationId = 'com.kivra.rider.local';
  expect(await rider.follow(toPickup)).toBe(false);
  expect([...phone.regions(), ...rider.regions()]).toEqual([]);
});

test('a parcel reminds like a ride, and replaces its reminder', async () => {
  const phone = await startPhone();
  // Imported after `startPhone`, so that it is the same copy of the module, with the same queue,
  // as `phone.follow`.
  const { syncDeliveryProximityReminder } = await import('./proximityReminder');
  phone.testDevice.set('appState', 'background');
  await phone.follow(toPickup);
  expect(await syncDeliveryProximityReminder(aDelivery({ id: 'parcel', status: 'ACCEPTED' }))).toBe(true);
  // The ride's region no longer matches the stored record, so this event is ignored.
  await phone.enter();
  await phone.enter('kivra-ride-proximity:delivery:parcel:delivery-pickup');
  expect(await phone.reminders()).toEqual([['Sắp đến 1 Lê Lợi', 'DELIVERY_PROXIMITY', undefined]]);
  expect(await syncDeliveryProximityReminder(aDelivery({ id: 'parcel', status: 'ARRIVED_PICKUP' }))).toBe(false);
  expect(await phone.stored()).toBeNull();
});
