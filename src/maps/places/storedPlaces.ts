import { failAfter, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { isLatLng, type LatLng } from '@/core/geo/geoMath';
import { storage } from '@/platform/storage';

export interface LabelledPlace extends LatLng {
  label: string;
}

export const isLabelledPlace = (value: unknown): value is LabelledPlace =>
  isLatLng(value) && typeof (value as Partial<LabelledPlace>).label === 'string';

/** Whether two points differ by no more than this in either direction. */
export const areWithin = (degrees: number, a: LatLng, b: LatLng): boolean =>
  Math.abs(a.lat - b.lat) <= degrees && Math.abs(a.lng - b.lng) <= degrees;

/** A list of places on the phone. What cannot be read counts as absent. */
export function createStoredPlaces<Place>(key: string, isPlace: (value: unknown) => value is Place) {
  let lastChange: Promise<unknown> = Promise.resolve();

  const readStored = async () => parsePlaces(await storage.get(key), isPlace);

  return {
    read: (): Promise<Place[]> => readStored().catch(() => []),
    /**
     * One change after the other, each on the list that the one before has written. Fails when the phone does not give that
     * list out: the places on it would be gone.
     */
    change(next: (places: Place[]) => Place[]): Promise<Place[]> {
      const change = lastChange.then(async () => {
        const places = next(await readStored());
        await storage.set(key, JSON.stringify(places));
        return places;
      });
      lastChange = change.catch(() => undefined);
      return failAfter(STORAGE_LIMIT_MS, change);
    },
  };
}

function parsePlaces<Place>(text: string | null, isPlace: (value: unknown) => value is Place): Place[] {
  try {
    const places: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(places) ? places.filter(isPlace) : [];
  } catch {
    return [];
  }
}
