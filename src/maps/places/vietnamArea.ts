import type { LatLng } from '@/core/geo/geoMath';

/** The middle of Ho Chi Minh City, where maps and searches begin if no better place is known. */
export const DEFAULT_POINT: Readonly<LatLng> = { lat: 10.7769, lng: 106.7009 };

export function coordsInVietnam({ lat, lng }: LatLng): boolean {
  return lat >= 8 && lat <= 23.5 && lng >= 102 && lng <= 110.5;
}

/** The point around which a search ranks its results. */
export function searchBias(point?: LatLng | null): LatLng {
  return point && coordsInVietnam(point) ? point : DEFAULT_POINT;
}

/** Whether a label such as "10.77690, 106.70090" still has to be replaced by an address. */
export function isCoordinateLabel(label?: string | null): boolean {
  return /^\s*-?\d+(\.\d+)?\s*,\s*-?\d+(\.\d+)?\s*$/.test(label ?? '');
}
