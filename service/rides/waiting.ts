// How long a driver has to wait at the pickup before they may report that nobody came.
import { now, timeText } from '../base/clock.ts';
import type { Ride } from './ride.ts';

const NO_SHOW_WAIT_S = 1_200;

/** Before the time of a scheduled pickup nobody is late. */
export function waitingStartsAt({ arrivedAt, scheduledAt }: Ride): string | null {
  if (arrivedAt === null || scheduledAt === null) return arrivedAt;
  return arrivedAt > scheduledAt ? arrivedAt : scheduledAt;
}

export function noShowPolicy(ride: Ride) {
  const startsAt = ride.status === 'ARRIVED' ? waitingStartsAt(ride) : null;
  const waitedSeconds = startsAt === null ? 0 : Math.max(0, Math.floor((now() - Date.parse(startsAt)) / 1_000));
  return {
    applies: ride.status === 'ACCEPTED' || ride.status === 'ARRIVED',
    canReportNoShow: waitedSeconds >= NO_SHOW_WAIT_S,
    waitedSeconds,
    noShowWaitSeconds: NO_SHOW_WAIT_S,
    waitingStartsAt: startsAt,
    serverNow: timeText(),
    noShowEligibleAt: startsAt === null ? null : timeText(Date.parse(startsAt) + NO_SHOW_WAIT_S * 1_000),
  };
}
