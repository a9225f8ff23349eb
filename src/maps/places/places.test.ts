/*
 * Tests address searches, place details and address lookups against a scripted provider. Each test
 * gets its own app from `maps`, so the running session, the remembered answers and the pause after
 * a rate limit start afresh. The recorded `requests` show what was really sent: a count that stays
 * the same means that an answer came from memory or that the request was held back.
 */
import { type ProviderAnswer, startMaps } from './scriptedProvider';

const NEAR = { lat: 10.78, lng: 106.7 };
const address = (formatted_address: string): ProviderAnswer => ({
  body: { status: 'OK', results: [{ formatted_address }] },
});
const found = (...places: string[]): ProviderAnswer => ({
  body: { status: 'OK', predictions: places.map((description) => ({ description, place_id: `id ${description}` })) },
});
const place: ProviderAnswer = {
  body: { status: 'OK', result: { geometry: { location: NEAR }, formatted_address: '1 Lê Lợi, Quận 1' } },
};

/**
 * The modules are imported only after `startMaps`, because `providerSettings` reads the address
 * and key once, while it is loaded.
 */
const maps = async (script: Parameters<typeof startMaps>[0]) => {
  const provider = startMaps(script);
  return {
    ...provider,
    ...(await import('./addressLookup')),
    ...(await import('./placeSearch')),
    ...(await import('./mapLookupError')),
  };
};
type Maps = Awaited<ReturnType<typeof maps>>;

afterEach(() => jest.useRealTimers());

test('very short texts are not searched for; the same words in other letters or spaces need no second request', async () => {
  const { searchAddress, requests } = await maps({ AutoComplete: found('Chợ Bến Thành') });
  // One letter is left after trimming, below the minimum of two, so this returns before any
  // request.
  expect(await searchAddress('  b ')).toEqual([]);
  // The point given is far from Vietnam. The expected position shows that the search falls back to
  // the default centre.
  expect(await searchAddress('  bến   thành ', { lat: 48, lng: 2 })).toMatchObject([
    { label: 'Chợ Bến Thành', placeId: 'id Chợ Bến Thành', lat: 10.7769, lng: 106.7009 },
  ]);
  // Lower case, single spaces and the same centre give the same key, `bến thành|10.777,106.701`,
  // so the remembered result is used.
  expect(await searchAddress('BẾN THÀNH')).toHaveLength(1);
  expect(requests.map(({ query }) => query)).toEqual([
    {
      api_key: 'rest-key',
      input: 'bến thành',
      location: '10.7769,106.7009',
      limit: '8',
      radius: '50',
      more_compound: 'true',
      sessiontoken: expect.stringMatching(/^zuvo-\d+-[a-z0-9]+$/),
    },
  ]);
});

test('a search that found nothing is repeated', async () => {
  const { searchAddress, requests } = await maps({ AutoComplete: { body: { status: 'ZERO_RESULTS' } } });
  // Even a strict search accepts `ZERO_RESULTS`. Empty lists are not remembered, so the second
  // call asks again.
  expect(await searchAddress('xyz', null, true)).toEqual([]);
  await searchAddress('xyz');
  expect(requests).toHaveLength(2);
});

test('suggestions without a text are left out, and a place at an impossible longitude has no position', async () => {
  const { searchAddress, resolvePlaceDetail } = await maps({
    AutoComplete: {
      body: { predictions: [{ place_id: '1' }, null, { description: null }, { description: 'Lê Lợi' }] },
    },
    Detail: { body: { result: { geometry: { location: { lat: 10.78, lng: 1067 } } } } },
  });
  expect(await searchAddress('le')).toMatchObject([{ label: 'Lê Lợi' }]);
  // Id and label are given, so only the longitude of 1067 can make this null.
  expect(await resolvePlaceDetail('1', 'Lê Lợi')).toBeNull();
});

test('the search for the next letter ends the previous one', async () => {
  const { searchAddress, requests } = await maps({
    AutoComplete: ({ query }) => (query.input === 'le l' ? 'silent' : found('Lê Lợi')),
  });
  // Not awaited: the call runs up to its `fetch` at once, so the request is already under way when
  // the next search aborts it. Being strict, it shows the cancellation instead of an empty list.
  const overtaken = searchAddress('le l', NEAR, true);
  const latest = searchAddress('le lo', NEAR, true);
  await expect(overtaken).rejects.toMatchObject({ kind: 'cancelled' });
  expect(await latest).toHaveLength(1);
  expect(requests[0].signal.aborted).toBe(true);
});

test('searches share one session until one of their places is looked up', async () => {
  const { searchAddress, resolvePlaceDetail, requests } = await maps({ AutoComplete: found('Lê Lợi'), Detail: place });
  const [first] = await searchAddress('le');
  await searchAddress('le l');
  // The blank label gives way to the provider's address. Handing back the token of the running
  // session ends that session.
  const detail = await resolvePlaceDetail(first.placeId, '  ', first.sessionToken);
  expect(detail).toEqual({ ...NEAR, label: '1 Lê Lợi, Quận 1', placeId: 'id Lê Lợi' });
  await searchAddress('le lo');
  // In order: two searches, the detail and the search after it. The detail still carries the old
  // token, and only the fourth request has a new one.
  const tokens = requests.map(({ query }) => query.sessiontoken);
  expect(tokens[1]).toBe(tokens[0]);
  expect(tokens[2]).toBe(tokens[0]);
  expect(tokens[3]).not.toBe(tokens[0]);
});

