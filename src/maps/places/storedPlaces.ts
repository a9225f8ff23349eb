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

  async function read(): Promise<Place[]> {
    try {
      const places: unknown = JSON.parse((await storage.get(key)) ?? '[]');
      return Array.isArray(places) ? places.filter(isPlace) : [];
    } catch {
      return [];
    }
  }

  return {
    read,
    /** One change after the other, each on the list that the one before has written. */
    change(next: (places: Place[]) => Place[]): Promise<Place[]> {
      const change = lastChange.then(async () => {
        const places = next(await read());
        await storage.set(key, JSON.stringify(places));
        return places;
      });
      lastChange = change.catch(() => undefined);
      return change;
    },
  };
}
