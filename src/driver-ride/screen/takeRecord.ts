import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { isOfferOver } from '@/driver/dispatch/offerTiming';
import type { Ride } from '@/rides/record/ride';
import { isOlderRecord } from '@/rides/store/recordOrder';
import {
  finishCompletedRide,
  leaveCancelledRide,
  leaveLapsedOffer,
  leaveLostRide,
  settleCompletedRide,
  showEndedRide,
} from './leaveRide';
import type { OpenedRide, OpenedRideState } from './openedRide';
import { ridePhase } from './ridePhase';

type RecordEffect = 'none' | 'details' | 'summarize' | 'finish' | 'cancel' | 'lose' | 'lapse' | 'show';

/** What a record of the ride means for its page, compared with the one that is shown. */
export function effectOfRecord(
  record: Ride,
  { ride: known, work, payment }: Pick<OpenedRideState, 'ride' | 'work' | 'payment'>,
  driverId: string | undefined,
): RecordEffect {
  if (record === known || (known && isOlderRecord(record, known))) return 'none';
  if (!known && record.driverId === driverId && isOver(record)) return 'details';
  if (record.status === 'COMPLETED') return payment ? 'summarize' : 'finish';
  if (record.status === 'CANCELLED') return 'cancel';
  // While the driver is cancelling the ride, the answer to that decides.
  if (known && isLost(record, known, driverId)) return work === 'cancelling' ? 'none' : 'lose';
  return isOfferOver(record) ? 'lapse' : 'show';
}

const isOver = ({ status }: Ride) => status === 'COMPLETED' || status === 'CANCELLED';

/** Whether the ride was the driver's, or offered to them, and has gone to another driver or back to all. */
function isLost(record: Ride, known: Ride, driverId: string | undefined): boolean {
  if (ridePhase(known, driverId) === 'over') return false;
  if (record.driverId) return record.driverId !== driverId;
  const isOpenAgain = record.status === 'SEARCHING' || record.status === 'RESERVED';
  const wasInvitation = known.status === 'RESERVED' && !known.driverId;
  return isOpenAgain && (Boolean(known.driverId) || (wasInvitation && ridePhase(record, driverId) !== 'offer'));
}

/** Every record of the ride comes in here: from readings, events, the driver's own steps and the dispatch store. */
export function takeRecord(opened: OpenedRide, record: Ride): void {
  if (record.id !== opened.rideId || opened.get().exit) return;
  if (opened.closing().aborted) {
    void useDriverStore.getState().reconcileActiveRide(); // the page was closed before this answer came
    return;
  }
  const driverId = useAuthStore.getState().profile?.id;
  switch (effectOfRecord(record, opened.get(), driverId)) {
    case 'none':
      break;
    case 'details':
      showEndedRide(opened);
      break;
    case 'lose':
      leaveLostRide(opened);
      break;
    case 'lapse':
      opened.set({ unconfirmed: null }); // the outcome is known now
      leaveLapsedOffer(opened);
      break;
    case 'summarize':
      opened.set({ ride: record, payment: 'done', readError: null }); // until the driver has seen the earnings
      settleCompletedRide(record);
      break;
    case 'finish':
      finishCompletedRide(opened);
      break;
    case 'cancel':
      opened.set({ ride: record, readError: null });
      void leaveCancelledRide(opened, record);
      break;
    case 'show':
      showRecord(opened, record, driverId);
  }
}

function showRecord(opened: OpenedRide, record: Ride, driverId: string | undefined) {
  tellOfMovedDropoff(opened, record);
  opened.set({ ride: record, readError: null });
  if (ridePhase(record, driverId) === 'running') tellDispatch(record);
}

const SAME_PLACE = 0.00001; // degrees

function tellOfMovedDropoff(opened: OpenedRide, { dropoffLat, dropoffLng, dropoffAddress }: Ride) {
  const known = opened.get().ride;
  if (!known) return;
  const moved = Math.max(Math.abs(dropoffLat - known.dropoffLat), Math.abs(dropoffLng - known.dropoffLng));
  if (moved > SAME_PLACE) opened.set({ dropoffChange: { address: dropoffAddress, ticket: Date.now() } });
}

function tellDispatch(ride: Ride) {
  const { activeRide, heldRelayRide, setActiveRide } = useDriverStore.getState();
  if (activeRide !== ride && heldRelayRide !== ride) setActiveRide(ride);
}
