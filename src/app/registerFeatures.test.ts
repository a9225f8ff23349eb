import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { appInfo } from '@/platform/appInfo';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { registerFeatures } from './registerFeatures';

test('signing out removes everything about the ride', async () => {
  registerFeatures();
  useRideStore.setState({ activeRide: aRide(), cancelledRideId: 'ride-0', error: 'Không đặt được chuyến.' });
  useBookingStore.getState().setPickup(aPlace());
  hooks.clearRides(false);
  await new Promise(setImmediate);
  expect(useRideStore.getState()).toMatchObject({ activeRide: null, cancelledRideId: null, error: null });
  expect(useBookingStore.getState().pickup).toBeNull();
});

test('a cancellation that is still running does not block the next rider, and is not shown to them', async () => {
  registerFeatures();
  const answers: ((answer: ScriptedAnswer) => void)[] = [];
  const late = () => new Promise<ScriptedAnswer>((resolve) => answers.push(resolve));
  const next = aRide({ id: 'next', status: 'ACCEPTED' });
  scriptServer({
    [`POST /rides/${aRide().id}/cancel`]: late,
    'POST /rides/next/cancel': late,
    'GET /rides/open': { data: next },
  });
  const { cancelActive, restoreOpenRide } = useRideStore.getState();
  setApiAuthToken('ended');
  useAuthStore.setState({ token: 'ended', role: 'rider' });
  useRideStore.setState({ activeRide: aRide() });
  const cancelling = cancelActive('Khách huỷ');
  await useAuthStore.getState().signOut({ force: true });

  setApiAuthToken('next');
  expect(await restoreOpenRide()).toMatchObject({ id: 'next' });
  const cancellingNext = cancelActive('Khách huỷ');
  answers[0]({ status: 400, data: { error: 'Không huỷ được chuyến.' } });
  expect(await cancelling).toBeNull();
  expect(useRideStore.getState()).toMatchObject({ activeRide: { id: 'next' }, cancelling: true });

  await new Promise(setImmediate);
  answers[1]({ data: { ...next, status: 'CANCELLED', cancelledBy: 'RIDER' } });
  expect(await cancellingNext).toMatchObject({ id: 'next', status: 'CANCELLED' });
  expect(useRideStore.getState().cancelling).toBe(false);
});

test('if a voucher link opens the app and the session has ended, the code is kept for the next sign-in', async () => {
  registerFeatures();
  scriptServer({});
  useAuthStore.setState({ token: 'ended', role: 'rider' });
  useBookingStore.getState().setPendingVoucherCode('TET');
  await useAuthStore.getState().signOut({ force: true });
  expect(useAuthStore.getState().token).toBeNull();
  expect(useBookingStore.getState().pendingVoucherCode).toBe('TET');
});

test('the next driver on the phone sees no offer and no ride of the former one', async () => {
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
