// The apps' own map requests against this provider: each must understand the other.
import { haversineKm } from '../../src/core/geo/geoMath.ts';
import { serviceForTests } from '../testClient.ts';

/**
 * These are the coordinates of 'cho-ben-thanh' in places.ts. A later test compares the latitude,
 * so both must change together.
 */
const BEN_THANH = { lat: 10.7725, lng: 106.698 };
const TERMINAL_1 = { lat: 10.8139717, lng: 106.662483 };
/**
 * More than 200 km from the market, far beyond the 5,000 m within which route.ts accepts a start
 * or an end.
 */
const AT_SEA = { lat: 9, lng: 107.5 };

const service = serviceForTests();
const refused: string[] = [];

beforeAll(() => {
  jest.spyOn(console, 'warn').mockImplementation((text) => refused.push(text));
});
// `splice(0)` empties the list as it hands the warnings to the check, so a warning fails its own
// test and not the next ones too.
afterEach(() => expect(refused.splice(0)).toEqual([]));

/** The map functions of a fresh app. */
async function startMaps() {
  // The imports below wait for this call. Static imports at the top would load the app's modules
  // before it.
  await service.startApp({
    goongApiBase: `${service.origin}/map`,
    goongApiKey: 'local',
    goongMaptilesBase: `${service.origin}/map-tiles`,
    goongMaptilesKey: 'local',
  });
  return {
    ...(await import('@/maps/routing/routePreview')),
    ...(await import('@/maps/places/addressLookup')),
    ...(await import('@/maps/places/placeSearch')),
    ...(await import('@/maps/places/airportTerminals')),
    ...(await import('@/maps/map/mapStyleService')),
  };
}

test('from the market to the airport along real streets, turn by turn', async () => {
  const { getRoutePreview } = await startMaps();
  const route = await getRoutePreview(BEN_THANH, TERMINAL_1, 'BIKE');
  expect(route).toMatchObject({ isFallback: false, vehicleMode: 'motorcycle' });
  // The straight line is about 6 km, and no way along streets can be shorter.
  expect(route.distanceKm).toBeGreaterThan(haversineKm(BEN_THANH, TERMINAL_1));
  expect(route.distanceKm).toBeLessThan(9);
  const steps = route.steps ?? [];
  // Other turns may come in between. The service sets street names in bold tags, which the app
  // must have removed for these texts to match.
  expect(steps.map(({ instruction }) => instruction)).toEqual(
    expect.arrayContaining(['Rẽ trái vào Nam Kỳ Khởi Nghĩa', 'Rẽ phải vào Trường Sơn']),
  );
  expect(steps.at(-1)?.instruction).toContain('Đã đến');
  // With steps A, B and C, the starts of B and C must equal the ends of A and B, so the line has
  // no gaps.
  expect(steps.slice(1).map(({ start }) => start)).toEqual(steps.slice(0, -1).map(({ end }) => end));

  const car = await getRoutePreview(BEN_THANH, TERMINAL_1, 'CAR_GAS_4');
  // In route.ts cars are slower in each street class (30, 22 and 13 km/h against 32, 26 and 18),
  // so even their quickest way takes longer.
  expect(car.durationMin).toBeGreaterThan(route.durationMin);
  expect(await getRoutePreview(BEN_THANH, AT_SEA, 'BIKE')).toMatchObject({ isFallback: true });
});

