/*
 * Composes the map from hooks that build on each other: the ride gives the points, the points give
 * the route preview, and both steer the camera together with the height that the sheet covers.
 * Lines, pins and vehicle are drawn inside the map, while the buttons lie beside it as an overlay.
 * Without a ride, the vehicle and the buttons are left out.
 */
import { useState } from 'react';
import { GoongMap } from '@/maps/map/GoongMap';
import type { BookingAction } from '../booking/useBookingAction';
import type { SheetLayout } from '../booking/useSheetLayout';
import type { ShownRide } from '../booking/useShownRide';
import { regionAround } from './bookingFraming';
import { DriverVehicle } from './DriverVehicle';
import { TripLines } from './TripLines';
import { TripMapButtons } from './TripMapButtons';
import { TripPins } from './TripPins';
import { tripMapFrame } from './tripMapFrame';
import { useBookingCamera } from './useBookingCamera';
import { useTripPoints } from './useTripPoints';
import { useTripRoutePreview } from './useTripRoutePreview';

/**
 * Used for the initial region alone, and just when a pickup is known at that time. Later views
 * come from the camera hook.
 */
const FIRST_SPAN = 0.02; // degrees

interface BookingMapProps {
  shown: ShownRide;
  sheet: SheetLayout;
  action: BookingAction;
  /** The map has been drawn. */
  onDrawn(): void;
}

/** The map behind the form and behind a ride. During the search for a driver, `SearchingMap` replaces it. */
export function BookingMap({ shown: { ride }, sheet, action, onDrawn }: BookingMapProps) {
  const points = useTripPoints(ride);
  const route = useTripRoutePreview(ride, points);
  const camera = useBookingCamera({ ride, points, route, coveredHeight: sheet.coveredHeight });
  // Reported by the map and passed on to the buttons, which hide the locate button while the rider
  // is already in the centre.
  const [isRiderCentered, setRiderCentered] = useState(false);

  return (
    <>
      <GoongMap
        ref={camera.map}
        initialRegion={points.pickup ? regionAround(points.pickup, FIRST_SPAN) : undefined}
        {...tripMapFrame(sheet)}
        progressiveReveal
        retryInPlace={action.busy || ride !== null}
        showsUserLocation
        onCurrentLocationCenteredChange={setRiderCentered}
        onRegionChangeStart={camera.onRegionChangeStart}
        onPresentationReady={onDrawn}
      >
        <TripLines ride={ride} route={route} />
        <TripPins ride={ride} points={points} action={action} />
        {ride && <DriverVehicle ride={ride} />}
      </GoongMap>
      {ride && <TripMapButtons ride={ride} sheet={sheet} camera={camera} isRiderCentered={isRiderCentered} />}
    </>
  );
}
