import { formatCurrency } from '@/core/text/format';
import type { Ride } from '../record/ride';

/** The reservations that a driver holds, the next pickup first. */
export function driverHomeSchedules<Scheduled extends Ride>(rides: readonly Scheduled[]): Scheduled[] {
  const pickupMs = (ride: Scheduled) => Date.parse(ride.scheduledAt ?? '');
  return rides.filter(isHeldSchedule).sort((a, b) => pickupMs(a) - pickupMs(b) || a.id.localeCompare(b.id));
}

const isHeldSchedule = ({ status, driverId, scheduledAt, scheduledPhase, activityStatus }: Ride) =>
  status === 'RESERVED' &&
  Boolean(driverId && scheduledAt) &&
  (scheduledPhase === 'OWNER_HELD' || scheduledPhase === 'OWNER_LOCKED') &&
  (!activityStatus || activityStatus === 'SCHEDULED' || activityStatus === 'RELAY');

type PlannedRide = Pick<Ride, 'status' | 'scheduledAt'>;

/** Booked for later, and no driver is under way yet. */
export const isAheadOfPickupTime = ({ status, scheduledAt }: PlannedRide): boolean =>
  Boolean(scheduledAt) && (status === 'RESERVED' || status === 'SEARCHING');

export const tripSectionTitle = (ride: PlannedRide): string =>
  isAheadOfPickupTime(ride) ? 'Chuyến lên lịch' : 'Chuyến đang chạy';

/** Writes what is deducted from a driver's fare: always with a minus, whatever the sign of the amount. */
export function formatTripDeduction(amountVnd: number): string {
  if (!Number.isFinite(amountVnd)) return '—';
  const sizeVnd = Math.abs(amountVnd);
  return `${Math.round(sizeVnd) === 0 ? '' : '−'}${formatCurrency(sizeVnd)}`;
}
