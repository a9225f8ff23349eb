import { createSerialQueue } from '@/core/clock/serialQueue';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { type DossierCacheEntry, dossierCacheFiles } from './dossierCacheFiles';
import { withCurrentDriverOnboardingLabels } from './onboardingLabels';

/** What screens get from the cache. */
export interface KnownDossier {
  /** Null if the driver has no dossier. */
  view: DriverOnboardingView | null;
}

const DOWNLOADS_AT_ONCE = 3;

interface Held extends DossierCacheEntry {
  /** The view for screens, with the stored files in place of the server's photos. */
  shown: DriverOnboardingView | null;
}

// By account. Clearing removes the entries, so that a running write or download sees that its entry is gone.
const entries = new Map<string, Held>();
const downloads = new Map<string, Promise<string | null>>(); // by account and path
const listeners = new Set<(userId: string, dossier: KnownDossier) => void>();
let clearings = 0;
const inTurn = createSerialQueue(); // for writing and clearing the files

/** The last known dossier. Null if nothing is known. */
export function peekDriverOnboardingCache(userId: string): KnownDossier | null {
  const entry = entries.get(userId);
  return entry ? { view: entry.shown } : null;
}

/** Loads the dossier that the phone has stored, unless one is known already. */
export async function readDriverOnboardingCache(userId: string): Promise<void> {
  if (entries.has(userId)) return;
  const clearingsBefore = clearings;
  const kept = await inTurn(() => dossierCacheFiles.read(userId));
  if (kept && clearings === clearingsBefore && !entries.has(userId)) keep(userId, held(kept));
}

/**
 * Stores a dossier from the server (null if the driver has none), and its photos unless told otherwise. An older
 * dossier never replaces a newer one. `isCurrent`: whether the account is still signed in.
 */
export async function storeDriverOnboardingCache(
  userId: string,
  token: string,
  view: DriverOnboardingView | null,
  isCurrent: () => boolean,
  downloadImages = true,
): Promise<void> {
  const earlier = entries.get(userId);
  if (!isCurrent() || isOlder(view, earlier?.view)) return;
  const kept = Object.entries(earlier?.images ?? {});
  const paths = photoPaths(view);
  const images = Object.fromEntries(kept.filter(([path]) => paths.has(path)));
  const entry = held({ view, images });
  keep(userId, entry);

  const isHeld = () => isCurrent() && entries.get(userId) === entry;
  await write(userId, entry, isHeld);
  if (!isHeld()) return;
  await dossierCacheFiles.remove(kept.flatMap(([path, file]) => (paths.has(path) ? [] : [file])));
  if (!downloadImages) return;

  const waiting = [...paths].filter(dossierCacheFiles.keepsPhoto);
  if (waiting.length === 0) return;
  const work = async () => {
    for (let path = waiting.shift(); path && isHeld(); path = waiting.shift()) {
      await keepPhoto(userId, token, entry, path, isHeld);
    }
  };
  await Promise.all(Array.from({ length: DOWNLOADS_AT_ONCE }, work));
  await write(userId, entry, isHeld);
}

/** Whether `view` is an earlier revision of the known dossier. */
export const isOlder = (view: DriverOnboardingView | null, known: DriverOnboardingView | null | undefined): boolean =>
  Boolean(view && known && view.applicationId === known.applicationId && view.revision < known.revision);

/** Calls `listener` after each change of an account's dossier. */
export function subscribeDriverOnboardingCache(userId: string, listener: (dossier: KnownDossier) => void): () => void {
  const hear = (keptFor: string, dossier: KnownDossier) => {
    if (keptFor === userId) listener(dossier);
  };
  listeners.add(hear);
  return () => void listeners.delete(hear);
}

/** Forgets every dossier, and deletes all stored files, even those of earlier runs of the app. */
export function clearDriverOnboardingCache(): void {
  clearings += 1;
  entries.clear();
  downloads.clear();
  void inTurn(dossierCacheFiles.clear).catch(() => {});
}

function keep(userId: string, entry: Held): void {
  entries.set(userId, entry);
  notify(userId, entry);
}

function notify(userId: string, { shown }: Held): void {
  for (const hear of listeners) hear(userId, { view: shown });
}

/** If a write fails, the former file stays. */
const write = (userId: string, entry: Held, isHeld: () => boolean): Promise<void> =>
  inTurn(async () => {
    if (isHeld()) await dossierCacheFiles.write(userId, entry);
  }).catch(() => {});

async function keepPhoto(userId: string, token: string, entry: Held, path: string, isHeld: () => boolean) {
  const known = entry.images[path];
  if (known && (await dossierCacheFiles.exists(known))) return;

  const key = `${userId}:${path}`;
  const clearingsBefore = clearings;
  const download =
    downloads.get(key) ??
    dossierCacheFiles
      .download(userId, path, token, clearingsBefore, () => clearings !== clearingsBefore)
      .finally(() => {
        if (downloads.get(key) === download) downloads.delete(key);
      });
  downloads.set(key, download);
  const file = await download;
  if (!isHeld()) return;
  const { [path]: _gone, ...others } = entry.images;
  entry.images = file ? { ...others, [path]: file } : others;
  showPhoto(entry, path);
  notify(userId, entry);
}

/** The labels are replaced, because a file from an older version of the app has older ones. */
function held({ view, images }: DossierCacheEntry): Held {
  const current = view && withCurrentDriverOnboardingLabels(view);
  const shown = current && { ...current, fields: current.fields.map((field) => withKeptPhotos(field, images)) };
  return { view: current, images, shown };
}

/**
 * Puts the stored photo into its field. All other fields stay the same objects, so that they are not rendered again.
 */
function showPhoto(entry: Held, path: string): void {
  const { view, images, shown } = entry;
  if (!view || !shown) return;
  const fields = shown.fields.map((field, index) => {
    const plain = view.fields[index];
    return photosOf(plain).includes(path) ? withKeptPhotos(plain, images) : field;
  });
  entry.shown = { ...shown, fields };
}

function withKeptPhotos(field: DossierField, images: Record<string, string>): DossierField {
  if (!photosOf(field).some((path) => images[path])) return field;
  const kept = (paths: string[] | null | undefined) => paths?.map((path) => images[path] ?? path);
  return { ...field, imageUrls: kept(field.imageUrls), approvedImageUrls: kept(field.approvedImageUrls) };
}

const photosOf = ({ imageUrls, approvedImageUrls }: DossierField) => [
  ...(imageUrls ?? []),
  ...(approvedImageUrls ?? []),
];

const photoPaths = (view: DriverOnboardingView | null) => new Set(view?.fields.flatMap(photosOf));
