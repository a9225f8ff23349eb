import type { LatLng } from '@/core/geo/geoMath';
import type { RecentPlace } from '../places/recentPlaces';

const MAX_LISTED = 6;

const isWithin = (degrees: number, a: LatLng, b: LatLng) =>
  Math.abs(a.lat - b.lat) <= degrees && Math.abs(a.lng - b.lng) <= degrees;

/** The recent places worth offering beside the row's present one. */
export const otherRecentPlaces = (places: RecentPlace[], present: LatLng | null): RecentPlace[] =>
  places.filter((place) => !present || !isWithin(0.0003, place, present)).slice(0, MAX_LISTED);

export const isFavorite = (place: LatLng, favorites: LatLng[]): boolean =>
  favorites.some((favorite) => isWithin(0.0001, place, favorite));
