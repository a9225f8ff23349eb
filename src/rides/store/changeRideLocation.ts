import type { PlacePoint, Ride } from '../record/ride';
import { isPickupRouteStatus } from '../record/rideStops';
import { rideService } from '../service/rideService';
import { dropoffChanges, isOver } from './recordOrder';
import { type RideStoreAccess, raiseWriteRevision, writeRevision } from './rideState';

/** Moves the pickup or the drop-off of the ride that the rider looks at. Answers the ride to show. */
export const changeLocation =
  ({ get, set }: RideStoreAccess) =>
  async (
    kind: 'pickup' | 'dropoff',
    place: PlacePoint,
    quoteToken: string | undefined,
    rideId: string,
  ): Promise<Ride> => {
    const start = get().activeRide;
    if (start?.id !== rideId) throw new Error('Chuyến đang xem đã thay đổi.');

    const revision = raiseWriteRevision();
    const answer =
      kind === 'pickup'
        ? await rideService.changePickup(rideId, place, quoteToken)
        : await rideService.changeDropoff(rideId, place, quoteToken, dropoffChanges(start));

    const { activeRide: known, cancelling } = get();
    if (known?.id !== rideId) return answer;
    if (writeRevision() !== revision || cancelling) return known;

    raiseWriteRevision(); // the answer to a read that began before the change is dropped
    const isNews = kind === 'pickup' ? isPickupNews(known, start) : isDropoffNews(answer, known, start);
    if (!isNews) return known;
    set({ activeRide: answer });
    return answer;
  };

const isPickupNews = (known: Ride, start: Ride) =>
  isPickupRouteStatus(known.status) && (known === start || !known.pickupChangedAt);

/** Whether the answer says more than what the socket brought while it was on its way. */
function isDropoffNews(answer: Ride, known: Ride, start: Ride): boolean {
  if (dropoffChanges(known) > dropoffChanges(answer) || isOver(known)) return false;
  if (dropoffChanges(answer) > dropoffChanges(known)) return true;
  const showsTheSame = known !== start && known.status === answer.status;
  const isFurtherOn =
    (known.status !== start.status && answer.status === start.status) ||
    (Boolean(known.intermediateDestinationArrivedAt) && !answer.intermediateDestinationArrivedAt);
  return !showsTheSame && !isFurtherOn;
}
