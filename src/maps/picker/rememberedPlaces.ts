import type { LatLng } from '@/core/geo/geoMath';
import { type RecentPlace, SAME_PLACE_DEGREES } from '../places/recentPlaces';
import { areWithin } from '../places/storedPlaces';

const MAX_LISTED = 6;

/** The recent places to offer, without the present place of the row. */
export const otherRecentPlaces = (places: RecentPlace[], present: LatLng | null): RecentPlace[] =>
  places.filter((place) => !present || !areWithin(SAME_PLACE_DEGREES, place, present)).slice(0, MAX_LISTED);

export const isFavorite = (place: LatLng, favorites: LatLng[]): boolean =>
  favorites.some((favorite) => areWithin(0.0001, place, favorite));
