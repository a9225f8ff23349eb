export interface ResourceCachePolicy {
  /** Whether the answer may be kept at all. */
  storable: boolean;
  /** For how long it may be used without asking the server, at most the cap. */
  freshMs: number;
  /** Whether it may be shown while the server is asked, and when the server cannot be asked. */
  staleAllowed: boolean;
}

/** What the caching headers of an answer allow; `cap` is the longest freshness in milliseconds. */
export function resourceCachePolicy(headers: Pick<Headers, 'get'>, cap: number): ResourceCachePolicy {
  const cacheControl = headers.get('Cache-Control') ?? '';
  const ageMs = Math.max(0, Number(headers.get('Age')) || 0) * 1000;
  return {
    storable: !/\b(?:no-store|no-cache|private)\b/i.test(cacheControl) && headers.get('Vary')?.trim() !== '*',
    freshMs: Math.min(cap, Math.max(0, lifetimeMs(headers, cacheControl, cap) - ageMs)),
    staleAllowed: !/\b(?:must|proxy)-revalidate\b/i.test(cacheControl),
  };
}

function lifetimeMs(headers: Pick<Headers, 'get'>, cacheControl: string, cap: number) {
  const maxAge = /(?:^|,)\s*max-age\s*=\s*"?(\d+)/i.exec(cacheControl);
  if (maxAge) return Number(maxAge[1]) * 1000;
  const expiresAt = Date.parse(headers.get('Expires') ?? '');
  if (Number.isNaN(expiresAt)) return cap;
  const answeredAt = Date.parse(headers.get('Date') ?? '') || Date.now();
  return Math.max(0, expiresAt - answeredAt);
}
