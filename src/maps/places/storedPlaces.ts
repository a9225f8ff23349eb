import { isLatLng, type LatLng } from '@/core/geo/geoMath';
import { useAuthStore } from '@/core/session/authStore';
import { storage } from '@/platform/storage';

export interface LabelledPlace extends LatLng {
  label: string;
}

export const isLabelledPlace = (value: unknown): value is LabelledPlace =>
  isLatLng(value) && typeof (value as Partial<LabelledPlace>).label === 'string';

/** Whether two points differ by no more than this in either direction. */
export const areWithin = (degrees: number, a: LatLng, b: LatLng): boolean =>
  Math.abs(a.lat - b.lat) <= degrees && Math.abs(a.lng - b.lng) <= degrees;

const KEYS = ['recent_pickups', 'recent_destinations', 'favorite_destinations'] as const;
type Key = (typeof KEYS)[number];

/** Several accounts may use one phone, each with its own places. Older versions stored places without an account. */
type Stored<Place> = Place & { account?: string };
type IsPlace<Place> = (value: unknown) => value is Place;

/** A list of places that the phone keeps for the signed-in account. What cannot be read counts as absent. */
export const createStoredPlaces = <Place extends LabelledPlace>(key: Key, isPlace: IsPlace<Place>) => ({
  async read(): Promise<Place[]> {
    const account = profileId();
    if (!account) return [];
    const stored = await readStored(key, isPlace).catch(() => []);
    // gives places without an owner to this account; if that fails, the next read tries again
    if (stored.some(isOwnerless)) changeOwn(account, key, isPlace, unchanged).catch(() => {});
    return ownPlaces(stored, account);
  },
  change: (next: (places: Place[]) => Place[]): Promise<Place[]> => changeOwn(profileId(), key, isPlace, next),
});

/** Called before a sign-out: gives places without an owner to this account. The next one would get them otherwise. */
export async function claimPlaces(): Promise<void> {
  const account = profileId();
  await Promise.all(
    KEYS.map(async (key) => {
      const stored = await readStored(key, isLabelledPlace);
      if (stored.some(isOwnerless)) await changeOwn(account, key, isLabelledPlace, unchanged);
    }),
  );
}

/** Deletes the places of this account only. */
export async function deletePlaces(account: string): Promise<void> {
  await Promise.all(KEYS.map((key) => changeOwn(account, key, isLabelledPlace, () => [])));
}

const lastChanges: Partial<Record<Key, Promise<unknown>>> = {};

/**
 * Changes run one after the other, each on the list that the previous one has written. Fails if the phone cannot read
 * that list, because writing would delete the places on it.
 */
async function changeOwn<Place extends LabelledPlace>(
  account: string | undefined,
  key: Key,
  isPlace: IsPlace<Place>,
  next: (places: Place[]) => Place[],
): Promise<Place[]> {
  if (!account) throw new Error('Places are kept for an account, and nobody is signed in.');
  const change = Promise.resolve(lastChanges[key]).then(async () => {
    const stored = await readStored(key, isPlace);
    const places = next(ownPlaces(stored, account));
    const ofOthers = stored.filter((place) => !belongsTo(account, place));
    await storage.set(key, JSON.stringify([...places.map((place) => ({ ...place, account })), ...ofOthers]));
    return places;
  });
  lastChanges[key] = change.catch(() => undefined);
  return change;
}

const profileId = () => useAuthStore.getState().profile?.id;
const unchanged = <Place>(places: Place[]) => places;
const isOwnerless = ({ account }: Stored<LabelledPlace>) => account === undefined;
const belongsTo = (account: string, place: Stored<LabelledPlace>) => isOwnerless(place) || place.account === account;

const ownPlaces = <Place extends LabelledPlace>(stored: Stored<Place>[], account: string): Place[] =>
  stored.filter((place) => belongsTo(account, place)).map(({ account: _, ...place }) => place as unknown as Place);

async function readStored<Place>(key: Key, isPlace: IsPlace<Place>): Promise<Stored<Place>[]> {
  const text = await storage.get(key);
  try {
    const places: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(places) ? (places.filter(isPlace) as Stored<Place>[]) : [];
  } catch {
    return [];
  }
}
