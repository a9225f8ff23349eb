import { extractApiError, isRideConflictError, Unconfirmed } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { endWhenLeaving, type OwnVisit, startVisit } from '@/core/screen/visit';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { appState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { rideTarget } from '../map/rideRoutes';
import { isUndecided, type OpenedRide } from '../screen/openedRide';
import { load } from '../screen/readRide';
import { takeRecord } from '../screen/takeRecord';

interface StepOptions {
  work?: 'stepping' | 'cancelling';
  /** Takes the ride as it is after the step. */
  take?: (opened: OpenedRide, answer: Ride) => void;
  /** Called first if the server refuses. True if the driver needs no further message. */
  isHandled?: (refusal: unknown, ride: Ride) => boolean;
  /** The text for a refusal, in place of the server's own. */
  wordsFor?: (refusal: unknown, ride: Ride) => string | null;
}

/**
 * Carries out one step of the ride, one at a time. `send` returns the ride after the step, or null if the step is no longer
 * wanted. Returns false if the ride has not moved on, so that the driver can try again.
 */
export async function takeStep(
  opened: OpenedRide,
  send: (ride: Ride) => Promise<Ride | null>,
  { work = 'stepping', take = takeRecord, isHandled = () => false, wordsFor = () => null }: StepOptions = {},
): Promise<boolean> {
  const { ride, work: present, exit } = opened.get();
  if (!ride || exit || (present && !isUndecided(present))) return false;
  const isSameSession = captureApiAuthSession();
  const carryOut = async () => {
    try {
      const answer = await send(ride);
      if (answer && isSameSession()) take(opened, answer);
    } catch (refusal) {
      if (work === 'stepping' && isOutdated(refusal, opened, ride)) return;
      if (isSameSession() && !isHandled(refusal, ride)) {
        void explainRefusal(opened, ride, refusal, wordsFor(refusal, ride) ?? extractApiError(refusal, 'Thử lại sau.'));
      }
    }
  };
  opened.set({ work });
  const answered = carryOut();
  await (work === 'stepping' ? untilMovedOn(opened, ride, answered) : answered);
  opened.set({ work: null });
  return hasMovedOn(opened, ride);
}

/** Whether the step was done after all. If only its point has moved, the driver must hear of the refusal. */
function isOutdated(refusal: unknown, opened: OpenedRide, since: Ride): boolean {
  const isFurther = opened.get().ride?.status !== since.status;
  return isFurther || (refusal instanceof Unconfirmed && hasMovedOn(opened, since));
}

/** On a bad connection, the event of a step may come long before its answer. The next step is possible from then on. */
function untilMovedOn(opened: OpenedRide, since: Ride, answered: Promise<void>): Promise<void> {
  return new Promise((resolve) => {
    const settle = () => {
      stopWatching();
      resolve();
    };
    const stopWatching = opened.store.subscribe(() => hasMovedOn(opened, since) && settle());
    void answered.then(settle);
  });
}

/** Identifies the driver's next step and its place. A press for another one may have meant something else. */
export const stepKey = (ride: Ride): string => `${ride.status}:${rideTarget(ride).key}`;

export function hasMovedOn(opened: OpenedRide, since: Ride): boolean {
  const { ride, exit } = opened.get();
  return exit !== null || !ride || stepKey(ride) !== stepKey(since);
}

/** Says why a step failed, and reads the ride: it may have changed, have moved on or belong to somebody else. */
async function explainRefusal(opened: OpenedRide, before: Ride, refusal: unknown, words: string) {
  const reading = load(opened);
  if (isRideConflictError(refusal)) await reading; // a driver who has lost the ride leaves it with a notice
  const isWanted = () => opened.isCurrentRideRoute() && !opened.get().exit;
  const isUnconfirmed = refusal instanceof Unconfirmed;
  const outdated = new AbortController();
  void showQueuedAlert(
    isUnconfirmed ? 'Chưa xác nhận' : 'Không thực hiện được',
    isUnconfirmed ? refusal.message : words,
    { isCurrent: () => isWanted() && !outdated.signal.aborted, dismissOn: outdated.signal },
  );
  await reading;
  if (!isWanted() || (isUnconfirmed && hasMovedOn(opened, before))) outdated.abort();
}

/** A visit that ends when the driver turns away, or when the ride asks for another step. */
export function startStepVisit(opened: OpenedRide, ride: Ride): OwnVisit {
  const isSameSession = captureApiAuthSession();
  const visit = startVisit(() => isSameSession() && opened.isCurrentRideRoute() && !hasMovedOn(opened, ride));
  return { ...visit, end: endWhenLeaving('screen', opened.navigation, visit.end) };
}

/** The rider is on board. If the phone finds no position, the ride starts without one. */
export function startRide(opened: OpenedRide): Promise<boolean> {
  return takeStep(opened, async (ride) => {
    const { isCurrent, end } = startStepVisit(opened, ride);
    const position = await getCurrentCoords({ preferFresh: true, shouldContinue: isCurrent }).catch(() => null);
    const isWanted = isCurrent() && appState() === 'active';
    end();
    return isWanted ? rideService.start(ride.id, position, { pickupChangedAt: ride.pickupChangedAt }) : null;
  });
}
