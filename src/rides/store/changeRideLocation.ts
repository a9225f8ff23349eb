import type { PlacePoint, Ride } from '../record/ride';
import { rideService } from '../service/rideService';
import { dropoffChanges } from './recordOrder';
import { nextMoment, type RideStoreAccess } from './rideState';
import { takeRecord } from './takeRecord';

/** Changes the pickup or the drop-off of the ride on the rider's screen. Answers the ride to show. */
export const changeLocation =
  (store: RideStoreAccess) =>
  async (
    kind: 'pickup' | 'dropoff',
    place: PlacePoint,
    quoteToken: string | undefined,
    rideId: string,
  ): Promise<Ride> => {
    const start = store.get().activeRide;
    if (start?.id !== rideId) throw new Error('Chuyến đang xem đã thay đổi.');
    const askedAt = nextMoment();
    const answer =
      kind === 'pickup'
        ? await rideService.changePickup(rideId, place, quoteToken)
        : await rideService.changeDropoff(rideId, place, quoteToken, dropoffChanges(start));
    takeRecord(store)(answer, askedAt);
    const { activeRide } = store.get();
    return activeRide?.id === rideId ? activeRide : answer;
  };
