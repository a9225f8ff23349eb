/*
 * Keeps the places that a rider confirmed lately, pickups and destinations apart, newest first.
 * Both lists come from `createRecentList`, which adds order, a maximum length and missing
 * addresses to `createStoredPlaces`. Reading returns the list as stored and starts `refreshLabels`
 * in the background, so an address found there appears on a later read.
 */
import type { LatLng } from '@/core/geo/geoMath';
import { reverseGeocode } from './addressLookup';
import { areWithin, createStoredPlaces, isLabelledPlace, type LabelledPlace } from './storedPlaces';
import { isCoordinateLabel } from './vietnamArea';

/** A place that the rider confirmed before. */
export type RecentPlace = LabelledPlace;

const MAX_PLACES = 10;
/**
 * About 33 metres from north to south. Points that differ by no more than this in both directions
 * count as one place.
 */
export const SAME_PLACE_DEGREES = 0.0003;
const REFRESHED_PLACES = 3;
const PAUSE_AFTER_FAILURE_MS = 300_000;

const pickups = createRecentList('recent_pickups');
const destinations = createRecentList('recent_destinations');

/** Newest first. Never fails. */
export const getRecentPickups = (): Promise<RecentPlace[]> => pickups.get();
export const getRecentDestinations = (): Promise<RecentPlace[]> => destinations.get();
export const addRecentPickup = (place: RecentPlace): Promise<void> => pickups.add(place);
export const addRecentDestination = (place: RecentPlace): Promise<void> => destinations.add(place);

function createRecentList(key: 'recent_pickups' | 'recent_destinations') {
  const stored = createStoredPlaces(key, isLabelledPlace);
  // Times by `Date.now()` before which a point is not looked up again. Kept in memory only, so a
  // restart forgets them.
  const pausedUntil = new Map<string, number>();
  let isRefreshing = false;

  return {
    async get(): Promise<RecentPlace[]> {
      const places = await stored.read();
      // Not awaited: the list must not wait for the network.
      refreshLabels(places);
      return places;
    },

    async add({ label, lat, lng }: RecentPlace): Promise<void> {
      const place = { label: label.trim(), lat, lng };
      if (!place.label) return;
      // Drops the earlier entry of the same place, so choosing it again moves it to the top under
      // its new label.
      const isElsewhere = (other: LatLng) => !areWithin(SAME_PLACE_DEGREES, other, place);
      try {
        await stored.change((places) => [place, ...places.filter(isElsewhere)].slice(0, MAX_PLACES));
      } catch {
        // If the place cannot be stored, the rider has to search for it again.
      }
    },
  };

  /** Looks up the addresses of places that were stored without one, for the next time that the list is read. */
  async function refreshLabels(places: RecentPlace[]): Promise<void> {
    const unnamed = places
      .slice(0, REFRESHED_PLACES)
      .filter((place) => isCoordinateLabel(place.label) && Date.now() >= (pausedUntil.get(pointKey(place, 4)) ?? 0));
    if (isRefreshing || unnamed.length === 0) return;
    isRefreshing = true;
    const found = new Map<string, string>();
    await Promise.all(
      unnamed.map(async (place) => {
        const label = await reverseGeocode(place.lat, place.lng);
        // Coordinates as the answer mean that no address was found.
        if (isCoordinateLabel(label)) pausedUntil.set(pointKey(place, 4), Date.now() + PAUSE_AFTER_FAILURE_MS);
        else found.set(pointKey(place, 5), label);
      }),
    );
    if (found.size > 0) {
      // Applied to the list as it is stored by then, not to `places`, so that a place added during
      // the lookups is kept.
      const rename = (place: RecentPlace) => ({ ...place, label: found.get(pointKey(place, 5)) ?? place.label });
      await stored.change((now) => now.map(rename)).catch(() => undefined);
    }
    isRefreshing = false;
  }
}

const pointKey = ({ lat, lng }: LatLng, decimals: number) => `${lat.toFixed(decimals)},${lng.toFixed(decimals)}`;
