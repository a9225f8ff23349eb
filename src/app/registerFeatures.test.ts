import { expect, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { appInfo } from '@/platform/appInfo';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { registerFeatures } from './registerFeatures';

test('signing out leaves nothing of a ride to the next account', async () => {
  registerFeatures();
  useRideStore.setState({ activeRide: aRide(), cancelledRideId: 'ride-0', error: 'Không đặt được chuyến.' });
  useBookingStore.getState().setPickup(aPlace());
  hooks.clearRides(false);
  await new Promise(setImmediate);
  expect(useRideStore.getState()).toMatchObject({ activeRide: null, cancelledRideId: null, error: null });
  expect(useBookingStore.getState().pickup).toBeNull();
});

test('a voucher link opens the app with a session that has ended: the code waits for the next sign-in', async () => {
  registerFeatures();
  scriptServer({});
  useAuthStore.setState({ token: 'ended', role: 'rider' });
  useBookingStore.getState().setPendingVoucherCode('TET');
  await useAuthStore.getState().signOut({ force: true });
  expect(useAuthStore.getState().token).toBeNull();
  expect(useBookingStore.getState().pendingVoucherCode).toBe('TET');
});

test('the next driver on the phone finds no offer and no ride of the former one', async () => {
  registerFeatures();
  scriptServer({});
  appInfo.applicationId = 'com.kivra.driver';
  useAuthStore.setState({ token: 'ended', role: 'driver' });
  useDriverStore.getState().setActiveRide(aRide({ status: 'ON_RIDE' }));
  useDriverStore.getState().ingestOffer(aRide({ id: 'next', source: 'RELAY' }));
  await useAuthStore.getState().signOut({ force: true });
  await new Promise(setImmediate);
  expect(useDriverStore.getState()).toMatchObject({ activeRide: null, pendingRelayOffer: null, offerCache: {} });
});
