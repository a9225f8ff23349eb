/** "lost": the connection breaks. "silent": no answer ever comes. A text is sent as it is, anything else as JSON. */
export type ProviderAnswer = 'lost' | 'silent' | { status?: number; body?: unknown; headers?: Record<string, string> };

export interface ProviderRequest {
  path: string;
  query: Record<string, string>;
  signal: AbortSignal;
}

type Script = ProviderAnswer | ((request: ProviderRequest) => ProviderAnswer | Promise<ProviderAnswer>);

/**
 * For tests: a fresh app whose map provider answers by this script. A key of the script is the end of a path; other
 * paths are answered 404. Import the maps' modules after it:
 *
 *     const { requests } = startMaps({ '/Geocode': { body: { results: [] } } });
 *     const { lookupAddress } = await import('./addressLookup');
 */
export function startMaps(script: Record<string, Script>, settings: object = {}) {
  jest.resetModules();
  return scriptProvider(script, settings);
}

/** The same within the running app: call it before the first module of the maps is imported. */
export function scriptProvider(script: Record<string, Script>, settings: object = {}) {
  const { appInfo } = jest.requireActual<typeof import('@/platform/appInfo')>('@/platform/appInfo');
  Object.assign(appInfo.settings, {
    goongApiBase: 'https://maps.test',
    goongApiKey: 'rest-key',
    goongMaptilesBase: 'https://tiles.test',
    goongMaptilesKey: 'tiles-key',
    ...settings,
  });

  const requests: ProviderRequest[] = [];
  global.fetch = jest.fn(async (address, options) => {
    const { pathname, searchParams } = new URL(String(address));
    const request = { path: pathname, query: Object.fromEntries(searchParams), signal: options?.signal as AbortSignal };
    requests.push(request);
    const planned = Object.entries(script).find(([path]) => pathname.endsWith(path))?.[1] ?? { status: 404 };
    const answering = typeof planned === 'function' ? planned(request) : planned;
    const answer = await Promise.race([answering, aborted(request.signal)]);
    if (answer === 'lost') throw new TypeError('Network request failed');
    if (answer === 'silent') return aborted(request.signal);
    const { status = 200, body = {}, headers } = answer;
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status, headers });
  });
  return { requests, script };
}

const aborted = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(new Error('aborted')));
    if (signal.aborted) reject(new Error('aborted'));
  });
