import type { Ride } from '../record/ride';

export const dropoffChanges = (ride: Ride): number => ride.dropoffChangeCount ?? 0;

export const isOver = ({ status }: Ride): boolean => status === 'CANCELLED' || status === 'COMPLETED';

/**
 * Orders two records of one ride by what they say: below 0, `ride` is older than `known`; above 0, it is newer; 0 when they
 * do not tell. Events and answers overtake each other, so the last one to arrive need not be the newest.
 */
export function compareRecords(ride: Ride, known: Ride): number {
  const order = Number(isOver(ride)) - Number(isOver(known)) || dropoffChanges(ride) - dropoffChanges(known);
  const [steps, knownSteps] = [ride.statusHistory?.length, known.statusHistory?.length];
  if (order || !steps || !knownSteps) return order; // a record without its history may lack the rest, too
  return (
    steps - knownSteps ||
    timeOf(ride.pickupChangedAt) - timeOf(known.pickupChangedAt) ||
    factsWithinStatus(ride) - factsWithinStatus(known)
  );
}

export const isOlderRecord = (ride: Ride, known: Ride): boolean => compareRecords(ride, known) < 0;

const factsWithinStatus = (ride: Ride) =>
  [ride.intermediateDestinationArrivedAt, ride.paymentSummaryReadyAt, ride.rating].filter(Boolean).length;

/** In epoch ms; 0 where there is none. */
export const timeOf = (text: Ride['pickupChangedAt']) => (text ? Date.parse(text) : 0);
