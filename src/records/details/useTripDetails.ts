import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffect, useState } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError } from '@/core/api/apiErrors';
import { followSocket } from '@/core/api/followSocket';
import type { UserRole } from '@/core/config/appVariant';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { isRouteThere } from '@/core/screen/rootNavigation';
import type { RiderRoutes } from '@/core/screen/routes';
import { useVisit } from '@/core/screen/useVisit';
import { useLatest } from '@/platform/useLatest';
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
  /** The rider came from their history. */
  fromHistory: boolean;
  /** The ride that the driver's app follows. */
  driverRide: Ride | null;
}

/** The ride of the page: at once as the phone knows it, then as the server answers. Read anew whenever it changes. */
export function useTripDetails({ role, rideId, fromHistory, driverRide }: Options) {
  const known = useKnownRide(rideId, driverRide);
  const [shown, setShown] = useState({ ride: known, known });
  const [failure, setFailure] = useState<{ message: string | null } | null>(null);
  const leave = useLeaving(fromHistory);
  const begin = useVisit(rideId);

  if (shown.known !== known) setShown({ ride: newerOf(known, shown.ride), known });
  const latest = useLatest({ leave, hasRide: shown.ride !== null });

  /** Shows a newer record. A search that the rider stopped before anybody took it is not worth a page. */
  const take = useCallback(
    (ride: Ride) => {
      if (role === 'rider' && isRiderCancelledUnmatchedSearch(ride)) latest.current.leave();
      else setShown((before) => ({ ...before, ride }));
    },
    [role, latest],
  );

  const reload = useCallback(async () => {
    const visit = begin();
    if (!visit) return;
    const { signal, isCurrent } = visit;
    setFailure(null);
    try {
      const ride = await rideService.getRide(rideId, { signal });
      if (isCurrent()) take(ride);
    } catch (error) {
      if (!isCurrent()) return;
      const message = extractFormError(error, 'Không tải được thông tin chuyến. Vui lòng thử lại.');
      setFailure({ message });
      const isUntold = role === 'driver' && !latest.current.hasRide;
      if (isUntold && message) void showQueuedAlert('Chưa tải được chuyến', message, { isCurrent });
    }
  }, [begin, rideId, role, take, latest]);

  useEffect(() => {
    void reload();
    const onRide = (event: unknown) => fieldsOf(event).id === rideId && void reload();
    return followSocket({ 'ride:updated': onRide }, reload);
  }, [reload, rideId]);

  return { ride: shown.ride, failure, take, reload };
}

/** The ride, when it is the one that the app follows. */
function useKnownRide(rideId: string, driverRide: Ride | null): Ride | null {
  const riderRide = useRideStore(({ activeRide }) => (activeRide?.id === rideId ? activeRide : null));
  const ride = driverRide?.id === rideId ? driverRide : riderRide;
  return ride && isRiderCancelledUnmatchedSearch(ride) ? null : ride;
}

function newerOf(known: Ride | null, shown: Ride | null): Ride | null {
  if (!known || !shown) return known ?? shown;
  return isOlderRecord(known, shown) ? shown : known;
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
