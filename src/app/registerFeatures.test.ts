import { expect, test } from '@jest/globals';
import { hooks } from '@/core/hooks';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { registerFeatures } from './registerFeatures';

test('signing out leaves nothing of a ride to the next account', async () => {
  registerFeatures();
  useRideStore.setState({ activeRide: aRide(), cancelledRideId: 'ride-0', error: 'Không đặt được chuyến.' });
  useBookingStore.getState().setPickup(aPlace());
  hooks.clearRides();
  await new Promise(setImmediate);
  expect(useRideStore.getState()).toMatchObject({ activeRide: null, cancelledRideId: null, error: null });
  expect(useBookingStore.getState().pickup).toBeNull();
});
