import { createStoredPlaces, isLabelledPlace, type LabelledPlace } from './storedPlaces';

export type FavoriteKind = 'home' | 'work' | 'leisure';

export interface FavoriteDestination extends LabelledPlace {
  /** "home" for the only home; for other places, the kind and the time at which they were saved. */
  id: string;
  kind: FavoriteKind;
  updatedAt: number;
}

export const MAX_FAVORITE_DESTINATIONS = 10;

const CAPTIONS: Record<FavoriteKind, string> = { home: 'Nhà riêng', work: 'Nơi làm việc', leisure: 'Đi chơi' };

const stored = createStoredPlaces('favorite_destinations', isFavorite);

export const favoriteKindLabel = (kind: string): string => CAPTIONS[kind as FavoriteKind] ?? CAPTIONS.leisure;

/** Newest first. Never fails. */
export async function getFavoriteDestinations(): Promise<FavoriteDestination[]> {
  return (await stored.read()).slice(0, MAX_FAVORITE_DESTINATIONS);
}

/** A new home replaces the old one. Fails if the list is full ("FAVORITES_FULL") or cannot be written. */
export function saveFavoriteDestination(kind: FavoriteKind, place: LabelledPlace): Promise<FavoriteDestination[]> {
  return stored.change((favorites) => {
    const kept = kind === 'home' ? favorites.filter((favorite) => favorite.kind !== 'home') : favorites;
    if (kept.length >= MAX_FAVORITE_DESTINATIONS) throw new Error('FAVORITES_FULL');
    const updatedAt = Date.now();
    const id = kind === 'home' ? kind : `${kind}-${updatedAt}`;
    return [{ id, kind, ...placeOf(place), updatedAt }, ...kept];
  });
}

/** Gives a favourite another place; its kind stays. Fails when writing fails. */
export function updateFavoriteDestination(id: string, place: LabelledPlace): Promise<FavoriteDestination[]> {
  return stored.change((favorites) =>
    favorites.map((favorite) =>
      favorite.id === id ? { ...favorite, ...placeOf(place), updatedAt: Date.now() } : favorite,
    ),
  );
}

const placeOf = ({ label, lat, lng }: LabelledPlace): LabelledPlace => ({ label: label.trim(), lat, lng });

function isFavorite(value: unknown): value is FavoriteDestination {
  const { id, kind, updatedAt } = (value ?? {}) as Partial<FavoriteDestination>;
  return (
    isLabelledPlace(value) &&
    typeof id === 'string' &&
    typeof kind === 'string' &&
    Object.keys(CAPTIONS).includes(kind) &&
    typeof updatedAt === 'number'
  );
}
