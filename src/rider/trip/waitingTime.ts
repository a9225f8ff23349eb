import { steadyNow } from '@/core/clock/steadyNow';
import type { Ride } from '@/rides/record/ride';

type Waiting = Pick<Ride, 'waitingStartsAt' | 'arrivedAt' | 'scheduledAt'>;

const MINUTE_MS = 60_000;

/** Whole minutes that the driver has waited at the pickup. The time before a scheduled pickup does not count. */
export function minutesWaited(ride: Waiting, serverNow: number): number {
  const minutes = Math.floor((serverNow - waitingStart(ride)) / MINUTE_MS);
  return Number.isFinite(minutes) ? Math.max(0, minutes) : 0; // NaN if the start is not known
}

function waitingStart({ waitingStartsAt, arrivedAt, scheduledAt }: Waiting): number {
  if (waitingStartsAt) return Date.parse(waitingStartsAt);
  const arrived = Date.parse(arrivedAt ?? '');
  const scheduled = Date.parse(scheduledAt ?? '');
  return Number.isFinite(scheduled) ? Math.max(arrived, scheduled) : arrived;
}

let serverClock: { serverNow: Ride['waitingServerNow']; aheadMs: number } | null = null;

/**
 * The server's time now, calculated from `waitingServerNow`, the server's time in the ride's record. That is compared
 * with the phone's clock only once for each record: later, it is no longer the present time.
 */
export function serverTime({ waitingServerNow }: Pick<Ride, 'waitingServerNow'>): number {
  const now = steadyNow();
  if (!serverClock || serverClock.serverNow !== waitingServerNow) {
    const aheadMs = Date.parse(waitingServerNow ?? '') - now;
    serverClock = { serverNow: waitingServerNow, aheadMs: Number.isFinite(aheadMs) ? aheadMs : 0 };
  }
  return now + serverClock.aheadMs;
}
