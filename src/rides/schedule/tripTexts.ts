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

export function tripSectionTitle(ride: Pick<Ride, 'status' | 'scheduledAt'>): string {
  const isAhead = Boolean(ride.scheduledAt) && (ride.status === 'RESERVED' || ride.status === 'SEARCHING');
  return isAhead ? 'Chuyến lên lịch' : 'Chuyến đang chạy';
}

/** What is taken off a driver's fare. Always a minus, however the amount was signed. */
export function formatTripDeduction(amountVnd: number): string {
  if (!Number.isFinite(amountVnd)) return '—';
  const sizeVnd = Math.abs(amountVnd);
  return `${Math.round(sizeVnd) === 0 ? '' : '−'}${formatCurrency(sizeVnd)}`;
}
