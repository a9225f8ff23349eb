import { createSerialQueue } from '@/core/clock/serialQueue';
import { resolveWithin } from '@/platform/resolveWithin';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { type DossierCacheEntry, dossierCacheFiles } from './dossierCacheFiles';
import { withCurrentDriverOnboardingLabels } from './onboardingLabels';
import { subscribeDriverOnboardingUpdates } from './onboardingUpdates';

export type { DossierCacheEntry };

/** How long a kept dossier needs no new reading. */
export const DRIVER_ONBOARDING_FRESH_MS = 60_000;

const FILE_LIMIT_MS = 3_500;
const DOWNLOADS_AT_ONCE = 3;

interface Held extends DossierCacheEntry {
  /** The view as screens get it: with the kept files in place of the server's photos. */
  shown: DriverOnboardingView | null;
  /** The server has answered it in this run of the app. */
  isAnswered: boolean;
}

type Listener = () => void;

// By account. A clearing empties all but the listeners, so whoever waits sees that their entry is no longer held.
const entries = new Map<string, Held>();
const readings = new Map<string, Promise<DossierCacheEntry | null>>();
const downloads = new Map<string, Promise<string | null>>(); // by account and path
const listeners = new Map<string, Set<Listener>>();
let round = 0;
const inTurn = createSerialQueue(); // the writes, and the clearings between them

/** What the server has told since something is kept: most changes come while no screen shows the dossier. */
interface News {
  /** The newest revision of each dossier. */
  revisions: Map<string, number>;
  /** Until then some of it may have been missed. */
  connectedAt: number;
  stop: () => void;
}
let news: News | null = null;

/** The last known dossier, at once; null when nothing is known. */
export function peekDriverOnboardingCache(userId: string): DossierCacheEntry | null {
  const entry = entries.get(userId);
  return entry ? { view: entry.shown, fetchedAt: entry.fetchedAt, images: entry.images } : null;
}

/** Whether the server has answered a dossier of this account in this run: it is not only known from the phone's copy. */
export function wasDriverOnboardingAnswered(userId: string): boolean {
  const entry = entries.get(userId);
  return Boolean(entry?.view && entry.isAnswered);
}

/** Whether a kept dossier needs no new reading. */
export function isFreshDriverOnboarding({ view, fetchedAt }: DossierCacheEntry): boolean {
  const age = Date.now() - fetchedAt;
  const isMissing = !view || view.revision < (news?.revisions.get(view.applicationId) ?? 0);
  return !isMissing && age >= 0 && age < DRIVER_ONBOARDING_FRESH_MS && fetchedAt >= (news?.connectedAt ?? 0);
}

/** The same, also from an earlier run of the app. */
export function readDriverOnboardingCache(userId: string): Promise<DossierCacheEntry | null> {
  const known = peekDriverOnboardingCache(userId) ?? readings.get(userId);
  if (known) return Promise.resolve(known);
  const reading = resolveWithin(readFile(userId), FILE_LIMIT_MS, null).finally(() => {
    if (readings.get(userId) === reading) readings.delete(userId);
  });
  readings.set(userId, reading);
  return reading;
}

async function readFile(userId: string): Promise<DossierCacheEntry | null> {
  const begunIn = round;
  const kept = await inTurn(() => dossierCacheFiles.read(userId));
  if (round !== begunIn) return null;
  if (kept && !entries.has(userId)) keep(userId, held(kept, false));
  return peekDriverOnboardingCache(userId);
}

/**
 * Keeps a dossier that the server has answered (null: there is none), and as a rule its photos. An older one never takes
 * the place of a newer one. `isCurrent`: whether the account is still signed in, and wants this.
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
  const entry = held({ view, fetchedAt: Date.now(), images }, true);
  keep(userId, entry);
  notify(userId);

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

/** Whether `view` is an earlier state of the dossier that is known already. */
export const isOlder = (view: DriverOnboardingView | null, known: DriverOnboardingView | null | undefined): boolean =>
  Boolean(view && known && view.applicationId === known.applicationId && view.revision < known.revision);

/** Hears whenever something of an account's dossier was kept. */
export function subscribeDriverOnboardingCache(userId: string, listener: Listener): () => void {
  const own: Listener = () => listener(); // the same function may listen twice
  const all = listeners.get(userId) ?? new Set();
  listeners.set(userId, all.add(own));
  return () => {
    all.delete(own);
    if (all.size === 0 && listeners.get(userId) === all) listeners.delete(userId);
  };
}

/** Forgets every dossier, and deletes what is kept of them, also by earlier runs of the app. */
export function clearDriverOnboardingCache(): void {
  round += 1;
  entries.clear();
  news?.stop();
  news = null;
  readings.clear();
  downloads.clear();
  void inTurn(dossierCacheFiles.clear).catch(() => {});
}

function keep(userId: string, entry: Held): void {
  entries.set(userId, entry);
  news ??= followNews();
}

function followNews(): News {
  const revisions = new Map<string, number>();
  const stop = subscribeDriverOnboardingUpdates(
    ({ applicationId, revision }) =>
      revisions.set(applicationId, Math.max(revision, revisions.get(applicationId) ?? 0)),
    () => {
      own.connectedAt = Date.now();
    },
  );
  const own: News = { revisions, connectedAt: 0, stop };
  return own;
}

function notify(userId: string): void {
  for (const listener of [...(listeners.get(userId) ?? [])]) listener();
}

/** A failed write leaves the file before it in place. */
const write = (userId: string, entry: Held, isHeld: () => boolean): Promise<void> =>
  inTurn(async () => {
    if (isHeld()) await dossierCacheFiles.write(userId, entry);
  }).catch(() => {});

async function keepPhoto(userId: string, token: string, entry: Held, path: string, isHeld: () => boolean) {
  const known = entry.images[path];
  if (known && (await dossierCacheFiles.exists(known))) return;

  const key = `${userId}:${path}`;
  const begunIn = round;
  const download =
    downloads.get(key) ??
    dossierCacheFiles
      .download(userId, path, token, begunIn, () => round !== begunIn)
      .finally(() => {
        if (downloads.get(key) === download) downloads.delete(key);
      });
  downloads.set(key, download);
  const file = await download;
  if (!isHeld()) return;
  const { [path]: _gone, ...others } = entry.images;
  entry.images = file ? { ...others, [path]: file } : others;
  showPhoto(entry, path);
  notify(userId);
}

/** A file that was kept by an older version of the app may have its captions. */
function held({ view, fetchedAt, images }: DossierCacheEntry, isAnswered: boolean): Held {
  const current = view && withCurrentDriverOnboardingLabels(view);
  const shown = current && { ...current, fields: current.fields.map((field) => withKeptPhotos(field, images)) };
  return { view: current, fetchedAt, images, shown, isAnswered };
}

/** Other fields stay the objects that they are: nothing of them has to be drawn anew. */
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
