import { rowsIn } from '@/core/api/answerFields';
import { isRecord, readText } from '@/core/api/readFields';
import { isLatLng, type LatLng } from '@/core/geo/geoMath';
import { createAnswerMemory } from './answerMemory';
import { goongGet, isGoongRateLimited } from './goongRequest';
import { MapLookupError } from './mapLookupError';
import { searchBias } from './vietnamArea';

/** One result of an address search. Its position is only known after `resolvePlaceDetail`. */
export interface PlaceSuggestion extends LatLng {
  label: string;
  placeId?: string;
  /** The provider's search session. A search and the detail that ends it are billed together. */
  sessionToken: string;
}

/** Shown in place of the results. */
export const NO_PLACE_FOUND = 'Không tìm thấy. Thử thêm quận/phường.';

export interface PlaceDetail extends LatLng {
  label: string;
  placeId: string;
}

/** The provider's answer. Any part of it may be missing. */
interface AutoCompleteAnswer {
  status?: string;
  predictions?: unknown;
}

interface PlaceDetailAnswer {
  status?: string;
  result?: { geometry?: { location?: unknown } | null; formatted_address?: unknown; name?: unknown } | null;
}

const MIN_LENGTH = 2;
const searches = createAnswerMemory<PlaceSuggestion[]>(100, 120_000);
let runningSearch: AbortController | null = null;
let currentToken: string | null = null;

/**
 * Up to 8 places for a text, those near a point first. A new search ends the previous one, even one of another screen.
 * If it fails, a strict search throws a `MapLookupError`, and a lenient one finds nothing.
 */
export async function searchAddress(query: string, near?: LatLng | null, strict = false): Promise<PlaceSuggestion[]> {
  const input = query.trim().replace(/\s+/g, ' ');
  if (input.length < MIN_LENGTH) return [];
  const bias = searchBias(near);
  const key = `${input.toLocaleLowerCase('vi')}|${bias.lat.toFixed(3)},${bias.lng.toFixed(3)}`;
  const known = searches.get(key);
  if (known) return known;

  runningSearch?.abort();
  const search = new AbortController();
  runningSearch = search;
  currentToken ??= newSessionToken();
  try {
    const found = await requestSuggestions(input, bias, currentToken, search.signal, strict);
    if (found.length > 0) searches.set(key, found);
    return found;
  } finally {
    if (runningSearch === search) runningSearch = null;
  }
}

async function requestSuggestions(
  input: string,
  { lat, lng }: LatLng,
  sessionToken: string,
  signal: AbortSignal,
  strict: boolean,
): Promise<PlaceSuggestion[]> {
  if (isGoongRateLimited()) {
    if (strict) throw new MapLookupError('rate_limit');
    return [];
  }
  const query = {
    input,
    location: `${lat},${lng}`,
    limit: '8',
    radius: '50',
    more_compound: 'true',
    sessiontoken: sessionToken,
  };
  const answer = await goongGet<AutoCompleteAnswer>('/Place/AutoComplete', query, signal, strict);
  return rowsIn(answer?.predictions, (prediction): PlaceSuggestion | null => {
    if (!isRecord(prediction)) return null;
    const label = readText(prediction.description);
    const placeId = readText(prediction.place_id) ?? undefined;
    // without a text the rider could not tell what it is
    return label?.trim() ? { label, lat, lng, placeId, sessionToken } : null;
  });
}

const newSessionToken = () => `zuvo-${Date.now()}-${Math.random().toString(36).slice(2, 12)}`;

/**
 * The position of a suggestion. If there is none, a strict call throws a `MapLookupError`, and a lenient one returns
 * null. A suggestion without an id never has a position.
 */
export async function resolvePlaceDetail(
  placeId: string | undefined,
  label?: string,
  sessionToken?: string,
  strict = false,
): Promise<PlaceDetail | null> {
  const place = placeId ? await requestDetail(placeId, sessionToken, strict) : undefined;
  const position = place?.geometry?.location;
  const name = label?.trim() || readText(place?.formatted_address) || readText(place?.name);
  if (placeId && name && isLatLng(position)) return { label: name, lat: position.lat, lng: position.lng, placeId };
  if (strict) throw new MapLookupError('not_found');
  return null;
}

async function requestDetail(placeId: string, sessionToken: string | undefined, strict: boolean) {
  const query = { place_id: placeId, ...(sessionToken ? { sessiontoken: sessionToken } : {}) };
  const answer = await goongGet<PlaceDetailAnswer>('/Place/Detail', query, undefined, strict);
  if (sessionToken === currentToken) currentToken = null; // the next search begins a new session
  return answer?.result;
}
