import { steadyNow } from '@/core/clock/steadyNow';
import type { Ride } from '@/rides/record/ride';

type Waiting = Pick<Ride, 'waitingStartsAt' | 'arrivedAt' | 'scheduledAt'>;

const MINUTE_MS = 60_000;

/** Whole minutes that the driver has waited at the pickup; before a scheduled pickup they are merely early. */
export function minutesWaited(ride: Waiting, serverNow: number): number {
  const minutes = Math.floor((serverNow - waitingStart(ride)) / MINUTE_MS);
  return Number.isFinite(minutes) ? Math.max(0, minutes) : 0; // nobody may know the start
}

function waitingStart({ waitingStartsAt, arrivedAt, scheduledAt }: Waiting): number {
  if (waitingStartsAt) return Date.parse(waitingStartsAt);
  const arrived = Date.parse(arrivedAt ?? '');
  const scheduled = Date.parse(scheduledAt ?? '');
  return Number.isFinite(scheduled) ? Math.max(arrived, scheduled) : arrived;
}

let heard: { serverNow: Ride['waitingServerNow']; aheadMs: number } | null = null;

/**
 * The server's time, from the one that came with the ride. That is compared with the phone's clock once: a card drawn
 * anew from the same record would take it for the present.
 */
export function serverTime({ waitingServerNow }: Pick<Ride, 'waitingServerNow'>): number {
  const now = steadyNow();
  if (!heard || heard.serverNow !== waitingServerNow) {
    const aheadMs = Date.parse(waitingServerNow ?? '') - now;
    heard = { serverNow: waitingServerNow, aheadMs: Number.isFinite(aheadMs) ? aheadMs : 0 };
  }
  return now + heard.aheadMs;
}
