/*
 * Keeps the operator's content for each role in memory and on the phone, and renews it from the
 * server. `loadUiContent` answers from memory while that is fresh, joins a running load, or starts
 * `refresh`, which publishes a stored copy first and then asks the server. Both sources pass
 * through `readContent`, so the same rules hold for them. State is held per role in `contents`,
 * and the last listener to leave cancels the running load.
 */
import { apiClient } from '@/core/api/apiClient';
import type { UserRole } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';
import type { Unsubscribe } from '@/platform/types';

/**
 * One list serves both the type and the check in `isItem`, so a new place has to be added only
 * here.
 */
const SLOTS = [
  'RIDER_HOME_HERO',
  'RIDER_AUTH_COVER',
  'RIDER_REFERRAL',
  'DRIVER_HOME_HERO',
  'DRIVER_AUTH_COVER',
  'DRIVER_REFERRAL',
] as const;
export type UiContentSlot = (typeof SLOTS)[number];

/** What the operator shows at one place of the apps. */
export interface UiContentItem {
  slot: UiContentSlot;
  imageUrl: string | null;
  title: string | null;
  subtitle: string | null;
  enabled: boolean;
}

export interface UiContentSnapshot {
  version: string;
  /** When this phone received it, by the phone's own clock. */
  cachedAt: number;
  items: UiContentItem[];
}

/**
 * Below 15 minutes the content is used without a request. From then up to seven days it is shown
 * while the server is asked, and after that it is dropped.
 */
const FRESH_MS = 15 * 60_000;
const USABLE_MS = 7 * 24 * 3_600_000;
const PAUSE_AFTER_FAILURE_MS = 60_000;
const MAX_STORED_LENGTH = 16_384;

type Listener = (content: UiContentSnapshot) => void;

interface RoleContent {
  snapshot: UiContentSnapshot | null;
  listeners: Set<Listener>;
  load: { abort: AbortController; result: Promise<UiContentSnapshot> } | null;
  pausedUntil: number;
}

/**
 * A function, so that each role gets a listener set of its own.
 */
const noContent = (): RoleContent => ({ snapshot: null, listeners: new Set(), load: null, pausedUntil: 0 });
const contents: Record<UserRole, RoleContent> = { rider: noContent(), driver: noContent() };

export function getCachedUiContent(role: UserRole): UiContentSnapshot | null {
  const content = contents[role];
  if (content.snapshot && !isUsable(content.snapshot)) content.snapshot = null;
  return content.snapshot;
}

/** Calls the listener with every content that comes into use, and at once with the one in use. */
export function subscribeUiContent(role: UserRole, listener: Listener): Unsubscribe {
  const content = contents[role];
  const hear: Listener = (snapshot) => listener(snapshot); // lets the same function be registered twice
  content.listeners.add(hear);
  const known = getCachedUiContent(role);
  if (known) hear(known);
  return () => {
    // A second call finds nothing to delete and stops here, so it cannot cancel a load that was
    // started later.
    if (!content.listeners.delete(hear) || content.listeners.size > 0) return;
    content.load?.abort.abort(); // no screen waits for it any more
    // Cleared at once, without waiting for the cancelled load to settle. Otherwise the next
    // `loadUiContent` would join it and be rejected.
    content.load = null;
  };
}

/**
 * Loads the content unless the known one is fresh. After a failure the known content stays in use, and the server is
 * not asked for a while.
 */
export function loadUiContent(role: UserRole): Promise<UiContentSnapshot> {
  const content = contents[role];
  const known = getCachedUiContent(role);
  if (known && isFresh(known)) return Promise.resolve(known);
  if (content.load) return content.load.result;
  if (Date.now() < content.pausedUntil) {
    return known ? Promise.resolve(known) : Promise.reject(new Error('UI content refresh cooling down'));
  }

  const abort = new AbortController();
  const result = refresh(role, abort.signal).finally(() => {
    // A cancelled load may settle when a newer one is already registered. The comparison keeps it
    // from clearing that one.
    if (content.load?.abort === abort) content.load = null;
  });
  content.load = { abort, result };
  return result;
}

