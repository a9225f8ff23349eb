import type { Time } from '@/rides/record/ride';
import type { RideCancellationPolicy } from '@/rides/service/driverRideOperations';
import { rideService } from '@/rides/service/rideService';
import type { OpenedRide } from '../screen/openedRide';
import { takeStep } from './rideSteps';

/** Asks whether the driver wants to go on waiting. False if they may not leave without the rider yet. */
export function onReportNoShow(opened: OpenedRide): boolean {
  if (!opened.get().noShow) return false;
  opened.set({ noShow: 'asked' });
  return true;
}

/** The driver gives the ride up free of charge. */
export async function performNoShowCancel(opened: OpenedRide): Promise<void> {
  const isCancelled = await takeStep(opened, async ({ id, status }) =>
    status === 'ARRIVED' ? rideService.cancel(id, 'NO_SHOW') : null,
  );
  if (!isCancelled) opened.set({ noShow: null }); // the server has refused, so ask it again when this is allowed
}

/** Finds out from when the driver may give the ride up, until the returned function is called. */
export function followNoShowWait(opened: OpenedRide): () => void {
  let isWanted = true;
  let timer: ReturnType<typeof setTimeout>;
  const read = async (earlierReads: number) => {
    const policy = await rideService.cancellationPolicy(opened.rideId).catch(() => null);
    if (!isWanted) return;
    if (policy?.canReportNoShow) opened.set({ noShow: 'allowed' });
    else timer = setTimeout(() => void read(earlierReads + 1), nextPolicyReadMs(policy, earlierReads));
  };
  void read(0);
  return () => {
    isWanted = false;
    clearTimeout(timer);
  };
}

const SHORTEST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 30_000;
const LEAST_WAIT_SEC = 300;
const USUAL_WAIT_SEC = 1_200;
const LONGEST_BELIEVED_MS = 1_800_000; // a wrong date could put the question off for ever, or overflow the timer

/** Asks again when the wait should be over, and then at growing intervals. Null: the last read has failed. */
export function nextPolicyReadMs(policy: RideCancellationPolicy | null, earlierReads: number): number {
  const pauseMs = Math.min(LONGEST_PAUSE_MS, SHORTEST_PAUSE_MS * 2 ** earlierReads);
  return (policy ? Math.min(LONGEST_BELIEVED_MS, remainingMs(policy)) : 0) + pauseMs;
}

function remainingMs(policy: RideCancellationPolicy): number {
  const msUntil = (time?: Time | null) => Date.parse(time ?? '') - Date.parse(policy.serverNow ?? '');
  const untilEligible = msUntil(policy.noShowEligibleAt);
  if (Number.isFinite(untilEligible)) return Math.max(0, untilEligible);

  const untilStart = Math.max(0, msUntil(policy.waitingStartsAt) || 0);
  const waitedSec = Math.max(0, policy.waitedSeconds || 0);
  const waitSec = Math.max(LEAST_WAIT_SEC, policy.noShowWaitSeconds || USUAL_WAIT_SEC);
  return untilStart + Math.max(0, waitSec - waitedSec) * 1_000;
}
