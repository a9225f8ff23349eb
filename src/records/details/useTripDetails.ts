import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useEffectEvent } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { isRouteThere } from '@/core/screen/rootNavigation';
import type { RiderRoutes } from '@/core/screen/routes';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { Ride } from '@/rides/record/ride';
import { isRiderCancelledUnmatchedSearch } from '@/rides/record/rideCancellation';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { rideService } from '@/rides/service/rideService';
import { isOlderRecord } from '@/rides/store/recordOrder';
import { useRideStore } from '@/rides/store/rideStore';

export type TripDetails = ReturnType<typeof useTripDetails>;

interface Options {
  role: UserRole;
  rideId: string;
  /** The page was opened from the rider's history. */
  fromHistory: boolean;
  /** The ride that the driver's app follows. */
  driverRide: Ride | null;
}

const NOT_LOADED = 'Không tải được thông tin chuyến. Vui lòng thử lại.';

/** The ride of the page. If the phone has it already, it is shown at once, then as the server has it. */
export function useTripDetails({ role, rideId, fromHistory, driverRide }: Options) {
  const known = useKnownRide(rideId, driverRide);
  const {
    value: ride,
    error,
    ...record
  } = useServerRecord<Ride>({
    subject: rideId,
    read: ({ signal }) => rideService.getRide(rideId, { signal }),
    // Riders see the failure on the page.
    failure: role === 'driver' ? { title: 'Chưa tải được chuyến', text: NOT_LOADED } : undefined,
    known: () => known,
    isOlder: isOlderRecord,
    events: { 'ride:updated': (event) => fieldsOf(event).id === rideId },
  });
  const { take } = record;

  useEffect(() => {
    if (known) take(known);
  }, [known, take]);

  const isStoppedSearch = role === 'rider' && ride !== null && isRiderCancelledUnmatchedSearch(ride);
  const leave = useEffectEvent(useLeaving(fromHistory));
  useEffect(() => {
    if (isStoppedSearch) leave(); // no driver ever accepted the ride, so there is nothing to show
  }, [isStoppedSearch]);

  const failure = error === null ? null : { message: extractFormError(error, NOT_LOADED) };
  return { ...record, ride, failure };
}

/** The ride, if the app already follows it. */
function useKnownRide(rideId: string, driverRide: Ride | null): Ride | null {
  const riderRide = useRideStore(({ activeRide }) => (activeRide?.id === rideId ? activeRide : null));
  const ride = driverRide?.id === rideId ? driverRide : riderRide;
  return ride && isRiderCancelledUnmatchedSearch(ride) ? null : ride;
}

function useLeaving(fromHistory: boolean): () => void {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  return () => {
    const history = { name: 'RiderTabs', params: { screen: 'RiderHistory' } } as const;
    if (fromHistory && navigation.canGoBack()) navigation.goBack();
    else if (isRouteThere(history)) navigation.navigate(history.name, history.params);
    else goRiderHome(navigation);
  };
}
