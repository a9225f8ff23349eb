import { type ReactElement, type RefObject, useEffect, useRef, useState } from 'react';
import { Easing, type EasingFunction } from 'react-native';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { type LngLat, MapMarker, type MapMarkerHandle } from '@/platform/map';
import { useReduceMotion } from '@/platform/reduceMotion';

interface Glide {
  durationMs: number;
  easing: EasingFunction;
}

/** The timing of the camera that follows the vehicle. With the same timing, the arrow stands still on the screen. */
export const WITH_CAMERA: Glide = { durationMs: 300, easing: Easing.bezier(0.25, 0.1, 0.25, 1) };
/** Positions come about every second, so the vehicle moves from one to the next without stopping. */
export const FROM_FIX_TO_FIX: Glide = { durationMs: 1_000, easing: Easing.linear };

const LONGEST_GLIDE_M = 200; // a longer way is a corrected position: the marker jumps
const CENTER = { x: 0.5, y: 0.5 };

interface Props {
  id: string;
  coordinate: LatLng;
  glide: Glide;
  /** Not rendered again while the marker moves. */
  children: ReactElement;
}

/** A vehicle that glides to its newest position instead of jumping. The marker moves without React renders. */
export function GlidingMarker({ id, coordinate, glide, children }: Props) {
  const marker = useRef<MapMarkerHandle>(null);
  const [start] = useState<LngLat>([coordinate.lng, coordinate.lat]);
  useGlide(marker, coordinate, glide);
  return (
    <MapMarker ref={marker} id={id} at={start} anchor={CENTER}>
      {children}
    </MapMarker>
  );
}

function useGlide(
  marker: RefObject<MapMarkerHandle | null>,
  { lat, lng }: LatLng,
  { durationMs, easing }: Glide,
): void {
  const shown = useRef<LatLng>({ lat, lng });
  const reduceMotion = useReduceMotion();

  useEffect(() => {
    const from = shown.current;
    const show = (way: number) => {
      shown.current = { lat: from.lat + (lat - from.lat) * way, lng: from.lng + (lng - from.lng) * way };
      marker.current?.moveTo([shown.current.lng, shown.current.lat]);
    };
    if (from.lat === lat && from.lng === lng) return;
    if (reduceMotion || distanceMeters(from, { lat, lng }) > LONGEST_GLIDE_M) return show(1);

    const startedAt = performance.now();
    let frame = requestAnimationFrame(function step() {
      const share = Math.min(1, (performance.now() - startedAt) / durationMs);
      show(easing(share));
      if (share < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [marker, lat, lng, durationMs, easing, reduceMotion]);
}
