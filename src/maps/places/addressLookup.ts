/*
 * Finds the address of a point through the Goong geocoder while keeping the number of requests
 * low. A lookup tries the remembered answers first, then joins a running request for the same key,
 * and only then starts a new one. Callers are counted, so one can give up without disturbing the
 * others, and the request is aborted when the last has gone. Only addresses are remembered; after
 * a failure the next call tries again.
 */
import { rowsIn } from '@/core/api/answerFields';
import { isRecord, readText } from '@/core/api/readFields';
import { createAnswerMemory } from './answerMemory';
import { goongGet, isGoongRateLimited } from './goongRequest';
import { MapLookupError } from './mapLookupError';

interface GeocodeAnswer {
  status?: string;
  results?: unknown;
}

/** One request, shared by all callers that ask for the same point. */
interface RunningLookup {
  address: Promise<string>;
  request: AbortController;
  waiting: number;
}

/**
 * At most 200 addresses, each valid for 300,000 ms, which is five minutes.
 */
const addresses = createAnswerMemory<string>(200, 300_000);
const running = new Map<string, RunningLookup>();

/** The address of a point. Fails with a `MapLookupError`; the signal ends only this caller's wait. */
export async function lookupAddress(lat: number, lng: number, signal?: AbortSignal): Promise<string> {
  if (signal?.aborted) throw new MapLookupError('cancelled');
  // Four decimals merge points within roughly 11 metres of latitude: 10.81397, 106.66248 becomes
  // "10.8140,106.6625". The request uses the exact coordinates of the caller that started it.
  const key = `${lat.toFixed(4)},${lng.toFixed(4)}`;
  const known = addresses.get(key);
  if (known !== undefined) return known;

  const lookup = running.get(key) ?? startLookup(key, lat, lng);
  // Nothing is awaited between finding the lookup and counting this caller, so it cannot be
  // aborted in between.
  lookup.waiting += 1;
  try {
    return await untilAborted(lookup.address, signal);
  } finally {
    lookup.waiting -= 1;
    if (lookup.waiting === 0) {
      if (running.get(key) === lookup) running.delete(key);
      lookup.request.abort(); // no caller waits for it any more
    }
  }
}

function startLookup(key: string, lat: number, lng: number): RunningLookup {
  const request = new AbortController();
  const lookup = { address: requestAddress(key, lat, lng, request.signal), request, waiting: 0 };
  running.set(key, lookup);
  return lookup;
}

async function requestAddress(key: string, lat: number, lng: number, signal: AbortSignal): Promise<string> {
  if (isGoongRateLimited()) throw new MapLookupError('rate_limit');
  const answer = await goongGet<GeocodeAnswer>('/Geocode', { latlng: `${lat},${lng}` }, signal, true);
  if (signal.aborted) throw new MapLookupError('cancelled');
  const [first] = rowsIn(answer?.results, (result) => (isRecord(result) ? result : null));
  // `||` rather than `??`, so that a blank formatted address also falls back to the name.
  const address = readText(first?.formatted_address)?.trim() || readText(first?.name)?.trim();
  if (!address) throw new MapLookupError('not_found');
  addresses.set(key, address);
  return address;
}

function untilAborted<T>(result: Promise<T>, signal?: AbortSignal): Promise<T> {
  if (!signal) return result;
  return new Promise((resolve, reject) => {
    const cancel = () => reject(new MapLookupError('cancelled'));
    signal.addEventListener('abort', cancel);
    // Removing the listener keeps a long-lived signal from collecting one for each lookup.
    result.then(resolve, reject).finally(() => signal.removeEventListener('abort', cancel));
  });
}

/** The address of a point, or its coordinates if no address is found. */
export async function reverseGeocode(lat: number, lng: number): Promise<string> {
  try {
    return await lookupAddress(lat, lng);
  } catch {
    return `${lat.toFixed(5)}, ${lng.toFixed(5)}`;
  }
}