test('a suggestion without an id has no position, and none is requested', async () => {
  const { resolvePlaceDetail, requests } = await maps({ Detail: place });
  expect(await resolvePlaceDetail(undefined, 'Lê Lợi')).toBeNull();
  // Without an id `requestDetail` is skipped, even if there is a session token.
  await expect(resolvePlaceDetail(undefined, 'Lê Lợi', 'token', true)).rejects.toMatchObject({ kind: 'not_found' });
  expect(requests).toHaveLength(0);
});

test.each([
  // answer                                         kind          retryable
  [{ status: 503 }, 'service', true],
  [{ status: 400 }, 'service', false],
  [{ status: 429 }, 'rate_limit', false],
  [{ body: { status: 'REQUEST_DENIED' } }, 'service', false],
  [{ body: { status: 'UNKNOWN_ERROR' } }, 'service', true],
  [{ body: { status: 'OVER_QUERY_LIMIT' } }, 'rate_limit', false],
  [{ body: { status: 'ZERO_RESULTS', results: [] } }, 'not_found', false],
  [{ body: '<html>' }, 'service', false],
  ['lost', 'network', true],
  ['silent', 'timeout', true],
] as [ProviderAnswer, string, boolean][])(
  'an address lookup answered %j fails as %s',
  async (answer, kind, retryable) => {
    // Faked so that the 'silent' row reaches its timeout without a real wait.
    jest.useFakeTimers();
    const { lookupAddress, reverseGeocode, MapLookupError } = await maps({ Geocode: answer });
    // The handler is attached before the clock moves, as most rows fail while it is being advanced
    // and would otherwise count as unhandled rejections.
    const failure = lookupAddress(10.7769, 106.7009).catch((error) => error);
    // Exactly `REQUEST_LIMIT_MS`, the moment at which an unanswered request is given up.
    await jest.advanceTimersByTimeAsync(8_000);
    expect(await failure).toBeInstanceOf(MapLookupError);
    expect(await failure).toMatchObject({ kind, retryable });
    // For the same answers this one does not fail but names the point by its coordinates, with
    // five decimals.
    const label = reverseGeocode(10.7769, 106.7009);
    await jest.advanceTimersByTimeAsync(8_000);
    expect(await label).toBe('10.77690, 106.70090');
  },
);

test('two screens wait for one address: one leaves, the other gets it; once both have left, the request ends', async () => {
  // Replaced as soon as the scripted provider is asked, so the test decides when the answer
  // arrives.
  let answer = (_: ProviderAnswer) => {};
  const { lookupAddress, requests } = await maps({
    Geocode: () =>
      new Promise<ProviderAnswer>((resolve) => {
        answer = resolve;
      }),
  });
  const [leaving, staying] = [new AbortController(), new AbortController()];
  // This point and the one asked for below, 10.77689, 106.70089, both round to 10.7769, 106.7009
  // at four decimals. One request is expected to serve all three calls.
  const ask = (signal: AbortSignal) => lookupAddress(10.77691, 106.70091, signal);
  const both = [ask(leaving.signal), ask(staying.signal)];
  leaving.abort();
  await expect(both[0]).rejects.toMatchObject({ kind: 'cancelled' });
  answer(address('1 Lê Lợi'));
  expect(await both[1]).toBe('1 Lê Lợi');
  expect(await lookupAddress(10.77689, 106.70089)).toBe('1 Lê Lợi');
  expect(requests).toHaveLength(1);

  // Here nobody else is waiting, so leaving has to abort the request itself.
  const later = new AbortController();
  const alone = lookupAddress(10.78, 106.7, later.signal);
  later.abort();
  await expect(alone).rejects.toMatchObject({ kind: 'cancelled' });
  expect(requests[1].signal.aborted).toBe(true);
});

test('a provider that limits requests gets none for ten minutes, or until a place detail is answered', async () => {
  jest.useFakeTimers();
  const app = await maps({ AutoComplete: { status: 429 }, Geocode: address('1 Lê Lợi'), Detail: place });
  // True if a lookup fails with 'rate_limit' and sends nothing. The latitude moves by 0.001 for
  // each request made so far, so that an address found earlier cannot answer from memory.
  const isLeftAlone = async ({ lookupAddress, requests }: Maps) => {
    const before = requests.length;
    const failure = await lookupAddress(10.7 + before / 1000, 106.7).catch((error) => error.kind);
    return failure === 'rate_limit' && requests.length === before;
  };
  await app.searchAddress('le loi');
  expect(await isLeftAlone(app)).toBe(true);
  // The pause has to run on a clock that ignores such corrections. Measured by the date, it would
  // now last a day longer.
  jest.setSystemTime(Date.now() - 86_400_000); // the phone puts its clock right
  jest.advanceTimersByTime(600_000);
  expect(await isLeftAlone(app)).toBe(false);

  await app.searchAddress('le lai');
  expect(await isLeftAlone(app)).toBe(true);
  // `resolvePlaceDetail` does not ask whether requests are paused, so it gets through, and its
  // successful answer ends the pause.
  await app.resolvePlaceDetail('id');
  expect(await isLeftAlone(app)).toBe(false);
});
