/*
 * Sends lookups to the map provider, turns their failures into `MapLookupError`s and remembers for
 * a while that the provider limits requests. `goongGet` runs `fetchGoong` and `readAnswer` inside
 * `withinProviderLimit`, whose signal ends on a timeout or when the caller gives up. The pause is
 * kept in the module-wide `pausedUntil`. Nothing here checks it before sending, so a caller that
 * wants to respect it has to ask `isGoongRateLimited` first.
 */
import { steadyNow } from '@/core/clock/steadyNow';
import { accessError } from '@/core/diagnostics/accessClassifiers';
import { accessDiag, beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import { MapLookupError } from './mapLookupError';
import { GOONG_API_BASE, GOONG_API_KEY } from './providerSettings';

const REQUEST_LIMIT_MS = 8_000;
const RATE_LIMIT_PAUSE_MS = 600_000;

let pausedUntil = 0; // by `steadyNow()`

/** While this is true, no routes, addresses or searches are requested. */
export const isGoongRateLimited = (): boolean => steadyNow() < pausedUntil;

export function reportGoongRateLimited(): void {
  pausedUntil = steadyNow() + RATE_LIMIT_PAUSE_MS;
}

export function reportGoongOk(): void {
  pausedUntil = 0;
}

/** Runs one request, reading its answer included, within the provider's time limit and while its caller waits. */
export async function withinProviderLimit<T>(
  run: (signal: AbortSignal) => Promise<T>,
  callerSignal?: AbortSignal,
): Promise<T> {
  const request = new AbortController();
  const cancel = () => request.abort();
  // Timer and caller abort the same controller, so the error of `run` alone would not tell which
  // of them it was.
  let isLate = false;
  const timer = setTimeout(() => {
    isLate = true;
    request.abort();
  }, REQUEST_LIMIT_MS);
  callerSignal?.addEventListener('abort', cancel);
  // A signal that was aborted earlier fires no event for a new listener, so it is checked by hand.
  if (callerSignal?.aborted) cancel();
  try {
    return await run(request.signal);
  } catch (error) {
    if (error instanceof MapLookupError) throw error;
    // The caller's wish comes before the timeout: if both have happened, the lookup counts as
    // cancelled.
    if (callerSignal?.aborted) throw new MapLookupError('cancelled');
    if (isLate) throw new MapLookupError('timeout', true);
    throw error;
  } finally {
    clearTimeout(timer);
    callerSignal?.removeEventListener('abort', cancel);
  }
}

export function fetchGoong(path: string, query: Record<string, string>, signal: AbortSignal): Promise<Response> {
  const address = `${GOONG_API_BASE}${path}?${new URLSearchParams({ api_key: GOONG_API_KEY, ...query })}`;
  return fetch(address, { headers: { Accept: 'application/json' }, signal });
}

/** One lookup. If it fails, a strict one throws a `MapLookupError`, and a lenient one returns null. */
export async function goongGet<Answer extends { status?: string }>(
  path: string,
  query: Record<string, string>,
  signal: AbortSignal | undefined,
  strict: boolean,
): Promise<Answer | null> {
  const endStep = beginAccessStep('AD06', 'map_api', { trigger: TRIGGERS[path] ?? 'other' });
  try {
    const answer = await withinProviderLimit(async (ownSignal) => {
      const response = await fetchGoong(path, query, ownSignal);
      accessDiag('AD06', 'map_api_http', { status: response.status });
      return readAnswer<Answer>(response, strict);
    }, signal);
    endStep('response', { serverCode: answer.status });
    return answer;
  } catch (error) {
    // Whatever is not yet a `MapLookupError`, such as a failed `fetch`, counts as a network
    // failure that may be tried again.
    const failure = error instanceof MapLookupError ? error : new MapLookupError('network', true);
    // The two are equal only if the error already was a `MapLookupError`. Otherwise the original
    // error is classified, as it tells more than 'network'.
    endStep('failed', { reason: failure === error ? failure.kind : accessError(error).reason });
    if (strict) throw failure;
    return null;
  }
}

const TRIGGERS: Record<string, string> = {
  '/Geocode': 'geocode',
  '/Place/AutoComplete': 'autocomplete',
  '/Place/Detail': 'place_detail',
};

async function readAnswer<Answer extends { status?: string }>(response: Response, strict: boolean): Promise<Answer> {
  if (response.status === 429) throw rateLimited();
  // A 503 may be tried again, a 400 would fail the same way.
  if (!response.ok) throw new MapLookupError('service', response.status >= 500);
  reportGoongOk();
  const answer = parse<Answer>(await response.text());
  // A lenient caller gets any readable answer, whatever its `status` says.
  if (!strict) return answer;
  switch (answer.status) {
    case undefined:
    case 'OK':
    case 'ZERO_RESULTS':
      return answer;
    case 'OVER_QUERY_LIMIT':
    case 'OVER_DAILY_LIMIT':
      throw rateLimited();
    default:
      throw new MapLookupError('service', answer.status === 'UNKNOWN_ERROR');
  }
}

function rateLimited(): MapLookupError {
  reportGoongRateLimited();
  return new MapLookupError('rate_limit');
}

function parse<Answer>(text: string): Answer {
  try {
    const answer = JSON.parse(text);
    // The text `null` is valid JSON but no answer, so it fails like unreadable text.
    if (answer) return answer;
  } catch {
    // the answer is not readable: fails below
  }
  throw new MapLookupError('service');
}
