/*
 * Drives the address field and its picker with a scripted place provider, fake timers and map
 * events that the test device sends. A test opens the field, types or drags, moves the clock on,
 * and then checks what reached `onChange` and which lookups were made. The recorded requests and
 * calls are emptied before each test, but the answers in `provider.script` are not, so a test that
 * replaces an answer puts the former one back.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, OnScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { type ProviderAnswer, scriptProvider } from '@/maps/places/scriptedProvider';
import { testDevice } from '@/platform/testDevice';

const MARKET = { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành' };
const provider = scriptProvider({
  'web.json': { body: { version: 8, sources: {}, layers: [{ id: 'ground' }] } },
  '/Place/AutoComplete': {
    body: {
      predictions: [{ description: MARKET.address, place_id: 'market' }, { description: 'Không có mã' }],
    },
  },
  '/Place/Detail': { body: { result: { geometry: { location: { lat: MARKET.lat, lng: MARKET.lng } } } } },
  '/Geocode': async ({ query }) => {
    await new Promise((answer) => setTimeout(answer, 1_000));
    return { body: { results: addresses[query.latlng] ?? [] } };
  },
});
/**
 * Keyed by "lat,lng" as the lookup sends it. A place that is not listed, such as 10.8,106.7, gets
 * an empty result.
 */
const addresses: Record<string, object[]> = {
  '10.78,106.7': [{ formatted_address: '1 Lê Lợi' }],
  '10.79,106.7': [{ formatted_address: '2 Pasteur' }],
};
/**
 * Imports run before the other statements of a module, so a plain import would load the field
 * before `scriptProvider` has been called.
 */
const { DeliveryAddressField } = jest.requireActual<typeof import('./DeliveryAddressField')>('./DeliveryAddressField');

const onChange = jest.fn();
const asked = (path: string) => provider.requests.filter((request) => request.path.endsWith(path)).length;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  scriptServer({});
  useAuthStore.setState({ token: 'token', role: 'rider' });
  onChange.mockClear();
  provider.requests.length = 0;
});
// Lets lookups and pauses that are still pending run out here instead of in the next test.
afterEach(() => later(30_000));

async function openField(value: typeof MARKET | null = null) {
  await render(<DeliveryAddressField label="Địa chỉ giao hàng" value={value} onChange={onChange} />, {
    wrapper: OnScreen,
  });
  await press(/^Địa chỉ giao hàng: /);
  const map = screen.queryByTestId('map-box');
  // Nothing is laid out in a test, so the map gets its size by hand. It is there at once only if
  // the field already has a place; otherwise the search comes first.
  if (map) await fireEvent(map, 'layout', { nativeEvent: { layout: { width: 360, height: 400 } } });
  await later(1_000);
}

/** Waits less than the pause in typing after which the search starts. */
const type = async (text: string) => {
  await fireEvent.changeText(screen.getByLabelText('Tìm địa chỉ'), text);
  await later(300);
};
const drag = (lat: number) =>
  act(async () =>
    testDevice.send('mapMoved', {
      view: { center: [106.7, lat], zoom: 16, bounds: [106.69, lat - 0.01, 106.71, lat + 0.01], bearing: 0, pitch: 0 },
      byUser: true,
    }),
  );

test('the search runs once, after a pause in typing, and the chosen place needs no other lookup', async () => {
  await openField();
  // Each text is followed by 300 ms, which is too short for a search. Only "chợ b" gets 300 + 100
  // = 400 ms, so one request is made for four changes.
  for (const text of ['c', 'ch', 'chợ', 'chợ b']) await type(text);
  await later(100);
  await press(MARKET.address);
  await press('Xác nhận địa chỉ');
  expect(onChange.mock.calls).toEqual([[MARKET]]);
  expect([asked('AutoComplete'), asked('Geocode')]).toEqual([1, 0]);
  expect(screen.queryByText('Xác nhận địa chỉ')).toBeNull();
});

test('on a poor connection a lookup is retried for some seconds before it fails', async () => {
  const { script } = provider;
  const answers = { ...script };
  // With a count of 2, the first request is lost, the second gets a 503 and the third the real
  // answer, hence three requests for suggestions. With 9, the position is still failing when the
  // lookup gives up after its fourth request.
  const loseFirst = (path: string, count: number) => {
    let lost = 0;
    script[path] = () => {
      lost += 1;
      return lost > count ? (answers[path] as ProviderAnswer) : lost % 2 ? 'lost' : { status: 503 };
    };
  };
  loseFirst('/Place/AutoComplete', 2);
  loseFirst('/Place/Detail', 9);
  await openField();
  await type('chợ lớn');
  await later(2_000);
  await press(MARKET.address);
  expect(screen.queryByRole('alert')).toBeNull();
  await later(5_000);
  expect(screen.getByText('Chưa lấy được vị trí. Thử lại.')).toBeTruthy();
  expect([asked('AutoComplete'), asked('Detail')]).toEqual([3, 4]);

  // With the answers restored, pressing the same suggestion again is enough to recover from the
  // failed lookup.
  Object.assign(script, answers);
  await press(MARKET.address);
  await press('Xác nhận địa chỉ');
  expect(onChange.mock.calls).toEqual([[MARKET]]);
});

test('a search without results says so, and the chosen address is announced', async () => {
  const { script } = provider;
  const answer = script['/Place/AutoComplete'];
  script['/Place/AutoComplete'] = { body: { predictions: [] } };
  await openField();
  await type('qqqq');
  await later(100);
  expect(screen.getByText('Không tìm thấy. Thử thêm quận/phường.')).toBeTruthy();
  script['/Place/AutoComplete'] = answer;
  await type('chợ');
  await later(100);
  await press(MARKET.address);
  expect(testDevice.records('announcedTexts')).toEqual([
    'Đang tìm địa chỉ…',
    'Không tìm thấy. Thử thêm quận/phường.',
    'Đang tìm địa chỉ…',
    MARKET.address,
  ]);
});

test('a result without a place id has no position, and the rider is asked to choose again', async () => {
  await openField();
  await type('chợ');
  await later(100);
  await press('Không có mã');
  expect(screen.getByText('Chưa xác định được tọa độ. Chọn lại địa chỉ.')).toBeTruthy();
});

test('if the map is dragged while the address of the pin is looked up, only the last place counts', async () => {
  await openField(MARKET);
  // The lookup for 10.78 takes a second, and the second drag comes before its answer. That answer
  // must be dropped, so nothing is reported until the rider confirms again and 10.79 is looked up.
  await drag(10.78);
  await press('Xác nhận địa chỉ');
  await drag(10.79);
  await later(2_000);
  expect(onChange).not.toHaveBeenCalled();
  await press('Xác nhận địa chỉ');
  await later(1_000);
  expect(onChange.mock.calls).toEqual([[{ lat: 10.79, lng: 106.7, address: '2 Pasteur' }]]);
});

test('a pin without an address is refused, and the picker stays open', async () => {
  await openField(MARKET);
  await drag(10.8);
  await press('Xác nhận địa chỉ');
  await later(1_000);
  expect(screen.getByText('Chưa xác định được địa chỉ tại ghim. Thử lại.')).toBeTruthy();
  expect(onChange).not.toHaveBeenCalled();
});

test('an address that is found after the rider has left the screen changes nothing', async () => {
  await openField(MARKET);
  await drag(10.78);
  await press('Xác nhận địa chỉ');
  // The lookup is still under way at this moment; its answer arrives during the second that
  // follows.
  await leaveScreen();
  await later(1_000);
  expect(onChange).not.toHaveBeenCalled();
});
