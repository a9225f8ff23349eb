// How long a driver has to wait at the pickup before they may report that nobody came.
import { z } from 'zod';
import { now, timeText } from '../base/clock.ts';
import { setting } from '../base/state.ts';
import type { Ride } from './ride.ts';

const noShow = setting('noShow', z.strictObject({ waitSeconds: z.number().nonnegative() }), { waitSeconds: 1_200 });

/** When the driver's waiting time begins: at the arrival, but not before the reserved time. */
export function waitingStartsAt({ arrivedAt, scheduledAt }: Ride): string | null {
  if (arrivedAt === null || scheduledAt === null) return arrivedAt;
  return arrivedAt > scheduledAt ? arrivedAt : scheduledAt;
}

export function noShowPolicy(ride: Ride) {
  const { waitSeconds } = noShow;
  const startsAt = ride.status === 'ARRIVED' ? waitingStartsAt(ride) : null;
  const waitedMs = startsAt === null ? 0 : Math.max(0, now() - Date.parse(startsAt));
  return {
    applies: ride.status === 'ACCEPTED' || ride.status === 'ARRIVED',
    canReportNoShow: startsAt !== null && waitedMs >= waitSeconds * 1_000,
    waitedSeconds: Math.floor(waitedMs / 1_000),
    noShowWaitSeconds: waitSeconds,
    waitingStartsAt: startsAt,
    serverNow: timeText(),
    noShowEligibleAt: startsAt === null ? null : timeText(Date.parse(startsAt) + waitSeconds * 1_000),
  };
}
