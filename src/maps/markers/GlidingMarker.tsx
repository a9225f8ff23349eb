import { type ReactElement, useEffect, useState } from 'react';
import { Easing, type EasingFunction } from 'react-native';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { MapMarker } from '@/platform/map';
import { useReduceMotion } from '@/platform/reduceMotion';
import { useLatest } from '@/platform/useLatest';

interface Glide {
  durationMs: number;
  easing: EasingFunction;
}

/** In step with the camera that follows the vehicle: on the screen the arrow then stands still. */
export const WITH_CAMERA: Glide = { durationMs: 300, easing: Easing.bezier(0.25, 0.1, 0.25, 1) };
/** Positions come about every second: from one to the next without a halt. */
export const FROM_FIX_TO_FIX: Glide = { durationMs: 1_000, easing: Easing.linear };

const LONGEST_GLIDE_M = 200; // a farther one is a correction, not a drive
const CENTER = { x: 0.5, y: 0.5 };

interface Props {
  id: string;
  coordinate: LatLng;
  glide: Glide;
  /** Not drawn again on the way. */
  children: ReactElement;
}

/** A vehicle that moves to its newest place instead of jumping there. */
export function GlidingMarker({ id, coordinate, glide, children }: Props) {
  const { lat, lng } = useGlide(coordinate, glide);
  return (
    <MapMarker id={id} at={[lng, lat]} anchor={CENTER}>
      {children}
    </MapMarker>
  );
}

function useGlide({ lat, lng }: LatLng, { durationMs, easing }: Glide): LatLng {
  const [shown, setShown] = useState<LatLng>({ lat, lng });
  const latestShown = useLatest(shown);
  const reduceMotion = useReduceMotion();

  useEffect(() => {
    const from = latestShown.current;
    if (from.lat === lat && from.lng === lng) return;
    if (reduceMotion || distanceMeters(from, { lat, lng }) > LONGEST_GLIDE_M) return setShown({ lat, lng });

    const startedAt = performance.now();
    let frame = requestAnimationFrame(function step() {
      const share = Math.min(1, (performance.now() - startedAt) / durationMs);
      const way = easing(share);
      setShown({ lat: from.lat + (lat - from.lat) * way, lng: from.lng + (lng - from.lng) * way });
      if (share < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [lat, lng, durationMs, easing, reduceMotion, latestShown]);

  return shown;
}
