import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import type { LatLng } from '@/core/geo/geoMath';
import { latitudeUnderVisualFocus } from '@/maps/camera/cameraGeometry';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import type { GoongMapHandle, MapRegion } from '@/maps/map/mapTypes';
import { DEFAULT_POINT } from '@/maps/places/vietnamArea';

/** What the driver sees of the map, in pixels: its height, and what top bar and sheet cover of it. */
export interface VisibleMap {
  height: number;
  insetTop: number;
  insetBottom: number;
}

const SPAN = 0.02; // degrees
const FIRST_SPAN = 0.03; // without any position
const DRIFT = 0.003;
const SETTLING_MS = 250;

export type HomeCamera = ReturnType<typeof createHomeCamera>;

/** The camera of the home's map. It stays the same object, so moving the map draws no component again. */
export function useDashboardCamera(): HomeCamera {
  return useState(createHomeCamera)[0];
}

/** Whether the driver stands in the middle of what the map shows. */
export const useIsCentered = ({ centered }: HomeCamera): boolean => useStore(centered, (now) => now.isCentered);

function createHomeCamera() {
  const map: { current: GoongMapHandle | null } = { current: null };
  const centered = createStore(() => ({ isCentered: false }));
  const known = getLastKnownCoords();
  let isFollowing = true;
  let isCovered = false;
  let movesByItselfUntil = 0;

  const centerMapOn = (point: LatLng, durationMs = 450) => {
    movesByItselfUntil = performance.now() + durationMs + SETTLING_MS;
    map.current?.animateToRegion(regionFromCoords(point), durationMs);
  };

  return {
    map,
    centered,
    onCenteredChange: (isCentered: boolean) => centered.setState({ isCentered }),
    initialRegion: known ? regionFromCoords(known) : regionFromCoords(DEFAULT_POINT, FIRST_SPAN),

    /** While another screen covers the home, the map does not follow the driver. */
    setCovered(isNowCovered: boolean) {
      isCovered = isNowCovered;
    },
    isFollowing: () => isFollowing && !isCovered,
    centerMapOn,
    /** Moves to the driver and follows them. */
    follow(point: LatLng) {
      isFollowing = true;
      centerMapOn(point);
    },
    /** Shows a whole route, and stops following the driver. */
    showWay(points: LatLng[], focus: LatLng[]) {
      isFollowing = false;
      map.current?.fitToCoordinates(points, { animated: true, focus });
    },

    onRegionChangeStart({ isUserInteraction }: { isUserInteraction: boolean }) {
      if (isUserInteraction) isFollowing = false;
    },
    /** If the map comes to rest away from the driver, it stops following them, whatever has moved it. */
    onRegionChangeComplete(region: MapRegion, driver: LatLng | null, visible: VisibleMap) {
      if (!driver || performance.now() < movesByItselfUntil) return;
      const { latitude, latitudeDelta, longitude } = region;
      const { height, insetTop, insetBottom } = visible;
      const seenLatitude = latitudeUnderVisualFocus(latitude, latitudeDelta, height, insetTop, insetBottom);
      const hasDrifted = Math.abs(seenLatitude - driver.lat) > DRIFT || Math.abs(longitude - driver.lng) > DRIFT;
      if (hasDrifted) isFollowing = false;
    },
  };
}

const regionFromCoords = ({ lat, lng }: LatLng, span = SPAN): MapRegion => ({
  latitude: lat,
  longitude: lng,
  latitudeDelta: span,
  longitudeDelta: span,
});
