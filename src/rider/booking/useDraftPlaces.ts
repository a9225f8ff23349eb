/*
 * Fills gaps in the booking draft of the store and returns nothing to the screen. A missing pickup
 * is taken from the phone's position, and a point whose address is only a coordinate label gets a
 * new address lookup. Both wait for answers, so each result is checked against the current draft
 * before it is written.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useRef } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { ensureCoreLocationPermission } from '@/maps/location/ensureLocation';
import { isTooVague } from '@/maps/location/pickupFix';
import { reverseGeocode } from '@/maps/places/addressLookup';
import { isCoordinateLabel } from '@/maps/places/vietnamArea';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { mayBook } from './useShownRide';

/**
 * Completes the places of the draft: the first pickup comes from the phone's position, and points without an address
 * get one.
 */
export function useDraftPlaces(): void {
  useFirstPickup();
  useNamedPoint('pickup');
  useNamedPoint('intermediateDestination');
  useNamedPoint('dropoff');
  useClearEditFieldOnStopChange();
}

function useFirstPickup() {
  const { isFocused } = useNavigation();
  useEffect(() => {
    const search = new AbortController();
    const { signal } = search;
    // Asked before the start and again after each wait, since by then the rider may have chosen a
    // pickup, left the screen or got a ride.
    const isWanted = () => !signal.aborted && isFocused() && mayBook() && !useBookingStore.getState().pickup;
    const locate = async () => {
      const fix = await ensureCoreLocationPermission({
        preferFresh: true,
        automaticPermission: true,
        signal,
        shouldContinue: isWanted,
      });
      if (!fix || isTooVague(fix) || !isWanted()) return;
      const address = await reverseGeocode(fix.lat, fix.lng);
      if (isWanted()) useBookingStore.getState().setPickup({ ...fix, address });
    };
    if (isWanted()) locate().catch(() => {}); // without a position, the rider chooses the pickup in the location picker
    return () => search.abort();
  }, [isFocused]);
}

const SETTERS = {
  pickup: 'setPickup',
  intermediateDestination: 'setIntermediateDestination',
  dropoff: 'setDropoff',
} as const satisfies Record<keyof BookingPoints, string>;

function useNamedPoint(field: keyof BookingPoints) {
  const point = useBookingStore((draft) => draft[field]);
  useEffect(() => {
    if (!point || !isCoordinateLabel(point.address)) return;
    void reverseGeocode(point.lat, point.lng).then((address) => {
      const draft = useBookingStore.getState();
      // A point replaced during the lookup is a different object, so the newer one stays. An
      // answer that is still a coordinate label is not stored, because the new point object would
      // start the same lookup again.
      if (draft[field] === point && !isCoordinateLabel(address)) draft[SETTERS[field]]({ ...point, address });
    });
  }, [point, field]);
}

/** Once a stop is added or removed, the back button no longer leads to the point that was edited last. */
function useClearEditFieldOnStopChange() {
  const { setParams } = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const hasStop = useBookingStore((draft) => draft.intermediateDestination !== null);
  // Starts equal to the current value, so the first run keeps a `locationEditField` the screen was
  // opened with. Swapping one stop for another is no change either.
  const hadStop = useRef(hasStop);
  useEffect(() => {
    if (hadStop.current !== hasStop) setParams({ locationEditField: undefined });
    hadStop.current = hasStop;
  }, [hasStop, setParams]);
}
