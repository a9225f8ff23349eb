import type { Ride } from '../record/ride';

export const dropoffChanges = (ride: Ride): number => ride.dropoffChangeCount ?? 0;

export const isOver = ({ status }: Ride): boolean => status === 'CANCELLED' || status === 'COMPLETED';

/**
 * Compares two records of one ride by their content: below 0 if `ride` is older than `known`, above 0 if it is newer, 0
 * if they do not say. Events and answers overtake each other, so the last one to arrive may not be the newest.
 */
export function compareRecords(ride: Ride, known: Ride): number {
  const order = Number(isOver(ride)) - Number(isOver(known)) || dropoffChanges(ride) - dropoffChanges(known);
  const [steps, knownSteps] = [stepsOf(ride), stepsOf(known)];
  if (order || !steps || !knownSteps) return order; // a record without its history may also lack the fields below
  return (
    steps - knownSteps ||
    timeOf(ride.pickupChangedAt) - timeOf(known.pickupChangedAt) ||
    factsWithinStatus(ride) - factsWithinStatus(known)
  );
}

export const isOlderRecord = (ride: Ride, known: Ride): boolean => compareRecords(ride, known) < 0;

/** How many statuses the ride has had. 0 if the history is missing or lacks the present status: it cannot tell then. */
const stepsOf = ({ status, statusHistory }: Ride) =>
  statusHistory?.at(-1)?.status === status ? statusHistory.length : 0;

const factsWithinStatus = (ride: Ride) =>
  [ride.intermediateDestinationArrivedAt, ride.paymentSummaryReadyAt, ride.rating].filter(Boolean).length;

/** In epoch ms; 0 if there is no time. */
export const timeOf = (text: Ride['pickupChangedAt']) => (text ? Date.parse(text) : 0);
