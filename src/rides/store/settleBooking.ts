import { answerStatus } from '@/core/api/apiErrors';
import { startRepeatedRead } from '@/core/api/repeatedRead';
import { steadyNow } from '@/core/clock/steadyNow';
import { showRideNotice } from '../live/rideNoticeStore';
import { rideSearchFailureNotice } from '../live/rideTransitionNotices';
import type { Ride } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import { useBookingStore } from './bookingDraft';
import { isRideUnderWay } from './currentRide';
import { bookingAttempts, nextMoment, type RideStoreAccess, thisMoment } from './rideState';

let stopAsking = () => {};
let tellPress: (ride: Ride) => void = () => {};

/**
 * To be called when the rider books. Stops asking about an earlier booking, and resolves once the ride of this booking
 * is known.
 */
export function expectRide(): Promise<Ride> {
  stopAsking();
  return new Promise((resolve) => {
    tellPress = resolve;
  });
}

/** Stops asking about the last booking and forgets its key, so that the next booking gets a new one. */
export function forgetBooking(): void {
  stopAsking();
  bookingAttempts.clear();
}

/**
 * Takes the ride that a booking has become. It is the new current ride, unless it has ended or another ride is under
 * way.
 */
export function takeBookedRide(store: RideStoreAccess, ride: Ride): void {
  forgetBooking();
  useBookingStore.getState().setPendingVoucherCode(null); // a code from a link is for one booking only
  const known = store.get().activeRide;
  const isNext = isOpenRideStatus(ride.status) && !isRideUnderWay(known);
  store.set({
    booking: false,
    bookingUnsettled: false,
    bookingErrorCode: null,
    error: null,
    ...(isNext && { activeRide: ride, rideAsOf: nextMoment() }),
    ...((isNext || known?.id === ride.id) && { bookedRideId: ride.id }),
  });
  showRideNotice(rideSearchFailureNotice(ride));
  tellPress(ride);
}

/** A request that was cut off may still reach the server, but not after this time. */
const ON_ITS_WAY_MS = 15_000;

/**
 * Asks the server repeatedly for the ride of a booking without an answer. Stops when the server names the ride, or
 * still knows none after `ON_ITS_WAY_MS`. Each pause is as long as all the time before it.
 */
export function askAboutBooking(store: RideStoreAccess): void {
  const { booking, bookingUnsettled } = store.get();
  const key = bookingAttempts.heldKey();
  if (!key || !(booking || bookingUnsettled)) return;
  stopAsking();
  const since = steadyNow();
  stopAsking = startRepeatedRead({
    async read(signal) {
      const askedAt = thisMoment();
      return { askedAt, ride: await findBooking(key, signal) };
    },
    take({ askedAt, ride }) {
      if (ride && askedAt >= store.get().rideAsOf) return takeBookedRide(store, ride);
      if (ride || store.get().booking || steadyNow() - since < ON_ITS_WAY_MS) return;
      stopAsking();
      store.set({ bookingUnsettled: false }); // the key stays, so that another press is still the same booking
    },
    pauseMs: () => Math.min(Math.max(steadyNow() - since, 1_000), 60_000),
  });
}

/** The ride that was booked with this key; null if the server knows none. */
export async function findBooking(key: string, signal?: AbortSignal): Promise<Ride | null> {
  try {
    return await rideService.createResult(key, signal);
  } catch (failure) {
    if (answerStatus(failure) === 404) return null;
    throw failure;
  }
}
