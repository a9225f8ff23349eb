/*
 * Draws a route as two lines over the same points, a wide light one and a coloured one, whose
 * widths grow with the zoom. Points and layers are memoized, so `MapLine` gets the same arrays
 * until their inputs change.
 */
import { useMemo } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import { type LngLat, MapLine } from '@/platform/map';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  id: string;
  coordinates: LatLng[];
  color?: string;
  width?: number;
  opacity?: number;
}

/** A route with a light casing. `coordinates` is compared by identity: an unchanged route must be the same array. */
export function GoongRouteLine({ id, coordinates, color = COLORS.primaryPressed, width = 4, opacity = 1 }: Props) {
  // The map takes longitude first, the app's own points name both.
  const points = useMemo(() => coordinates.map(({ lat, lng }): LngLat => [lng, lat]), [coordinates]);
  const layers = useMemo(
    () => [
      { id: `${id}-casing`, color: 'rgba(255,255,255,0.9)', width: casingWidth(width), opacity },
      { id: `${id}-line`, color, width: lineWidth(width), opacity },
    ],
    [id, color, width, opacity],
  );
  // Fewer than two points make no line.
  return points.length < 2 ? null : <MapLine id={`${id}-src`} points={points} layers={layers} />;
}

const byZoom = (...stops: number[]) => ['interpolate', ['linear'], ['zoom'], ...stops];

/**
 * A width of 4 gives 2.4, 4, 8.8 and 16 px at zoom 10, 14, 17 and 20; the casing has 5.4, 7, 12.8
 * and 21.
 */
const lineWidth = (width: number) => byZoom(10, 0.6 * width, 14, width, 17, 2.2 * width, 20, 4 * width);
const casingWidth = (width: number) =>
  byZoom(10, 0.6 * width + 3, 14, width + 3, 17, 2.2 * width + 4, 20, 4 * width + 5);
