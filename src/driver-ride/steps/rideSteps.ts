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
  /** Shows the ride after it. */
  take?: (opened: OpenedRide, answer: Ride) => void;
  /** Asked first about a refusal; true when the driver needs to hear no more of it. */
  isHandled?: (refusal: unknown, ride: Ride) => boolean;
  /** What the driver reads of a refusal in place of the server's own words. */
  wordsFor?: (refusal: unknown, ride: Ride) => string | null;
}

/**
 * Carries out one step of the ride: `send` answers the ride after it, or null when there is nothing to be done any more.
 * One step at a time. False: the ride has not moved on, and the driver can try again.
 */
export async function act(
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

/** The step is done, whatever became of this request. But who drove to a point that has moved needs to hear of it. */
function isOutdated(refusal: unknown, opened: OpenedRide, since: Ride): boolean {
  const isFurther = opened.get().ride?.status !== since.status;
  return isFurther || (refusal instanceof Unconfirmed && hasMovedOn(opened, since));
}

/** Word that the ride has moved on may come long before the answer on a bad line, and the next step is free then. */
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

/** Names what the driver has to do next, and where. Whoever saw another one may have meant something else. */
export const stepKey = (ride: Ride): string => `${ride.status}:${rideTarget(ride).key}`;

export function hasMovedOn(opened: OpenedRide, since: Ride): boolean {
  const { ride, exit } = opened.get();
  return exit !== null || !ride || stepKey(ride) !== stepKey(since);
}

/** Tells why nothing came of a step, and reads the ride: it may have changed, be further on, or be somebody else's. */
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

/** The driver at this step. It is over when they turn away, and when the ride asks for something else. */
export function stayAtStep(opened: OpenedRide, ride: Ride): OwnVisit {
  const isSameSession = captureApiAuthSession();
  const visit = startVisit(() => isSameSession() && opened.isCurrentRideRoute() && !hasMovedOn(opened, ride));
  return { ...visit, end: endWhenLeaving('screen', opened.navigation, visit.end) };
}

/** The rider is on board. A phone that does not say where it is keeps nobody waiting. */
export function startRide(opened: OpenedRide): Promise<boolean> {
  return act(opened, async (ride) => {
    const { isCurrent, end } = stayAtStep(opened, ride);
    const position = await getCurrentCoords({ preferFresh: true, shouldContinue: isCurrent }).catch(() => null);
    const isWanted = isCurrent() && appState() === 'active';
    end();
    return isWanted ? rideService.start(ride.id, position, { pickupChangedAt: ride.pickupChangedAt }) : null;
  });
}
