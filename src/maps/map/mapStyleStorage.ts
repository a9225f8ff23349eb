import { sha256Hex } from '@/platform/crypto';
import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';
import { resourceCachePolicy } from '@/ui/images/resourceCachePolicy';
import { type MapStyle, validMapStyle } from './mapStyle';

/** The style's copy on the phone. It draws the map at the next start without waiting for the network. */
export interface StoredMapStyle {
  /** Hash of the style's address, which includes the key. If either changes, the copy is not used. */
  fingerprint: string;
  storedAt: number;
  freshMs: number;
  /** Whether the copy may be shown while a newer style is asked for. */
  staleAllowed: boolean;
  /** As received, without our key. */
  style: MapStyle;
}

const STORAGE_KEY = '@zuvo/map-style/v1';
const READ_LIMIT_MS = 500;
const MAX_LENGTH = 524_288;
const MAX_AGE_MS = 7 * 86_400_000;
export const MAX_FRESH_MS = 86_400_000;

/** The copy of the style at this address, if it may still be drawn. */
export const readMapStyle = (styleUrl: string): Promise<{ style: MapStyle; freshUntil: number } | null> =>
  resolveWithin(readStored(styleUrl), READ_LIMIT_MS, null);

async function readStored(styleUrl: string) {
  const text = await storage.get(STORAGE_KEY);
  if (!text || text.length > MAX_LENGTH) return null;
  const { fingerprint, storedAt, freshMs, staleAllowed, style } = JSON.parse(text) as StoredMapStyle;
  const ageMs = Date.now() - storedAt;
  const isUsable =
    ageMs >= 0 &&
    ageMs <= MAX_AGE_MS &&
    freshMs >= 0 &&
    freshMs <= MAX_FRESH_MS &&
    typeof staleAllowed === 'boolean' &&
    (ageMs < freshMs || staleAllowed) &&
    validMapStyle(style) &&
    fingerprint === (await sha256Hex(styleUrl));
  return isUsable ? { style, freshUntil: storedAt + freshMs } : null;
}

/** Stores the style for the next start, if the headers allow it. Returns until when it is fresh; never fails. */
export async function storeMapStyle(
  styleUrl: string,
  style: MapStyle,
  headers: Pick<Headers, 'get'>,
  isCurrent: () => boolean,
): Promise<number> {
  const { storable, freshMs, staleAllowed } = resourceCachePolicy(headers, MAX_FRESH_MS);
  const storedAt = Date.now();
  try {
    if (!isCurrent()) return storedAt + freshMs;
    if (!storable) await storage.remove(STORAGE_KEY);
    else if (validMapStyle(style)) {
      // Serialised before the first `await`, because the caller then adds its key to this same object.
      const content = JSON.stringify({ storedAt, freshMs, staleAllowed, style } satisfies Omit<
        StoredMapStyle,
        'fingerprint'
      >);
      const text = `{"fingerprint":"${await sha256Hex(styleUrl)}",${content.slice(1)}`;
      if (text.length <= MAX_LENGTH && isCurrent()) await storage.set(STORAGE_KEY, text);
    }
  } catch {
    // Without a copy, the next start loads the style from the network.
  }
  return storedAt + freshMs;
}