async function refresh(role: UserRole, signal: AbortSignal): Promise<UiContentSnapshot> {
  // The stored copy is read only when memory holds nothing usable.
  const known = getCachedUiContent(role) ?? (await readStored(role));
  // Reading the storage does not react to the signal, so a cancelled load is stopped here before
  // it publishes anything.
  throwIfCancelled(signal);
  if (known) {
    publish(role, known);
    // A stored copy can still be fresh after a restart of the app, and then no request is made.
    if (isFresh(known)) return known;
  }
  await afterStartup();
  try {
    const received = await request(role, signal);
    throwIfCancelled(signal);
    contents[role].pausedUntil = 0;
    publish(role, received);
    // Not awaited: a failed write costs only the stored copy, while the received content is
    // already in use.
    storage.set(storageKey(role), JSON.stringify(received)).catch(() => undefined);
    return received;
  } catch (error) {
    // Cancelling is not a failure of the server, so it must not start the pause.
    if (signal.aborted) throw error;
    contents[role].pausedUntil = Date.now() + PAUSE_AFTER_FAILURE_MS;
    if (!known) throw error;
    return known;
  }
}

async function request(role: UserRole, signal: AbortSignal): Promise<UiContentSnapshot> {
  const { data } = await apiClient.get<unknown>('/platform/ui-content', {
    params: { role },
    timeout: 8_000,
    signal,
    skipAuthToken: true,
    skipAuthSignOut: true,
    skipNetworkNotice: true,
    skipTransientReadRetry: true,
  });
  const content = readContent(data, Date.now());
  if (!content) throw new Error('Invalid UI content payload');
  return content;
}

function publish(role: UserRole, snapshot: UiContentSnapshot) {
  contents[role].snapshot = snapshot;
  // Goes through a copy, because listeners may come and go during the calls. One added meanwhile
  // already hears this snapshot from `subscribeUiContent`, and the live set would call it a second
  // time.
  for (const listener of [...contents[role].listeners]) listener(snapshot);
}

const storageKey = (role: UserRole) => `@kivra/ui-content/v1/${role}`;

async function readStored(role: UserRole): Promise<UiContentSnapshot | null> {
  const text = await resolveWithin(storage.get(storageKey(role)), 1_500, null);
  if (!text || text.length > MAX_STORED_LENGTH) return null;
  try {
    const stored = JSON.parse(text);
    // The stored date is handed on unchanged, so reading a copy does not make it younger. `?.`
    // covers a stored `null`.
    const content = Number.isFinite(stored?.cachedAt) ? readContent(stored, stored.cachedAt) : null;
    return content && isUsable(content) ? content : null;
  } catch {
    return null;
  }
}

/** Reads the server's answer or the stored copy. Null if any part of it is invalid. */
function readContent(value: unknown, cachedAt: number): UiContentSnapshot | null {
  if (!isRecord(value) || !isText(value.version, 128) || !Array.isArray(value.items) || value.items.length > 6) {
    return null;
  }
  const items = value.items.filter(isItem);
  // One invalid item or a repeated place refuses everything. Two covers give two items but only
  // one distinct slot.
  const isWhole = items.length === value.items.length && new Set(items.map(({ slot }) => slot)).size === items.length;
  if (!isWhole) return null;
  // Builds the result from the known fields, so that others reach neither the screens nor the
  // storage.
  return {
    version: value.version,
    cachedAt,
    items: items.map(({ slot, imageUrl, title, subtitle, enabled }) => ({ slot, imageUrl, title, subtitle, enabled })),
  };
}

/**
 * Null is allowed for the texts and the picture, but a missing field is not.
 */
function isItem(value: unknown): value is UiContentItem {
  return (
    isRecord(value) &&
    SLOTS.includes(value.slot as UiContentSlot) &&
    typeof value.enabled === 'boolean' &&
    (value.title === null || isText(value.title, 80)) &&
    (value.subtitle === null || isText(value.subtitle, 180)) &&
    (value.imageUrl === null ||
      (isText(value.imageUrl, 512) && /^\/uploads\/ui-media\/[A-Za-z0-9._-]+$/.test(value.imageUrl)))
  );
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;
const isText = (value: unknown, most: number): value is string => typeof value === 'string' && value.length <= most;

const ageMs = ({ cachedAt }: UiContentSnapshot) => Date.now() - cachedAt;
/**
 * A date in the future would count as fresh here. `getCachedUiContent` and `readStored` therefore
 * apply `isUsable` first, which refuses a negative age.
 */
const isFresh = (content: UiContentSnapshot) => ageMs(content) < FRESH_MS;
const isUsable = (content: UiContentSnapshot) => ageMs(content) >= 0 && ageMs(content) <= USABLE_MS;

function throwIfCancelled(signal: AbortSignal) {
  if (signal.aborted) throw new Error('UI content load cancelled');
}
