import type { Ride } from '../record/ride';

export const dropoffChanges = (ride: Ride): number => ride.dropoffChangeCount ?? 0;

export const isOver = ({ status }: Ride): boolean => status === 'CANCELLED' || status === 'COMPLETED';

/**
 * Whether a record of the same ride is older than the one at hand. Events keep their order among themselves, but a late
 * one may come after a read that was ahead of it.
 */
export function isOlderRecord(ride: Ride, known: Ride): boolean {
  if (dropoffChanges(ride) !== dropoffChanges(known)) return dropoffChanges(ride) < dropoffChanges(known);

  const [steps, knownSteps] = [ride.statusHistory?.length, known.statusHistory?.length];
  if (!steps || !knownSteps) return false;
  if (steps !== knownSteps) return steps < knownSteps;
  return (
    timeOf(ride.pickupChangedAt) < timeOf(known.pickupChangedAt) ||
    SET_ONCE_WITHIN_A_STATUS.some((field) => known[field] && !ride[field])
  );
}

const SET_ONCE_WITHIN_A_STATUS = ['intermediateDestinationArrivedAt', 'paymentSummaryReadyAt', 'rating'] as const;

/** In epoch ms; 0 where there is none. */
export const timeOf = (text: Ride['pickupChangedAt']) => (text ? Date.parse(text) : 0);
