import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { shouldIgnoreOfferRemoval } from '@/driver/dispatch/offerRules';
import { readRide } from '@/rides/record/readRide';
import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { forgetOffer, leaveHeldRide, leaveRide, openPromotedHeldRide } from './leaveRide';
import type { OpenedRide } from './openedRide';
import { load } from './readRide';
import { takeRiderLocation } from './riderLocation';
import { takeRecord } from './takeRecord';

/** Keeps the opened ride up to date until the returned function is called. */
export function followRide(opened: OpenedRide): () => void {
  const stopEvents = followSocket(
    {
      'ride:new': (event) => takeNewOffer(opened, readRide(event)),
      'ride:offerExpired': (event) => takeRemoval(opened, event, 'timeout'),
      'ride:taken': (event) => takeRemoval(opened, event, 'taken'),
      'ride:riderLocation'(event) {
        if (fieldsOf(event).rideId === opened.rideId) takeRiderLocation(opened, event);
      },
      'ride:updated'(event) {
        const ride = readRide(event);
        if (ride?.id === opened.rideId) takeRecord(opened, ride);
        else if (ride) takeRunningRide(opened, ride);
      },
    },
    () => void load(opened),
  );
  const stopStore = useDriverStore.subscribe((now, before) => {
    if (now.activeRide === before.activeRide && now.heldRelayRide === before.heldRelayRide) return;
    if (now.activeRide?.id === opened.rideId) showOnlyThisRide(opened);
    const recordIn = ({ activeRide, heldRelayRide }: typeof now) =>
      [activeRide, heldRelayRide].find((held) => held?.id === opened.rideId);
    const ride = recordIn(now);
    if (ride) takeRecord(opened, ride);
    else if (recordIn(before)) void load(opened); // the ride is over, and this page may have missed the event
    const becomesNext = now.heldRelayRide?.id === opened.rideId && before.heldRelayRide?.id !== opened.rideId;
    const wasOffered = opened.get().offer.shownAt !== null; // otherwise the driver has opened the page themselves
    if (becomesNext && wasOffered) leaveHeldRide(opened);
  });
  return () => {
    stopEvents();
    stopStore();
  };
}

/** The ride was offered again, while its earlier offer or the outcome of that is on screen. */
function takeNewOffer(opened: OpenedRide, offer: DispatchOffer | null) {
  const { ride } = opened.get();
  const driverId = useAuthStore.getState().profile?.id;
  if (offer?.id !== opened.rideId || (driverId && ride?.driverId === driverId)) return;
  opened.showOffer(offer.offerId, offer.offerExpiresAt);
  const known = ride?.driverId ? null : ride; // the record of another driver's ride says nothing of the offer
  opened.set({ ride: { ...known, ...offer } });
}

/** The offer has ended without an answer of this driver. If they are answering it now, the answer decides. */
function takeRemoval(opened: OpenedRide, event: unknown, exit: 'timeout' | 'taken') {
  const { rideId, offerId } = fieldsOf(event);
  const { ride, offer, work } = opened.get();
  if (rideId !== opened.rideId || work === 'accepting' || work === 'skipping') return;

  const { activeRide, heldRelayRide, isSelfSkipped } = useDriverStore.getState();
  const currentOffer = ride && { ...ride, offerId: offer.id ?? ride.offerId };
  const removal = { rideId: opened.rideId, offerId: textIn(offerId) };
  if (shouldIgnoreOfferRemoval({ activeRide, heldRelayRide, currentOffer }, removal)) return;
  forgetOffer(opened);
  leaveRide(opened, isSelfSkipped(opened.rideId) ? 'user' : exit);
}

/** If the ride before this relay offer is over, the held ride takes its place, or the offer no longer follows a ride. */
async function takeRunningRide(opened: OpenedRide, ride: Ride) {
  if (ride.id !== opened.get().runningRideId) return;
  if (isDriverActiveStatus(ride.status)) return opened.set({ runningRide: ride });
  if (openPromotedHeldRide(opened, ride.id)) return;
  await useDriverStore.getState().syncOffers();
  showOnlyThisRide(opened);
}

/** This ride no longer follows another one, so map and guidance show only this one. */
function showOnlyThisRide({ get, set, navigation }: OpenedRide) {
  if (!get().runningRideId) return;
  set({ runningRideId: null, runningRide: null });
  navigation.setParams({ mode: undefined, activeRideId: undefined });
}
