import { create } from 'zustand';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import { hideRematchNotice } from '../live/rideTransitionNotices';
import { useBookingStore } from './bookingDraft';
import { cancelActive } from './cancelRide';
import { changeLocation } from './changeRideLocation';
import { resetDriverHeading } from './driverMapPosition';
import { cancelEstimateRequest, clearEstimates, fetchEstimatesForAll } from './fetchEstimates';
import { isActiveRideRead, refreshActive, restoreOpenRide, takePutOffLook } from './openRide';
import { givesWay, isKeptReservation } from './rideAtHand';
import { findUnknownRide, subscribeRealtime, takeRecord, unsubscribeRealtime } from './rideEvents';
import {
  bookingAttempts,
  NO_ESTIMATES,
  NO_RIDE,
  type RideState,
  type RideStoreAccess,
  raiseWriteRevision,
} from './rideState';
import { bookAndSettle, settleBooking } from './settleBooking';

const REMEMBERED_SKIPS = 100;

const atStart: RideState = {
  ...NO_ESTIMATES,
  ...NO_RIDE,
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

  bookRide: bookAndSettle(store),
  settleBooking: settleBooking(store),
  restoreOpenRide: restoreOpenRide(store),
  refreshActive: refreshActive(store),
  isActiveRideRead: isActiveRideRead(store),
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

  /** The booking screen shows the ride that was booked. */
  consumeBookedRide(rideId: string) {
    if (store.get().bookedRideId === rideId) store.set({ bookedRideId: null });
  },

  /** The rider has been told what the ride cost: the next booking begins with nothing of it, and another ride may be due. */
  releaseCompletedRide(rideId: string) {
    const { activeRide } = store.get();
    if (activeRide?.id !== rideId || activeRide.status !== 'COMPLETED') return;
    clear(store)();
    useBookingStore.getState().reset();
    void findUnknownRide(store);
  },
  clear: clear(store),
});

/** Forgets the ride, the prices and the key of a booking that was not settled. */
const clear = (store: RideStoreAccess) => (): void => {
  cancelEstimateRequest();
  raiseWriteRevision();
  bookingAttempts.clear();
  resetDriverHeading();
  store.set({ ...NO_ESTIMATES, ...NO_RIDE, bookingUnsettled: false, bookingErrorCode: null, error: null });
};

/** The rider's ride: its prices, the booking, and the ride itself until it is paid. */
export const useRideStore = create<RideState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...atStart,
  ...operationsOf({ set, get }),
}));

useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
  if (before?.status !== 'SEARCHING') return;
  if (activeRide?.id !== before.id || activeRide.status !== 'SEARCHING') hideRematchNotice(before.id);
});

/** Nobody looks for other rides while the rider books or cancels: that is made up for afterwards. */
useRideStore.subscribe((state, before) => {
  const isBusy = ({ booking, cancelling }: RideState) => booking || cancelling;
  if (!isBusy(before) || isBusy(state)) return;
  // The reservation at hand became due, and the one just booked has taken its place.
  const hidesDueRide = state.activeRide?.id !== before.activeRide?.id && !givesWay(before.activeRide);
  const wasPutOff = takePutOffLook();
  if (!state.subscribed || !(wasPutOff || hidesDueRide)) return;
  void findUnknownRide({ get: useRideStore.getState, set: useRideStore.setState });
});

/** Also without a booking: a reservation becomes due, or the server names another ride. */
useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
  if (!activeRide) return;
  const { notice, noteNextRide } = useRideNoticeStore.getState();
  const isKept = isKeptReservation(activeRide);
  const comesUp = activeRide.id !== before?.id || (isKeptReservation(before) && !isKept);
  // With only a reservation left, nobody takes the end of the ride that they were waiting for as its own.
  if (comesUp && (!isKept || notice?.outlivesBooking)) noteNextRide(activeRide.id);
});
