import type { Ride } from '@/rides/record/ride';
import { riderLiked } from '@/rides/record/rideRating';

const isCompleted = (ride: Ride | null) => ride?.status === 'COMPLETED';

/** The ride to show: as the store follows it, or as the page has read it. A completed ride never goes back. */
export function shownArrivalRide(rideId: string, followed: Ride | null, read: Ride | null): Ride | null {
  const ownRead = read?.id === rideId ? read : null;
  if (followed?.id !== rideId) return ownRead;
  return isCompleted(ownRead) && !isCompleted(followed) ? ownRead : followed;
}

/** Whether an answer may take the place of the ride on screen: one that began before the ride was rated may not. */
export function takesRecord(answer: Ride, shown: Ride | null): boolean {
  if (!shown) return true;
  if (answer.id !== shown.id || (isCompleted(shown) && !isCompleted(answer))) return false;
  return riderLiked(shown) === null || riderLiked(answer) !== null;
}
