import { useEffect, useState } from 'react';
import { withJitter } from '@/core/api/withJitter';
import { steadyNow } from '@/core/clock/steadyNow';
import type { LatLng } from '@/core/geo/geoMath';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { lookupAddress } from '@/maps/places/addressLookup';
import { MapLookupError } from '@/maps/places/mapLookupError';
import { type PlaceSuggestion, resolvePlaceDetail, searchAddress } from '@/maps/places/placeSearch';
import { isCoordinateLabel } from '@/maps/places/vietnamArea';
import type { PlacePoint } from '@/rides/record/ride';

const TYPING_PAUSE_MS = 350;
const MIN_LENGTH = 2;

interface Options {
  label: string;
  value: PlacePoint | null;
  onChange: (place: PlacePoint) => void;
  disabled: boolean;
}

interface Pin extends LatLng {
  address: string;
  /** The rider has moved the pin since `address` was looked up. */
  isMoved: boolean;
}

export type AddressPicker = ReturnType<typeof useAddressPicker>;

/** The state of the address picker: the rider searches for an address, then adjusts the pin on a map. */
export function useAddressPicker({ label, value, onChange, disabled }: Options) {
  const begin = useVisit(`${label} ${disabled}`); // a new lookup cancels the one before
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [retries, setRetries] = useState(0);
  const [found, setFound] = useState<{ to: string; places: PlaceSuggestion[] } | null>(null);
  const [pin, setPin] = useState<Pin | null>(null);
  const [isDragging, setDragging] = useState(false);
  const [isLookingUp, setLookingUp] = useState(false);
  const [error, setError] = useState('');

  const wanted = query.trim();
  const search = isOpen && !pin && wanted.length >= MIN_LENGTH ? `${retries} ${wanted}` : null;
  const current = search !== null && found?.to === search ? found : null; // ignores results for an earlier text

  const stop = () => {
    begin();
    setLookingUp(false);
    setError('');
  };

  /** Runs one lookup, unless another is running. A text that `task` returns is shown as the error. */
  const lookUp = async (task: (visit: Visit) => Promise<string | null>) => {
    const visit = isLookingUp || disabled ? null : begin();
    if (!visit) return;
    setLookingUp(true);
    setError('');
    const failure = await task(visit);
    if (!visit.isCurrent()) return;
    setLookingUp(false);
    if (failure) setError(failure);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `begin` is another visit of the form
  useEffect(() => {
    setOpen(false);
    setLookingUp(false);
  }, [begin]);

  useEffect(() => {
    if (search === null) return;
    const timer = setTimeout(async () => {
      const visit = begin();
      if (!visit) return;
      try {
        const places = await askProvider(visit, () => searchAddress(wanted, getLastKnownCoords(), true));
        if (visit.isCurrent()) setFound({ to: search, places });
      } catch (failure) {
        if (!visit.isCurrent()) return;
        setFound({ to: search, places: [] });
        if (!isCancelled(failure)) setError('Chưa tìm được địa chỉ. Thử lại.');
      }
    }, TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [begin, search, wanted]);

  return {
    isOpen,
    query,
    pin,
    error,
    places: current?.places ?? [],
    isSearching: search !== null && !current,
    hasFoundNothing: current?.places.length === 0 && !error,
    isLookingUp,
    /** The rider is dragging the map. */
    isDragging,

    open() {
      if (disabled || !begin()) return;
      setPin(value && { ...value, isMoved: false });
      setDragging(false);
      setQuery('');
      setFound(null);
      setError('');
      setOpen(true);
    },

    close() {
      stop();
      setOpen(false);
    },

    changeQuery(text: string) {
      stop();
      setQuery(text);
    },

    /** The Search key of the keyboard repeats the search, even for the same text. */
    submitQuery() {
      stop();
      setRetries((before) => before + 1);
    },

    chooseOther() {
      stop();
      setQuery('');
      setPin(null);
    },

    pick: ({ placeId, label: name, sessionToken }: PlaceSuggestion) =>
      lookUp(async (visit) => {
        try {
          const place = await askProvider(visit, () => resolvePlaceDetail(placeId, name, sessionToken, true));
          if (place && visit.isCurrent())
            setPin({ lat: place.lat, lng: place.lng, address: place.label, isMoved: false });
          return null;
        } catch (failure) {
          return isUnknownPlace(failure)
            ? 'Chưa xác định được tọa độ. Chọn lại địa chỉ.'
            : 'Chưa lấy được vị trí. Thử lại.';
        }
      }),

    startDrag() {
      stop();
      setDragging(true);
    },

    /** The map has stopped moving, with the point `to` under the pin. */
    endDrag(to: LatLng, byRider: boolean) {
      setDragging(false);
      if (byRider) setPin((before) => before && { ...before, ...to, isMoved: true });
    },

    confirm: () =>
      lookUp(async (visit) => {
        if (!pin) return null;
        const { lat, lng } = pin;
        try {
          const address = pin.isMoved
            ? await askProvider(visit, () => lookupAddress(lat, lng, visit.signal))
            : pin.address;
          if (!address.trim() || isCoordinateLabel(address)) return NO_ADDRESS;
          if (!visit.isCurrent()) return null;
          onChange({ lat, lng, address });
          setOpen(false);
          return null;
        } catch (failure) {
          return isUnknownPlace(failure) ? NO_ADDRESS : 'Chưa xác định được địa chỉ. Thử lại.';
        }
      }),
  };
}

const REPEAT_AFTER_MS = [400, 1_000, 2_200];
const REPEAT_LIMIT_MS = 8_000; // a lookup that fails after this time is not retried: the rider is told

/**
 * Retries a lookup while the connection is poor. `apiClient` does so by itself, but the map provider is not called
 * through it.
 */
async function askProvider<Answer>(visit: Visit, ask: () => Promise<Answer>): Promise<Answer> {
  const startedAt = steadyNow();
  for (const pauseMs of REPEAT_AFTER_MS) {
    try {
      return await ask();
    } catch (failure) {
      const mayPass = failure instanceof MapLookupError && failure.retryable;
      if (!mayPass || steadyNow() - startedAt >= REPEAT_LIMIT_MS) throw failure;
    }
    await new Promise((resolve) => setTimeout(resolve, withJitter(pauseMs)));
    if (!visit.isCurrent()) throw new MapLookupError('cancelled');
  }
  return ask();
}

const NO_ADDRESS = 'Chưa xác định được địa chỉ tại ghim. Thử lại.';

const isUnknownPlace = (error: unknown) => error instanceof MapLookupError && error.kind === 'not_found';
const isCancelled = (error: unknown) => error instanceof MapLookupError && error.kind === 'cancelled';