test.each([
  ['cho ben thanh', 'Chợ Bến Thành, Phan Bội Châu, Phường Bến Thành, Quận 1, Thành phố Hồ Chí Minh'],
  ['DINH ĐỘC LẬP', 'Dinh Độc Lập, Nam Kỳ Khởi Nghĩa, Phường Bến Thành, Quận 1, Thành phố Hồ Chí Minh'],
  ['3 thang 2', '3 Tháng 2, Phường 12, Quận 10, Thành phố Hồ Chí Minh'],
  ['nha tho duc baa', 'Nhà thờ Đức Bà, Công xã Paris, Phường Bến Nghé, Quận 1, Thành phố Hồ Chí Minh'],
  ['chợ bne thành', 'Chợ Bến Thành, Phan Bội Châu, Phường Bến Thành, Quận 1, Thành phố Hồ Chí Minh'],
  ['landmrk 81', 'Landmark 81, Tân Cảng, Phường 22, Quận Bình Thạnh, Thành phố Hồ Chí Minh'],
])('"%s" is found', async (text, label) => {
  const { searchAddress } = await startMaps();
  // The right place must come first; being further down the list is not enough.
  expect((await searchAddress(text, BEN_THANH, true))[0].label).toBe(label);
});

test.each(['151 nam ky khoi nghia', '12 Lê Lợi, Quận 1'])(
  'the place found for "%s" has the same address when it is looked up',
  async (text) => {
    const { searchAddress, resolvePlaceDetail, lookupAddress } = await startMaps();
    const [{ placeId, label, sessionToken }] = await searchAddress(text, BEN_THANH, true);
    // A place that is not resolved becomes 0, 0, so the destructuring does not throw and the
    // address check decides.
    const { lat = 0, lng = 0 } = (await resolvePlaceDetail(placeId, label, sessionToken, true)) ?? {};
    expect(await lookupAddress(lat, lng)).toBe(label);
  },
);

test('a point has the address of the nearest house, at the airport that of the terminal, and at sea none', async () => {
  const { lookupAddress, airportPinAddress, TAN_SON_NHAT_TERMINALS } = await startMaps();
  for (const terminal of TAN_SON_NHAT_TERMINALS) {
    const address = await lookupAddress(terminal.lat, terminal.lng);
    expect(airportPinAddress(terminal, address)).toBe(terminal.label);
  }
  await expect(lookupAddress(AT_SEA.lat, AT_SEA.lng)).rejects.toMatchObject({ kind: 'not_found' });
});

test('the app tells a provider that is down from one that is busy, and works again afterwards', async () => {
  // One app serves the whole test, because the later calls depend on what the earlier failures
  // left behind.
  const maps = await startMaps();
  const plan = (answer: object) => service.send('POST', '/__local/answers', { method: 'GET', ...answer });
  await plan({ path: '/map/Geocode', cut: 'before' });
  await expect(maps.lookupAddress(BEN_THANH.lat, BEN_THANH.lng)).rejects.toMatchObject({ kind: 'network' });
  await plan({ path: '/map/Place/AutoComplete', status: 429 });
  await expect(maps.searchAddress('le loi', null, true)).rejects.toMatchObject({ kind: 'rate_limit' });
  // No failure is planned for directions: this fallback must follow from the 429 just before. Once
  // a place detail has succeeded, the same request must give a real route, so the order of these
  // calls matters.
  expect(await maps.getRoutePreview(BEN_THANH, TERMINAL_1, 'BIKE')).toMatchObject({ isFallback: true });
  expect(await maps.resolvePlaceDetail('place.cho-ben-thanh')).toMatchObject({ lat: BEN_THANH.lat });
  expect(await maps.getRoutePreview(BEN_THANH, TERMINAL_1, 'BIKE')).toMatchObject({ isFallback: false });
});

test('the style has layers for the streets, and its letters can be loaded', async () => {
  const style = (await (await startMaps()).loadGoongMapStyle()) as unknown as { glyphs: string; layers: object[] };
  expect(style.layers.length).toBeGreaterThan(10);
  const letters = (range: string) =>
    fetch(style.glyphs.replace('{fontstack}', 'Noto Sans Regular').replace('{range}', range));
  // Code points 7680 to 7935 include Vietnamese letters such as ế (7871). The size tells a real
  // file from an empty one, which also answers with 200.
  expect((await (await letters('7680-7935')).arrayBuffer()).byteLength).toBeGreaterThan(10_000);
  expect((await letters('19968-20223')).status).toBe(200); // an empty file: an error would stop the map
});
