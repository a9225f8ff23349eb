// The rider's ride, from an event to the screen:
// 1. The store finds the ride (`restoreOpenRide`) or books it. All later records pass through `takeRecord`, which drops
//    older ones. Screens draw `activeRide`.
// 2. Events get lost. So `useRideStatusRecovery` reads a ride under way repeatedly. Without such a ride, the store
//    looks for one after a lost connection, on the return to the app and after an event (`lookForRideAgain`).
// 3. Each booking has a key. If no answer comes, `askAboutBooking` asks for the ride with this key. If the rider
//    presses again, the same booking is sent with the same key, so that it makes only one ride.
import { create } from 'zustand';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import { hideRematchNotice } from '../live/rideTransitionNotices';
import { useBookingStore } from './bookingDraft';
import { bookRide } from './bookRide';
import { cancelActive } from './cancelRide';
import { changeLocation } from './changeRideLocation';
import { isKeptReservation } from './currentRide';
import { resetDriverHeading } from './driverMapPosition';
import { cancelEstimateRequest, clearEstimates, fetchEstimatesForAll } from './fetchEstimates';
import { leaveRide } from './leaveRide';
import { lookForRideAgain, refreshActive, restoreOpenRide } from './openRide';
import { subscribeRealtime, unsubscribeRealtime } from './rideEvents';
import { NO_ESTIMATES, NO_RIDE, nextMoment, type RideState, type RideStoreAccess } from './rideState';
import { forgetBooking } from './settleBooking';
import { takeRecord } from './takeRecord';

const REMEMBERED_SKIPS = 100;

const AT_START: RideState = {
  ...NO_ESTIMATES,
  ...NO_RIDE,
  rideAsOf: 0,
  booking: false,
  bookingUnsettled: false,
  cancelling: false,
  bookingErrorCode: null,
  error: null,
  subscribed: false,
  ratingPromptSkippedIds: {},
};

const operationsOf = (store: RideStoreAccess) => ({
  fetchEstimatesForAll: fetchEstimatesForAll(store),
  clearEstimates: clearEstimates(store),

  bookRide: bookRide(store),
  restoreOpenRide: restoreOpenRide(store),
  refreshActive: refreshActive(store),
  takeRecord: takeRecord(store),
  subscribeRealtime: subscribeRealtime(store),
  unsubscribeRealtime: unsubscribeRealtime(store),
  cancelActive: cancelActive(store),
  changeLocation: changeLocation(store),

  /** The rider does not want to rate this ride now. */
  skipRatingPrompt(rideId: string) {
    const skipped = store.get().ratingPromptSkippedIds;
    if (skipped[rideId]) return;
    const ids = [...Object.keys(skipped), rideId].slice(-REMEMBERED_SKIPS);
    store.set({ ratingPromptSkippedIds: Object.fromEntries(ids.map((id) => [id, true])) });
  },

  /** The booking screen has reacted to the cancellation. */
  consumeCancellation(rideId: string) {
    if (store.get().cancelledRideId === rideId) store.set({ cancelledRideId: null });
  },

  /**
   * To be called once the rider has seen what the ride cost. Clears the booking for the next one, and looks for another
   * ride of theirs.
   */
  releaseCompletedRide(rideId: string) {
    const { activeRide } = store.get();
    if (activeRide?.id !== rideId || activeRide.status !== 'COMPLETED') return;
    leaveRide(store, activeRide);
    clearEstimates(store)();
    useBookingStore.getState().reset();
    lookForRideAgain(store);
  },

  /** Forgets the ride, the prices and a booking without an answer. Answers to running requests are dropped. */
  clear() {
    cancelEstimateRequest();
    forgetBooking();
    resetDriverHeading();
    const { subscribed, ratingPromptSkippedIds } = store.get();
    store.set({ ...AT_START, rideAsOf: nextMoment(), subscribed, ratingPromptSkippedIds });
  },
});

/** The rider's ride: its prices, the booking, and the ride itself until it is paid. */
export const useRideStore = create<RideState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...AT_START,
  ...operationsOf({ set, get }),
}));

useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
  if (before?.status !== 'SEARCHING') return;
  if (activeRide?.id !== before.id || activeRide.status !== 'SEARCHING') hideRematchNotice(before.id);
});

/** A new ride can also appear without a booking: a reservation becomes due, or the server names another ride. */
useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
  if (!activeRide) return;
  const { notice, onNextRide } = useRideNoticeStore.getState();
  const isKept = isKeptReservation(activeRide);
  const comesUp = activeRide.id !== before?.id || (isKeptReservation(before) && !isKept);
  // If the new ride is only a reservation, a notice about the earlier ride stays as it is: it cannot be mistaken for
  // one about the reservation.
  if (comesUp && (!isKept || notice?.outlivesBooking)) onNextRide(activeRide.id);
});
