import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createNavigationContainerRef, NavigationContainer, StackActions } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import type { RiderRoutes } from '@/core/screen/routes';
import { later, pressBackInDialog } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import * as phone from '@/platform/location';
import { testDevice } from '@/platform/testDevice';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { rememberFix } from '../location/lastKnownLocation';
import { getFavoriteDestinations, saveFavoriteDestination } from '../places/favoriteDestinations';
import { type ProviderRequest, scriptProvider } from '../places/scriptedProvider';

const MARKET = { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành' };
const TOWER = { lat: 10.795, lng: 106.7219, address: 'Landmark 81' };
const SCHOOL = { lat: 10.7626, lng: 106.6822, address: '227 Nguyễn Văn Cừ' };
const CHURCH = { lat: 10.7798, lng: 106.699, address: 'Nhà thờ Đức Bà' };
const byId: Record<string, typeof MARKET> = { market: MARKET, tower: TOWER, school: SCHOOL, church: CHURCH };

const search = ({ query }: ProviderRequest) => {
  const predictions = Object.entries(byId)
    .filter(([id]) => query.input.startsWith(id))
    .map(([id, { address }]) => ({ description: address, place_id: id }));
  return { body: { predictions: query.input.includes('lost') ? [{ description: 'Không rõ' }] : predictions } };
};
const provider = scriptProvider({
  'web.json': { body: { version: 8, sources: {}, layers: [{ id: 'ground' }] } },
  '/Place/AutoComplete': search,
  '/Place/Detail': async ({ query }) => {
    await new Promise((answer) => setTimeout(answer, 100));
    return { body: { result: { geometry: { location: byId[query.place_id] } } } };
  },
  '/Geocode': { body: { results: [{ formatted_address: '12 Phan Bội Châu' }] } },
});
const { LocationPickerScreen } = jest.requireActual<typeof import('./LocationPickerScreen')>('./LocationPickerScreen');
const { clearMapStyleCache } = jest.requireActual<typeof import('../map/mapStyleService')>('../map/mapStyleService');

const Stack = createNativeStackNavigator<Pick<RiderRoutes, 'RiderBooking' | 'RiderLocationPicker'>>();
const navigation = createNavigationContainerRef<RiderRoutes>();
const draft = () => useBookingStore.getState();
const asked = (path: string) => provider.requests.filter((request) => request.path.endsWith(path));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  scriptServer({});
  useAuthStore.setState({ profile: { id: 'an', role: 'rider', phone: '0901234567' } });
  provider.requests.length = 0;
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});
afterEach(() => later(30_000));

async function openPicker(params: RiderRoutes['RiderLocationPicker'], points: Partial<BookingPoints> = {}) {
  useBookingStore.setState(points);
  await render(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="RiderBooking">{() => null}</Stack.Screen>
        <Stack.Screen name="RiderLocationPicker" component={LocationPickerScreen} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await act(async () => navigation.navigate('RiderLocationPicker', params));
  await later(1_000);
}

const findPhone = async () => {
  await act(async () => testDevice.set('position', { latitude: MARKET.lat, longitude: MARKET.lng }));
  await later(1_000);
};

/** Unlike `fireEvent`, does not wait for what the press starts. */
const press = async (label: string | RegExp, times = 1) => {
  const { onClick } = screen.getByRole('button', { name: label }).props;
  await act(async () => {
    for (let tap = 0; tap < times; tap += 1) onClick({});
  });
  await later(1_000);
};
const type = async (text: string, placeholder: string | RegExp = /^Nhập địa chỉ|^Tìm điểm đón/) => {
  await fireEvent.changeText(screen.getByPlaceholderText(placeholder), text);
};
const isOnMap = () => screen.queryByRole('button', { name: /^‹ Sửa/ }) !== null;

test('a pause in typing starts one search, and two quick taps on its result choose it once', async () => {
  await openPicker({ source: 'home' });
  await findPhone();
  for (const text of ['t', 'to', 'tow', 'tower']) {
    await type(text);
    await later(300);
  }
  await later(500);
  expect(asked('AutoComplete').map(({ query }) => query.input)).toEqual(['tower']);

  await press('Landmark 81', 2);
  expect([asked('Detail').length, isOnMap()]).toEqual([1, true]);
});

test('the search key pressed twice searches once and takes the first result', async () => {
  await openPicker({ source: 'home' });
  await findPhone();
  await type('school');
  const { onSubmitEditing } = screen.getByDisplayValue('school').props;
  await act(async () => {
    for (let press = 0; press < 2; press += 1) onSubmitEditing();
  });
  await later(1_000);
  expect([asked('AutoComplete').length, isOnMap()]).toEqual([1, true]);
});

test('a result without a position is not taken', async () => {
  await openPicker({ source: 'home' });
  await type('lost');
  await later(500);
  await press('Không rõ');
  expect(screen.getByText('Chưa lấy được vị trí. Thử chọn lại địa chỉ.')).toBeTruthy();
  expect([isOnMap(), asked('Detail')]).toEqual([false, []]);
});

test('a rider who moved while the app was in the background is picked up at their new position', async () => {
  await openPicker({ source: 'home' });
  await findPhone();
  await act(async () => testDevice.set('appState', 'background'));
  await later(60_000);
  await act(async () => testDevice.set('appState', 'active'));
  await type('tower');
  await later(500);
  await press('Landmark 81');
  expect(isOnMap()).toBe(false);
  await act(async () => testDevice.set('position', { latitude: 10.7811, longitude: 106.7 }));
  await later(1_000);
  await press('Xác nhận điểm đón');
  expect(draft()).toMatchObject({ pickup: { lat: 10.7811, lng: 106.7 }, dropoff: TOWER });
});

test('while the rider types another pickup, the position of the phone does not replace the text', async () => {
  await openPicker({ source: 'home', activeField: 'pickup' });
  await type('school', 'Tìm điểm đón…');
  await findPhone();
  expect(screen.getByDisplayValue('school')).toBeTruthy();
  expect(asked('Geocode')).toEqual([]);
});

test('a picker opened from the booking measures distances from its pickup, not from the phone', async () => {
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await findPhone(); // at the market
  await type('market');
  await later(500);
  await press('Chợ Bến Thành');
  await press('Xác nhận điểm đến');
  expect([shownAlert(), draft().pickup, draft().dropoff]).toEqual([null, SCHOOL, MARKET]);
  expect(navigation.getCurrentRoute()).toMatchObject({
    name: 'RiderBooking',
    params: { locationEditField: 'dropoff' },
  });

  await act(async () => navigation.navigate('RiderLocationPicker', { source: 'booking' }));
  await type('school');
  await later(500);
  await press('227 Nguyễn Văn Cừ');
  await press('Xác nhận điểm đến');
  expect([shownAlert()?.title, draft().dropoff]).toEqual(['Điểm đón và điểm đến quá gần', MARKET]);
});

test('a first destination that is confirmed last goes to the booking with the pickup and the drop-off', async () => {
  await openPicker({ source: 'home' }, { dropoff: TOWER });
  await findPhone();
  await press('Thêm điểm đến');
  await type('school');
  await later(500);
  await press('227 Nguyễn Văn Cừ');
  await press(/Sửa điểm đón/);
  await press(/^Điểm đến 1: Landmark 81/);
  await press('Chọn trên bản đồ');
  await press('Xác nhận điểm đến 1');
  expect(draft()).toMatchObject({
    pickup: { address: '12 Phan Bội Châu' },
    intermediateDestination: TOWER,
    dropoff: SCHOOL,
  });
});

test('if the rider gives up adding a second destination, the booking keeps the one it had', async () => {
  const booked = { pickup: SCHOOL, dropoff: TOWER };
  await openPicker({ source: 'booking' }, booked);
  await press('Thêm điểm đến');
  await press('Quay lại');
  expect(draft()).toMatchObject({ ...booked, intermediateDestination: null });

  await act(async () => navigation.navigate('RiderLocationPicker', { source: 'booking' }));
  await press('Thêm điểm đến');
  await press(/^Điểm đến 1: Landmark 81/);
  await type('market');
  await later(500);
  await press('Chợ Bến Thành');
  await press('Xác nhận điểm đến 1');
  await press('Quay lại');
  expect(draft()).toMatchObject({ ...booked, intermediateDestination: null });
});

test('the booking gets every place chosen for it, also when only the last one was confirmed', async () => {
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await press('Thêm điểm đến');
  await type('market');
  await later(500);
  await press('Chợ Bến Thành');
  await press('‹ Sửa điểm đến');
  await press(/^Điểm đón/);
  await type('church', 'Tìm điểm đón…');
  await later(500);
  await press('Nhà thờ Đức Bà');
  await press('Xác nhận điểm đón');
  expect(draft()).toMatchObject({ pickup: CHURCH, intermediateDestination: TOWER, dropoff: MARKET });
});

test('a pickup chosen for the booking stays, wherever the phone is and whatever is confirmed', async () => {
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await press(/^Điểm đón/);
  await type('church', 'Tìm điểm đón…');
  await later(500);
  await press('Nhà thờ Đức Bà');
  await press('‹ Sửa điểm đón');
  await act(async () => navigation.dispatch(StackActions.push('RiderBooking'))); // another screen for a moment
  await act(async () => navigation.goBack());
  await findPhone(); // at the market
  await press(/^Điểm đến/);
  await press('Chọn trên bản đồ');
  await press('Xác nhận điểm đến');
  expect(draft()).toMatchObject({ pickup: CHURCH, dropoff: TOWER });
});

test('a booking without a pickup gets the one shown in the picker, together with its first destination', async () => {
  await openPicker({ source: 'booking' });
  await findPhone();
  await type('church');
  await later(500);
  await press('Nhà thờ Đức Bà');
  await press('Xác nhận điểm đến');
  expect(draft()).toMatchObject({ pickup: { ...MARKET, address: '12 Phan Bội Châu' }, dropoff: CHURCH });
});

test('a pickup that the rider has looked at on the map is booked, confirmed or not', async () => {
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await findPhone(); // at the market
  await press(/^Điểm đón/);
  await press('Chọn trên bản đồ');
  await press('‹ Sửa điểm đón');
  await press(/^Điểm đến/);
  await type('church');
  await later(500);
  await press('Nhà thờ Đức Bà');
  await press('Xác nhận điểm đến');
  expect(draft()).toMatchObject({ pickup: { ...MARKET, address: '12 Phan Bội Châu' }, dropoff: CHURCH });
});

test('a pin left before its address is known becomes the pickup, while the rider types the destination', async () => {
  const { '/Geocode': naming } = provider.script;
  await openPicker(
    { source: 'booking', activeField: 'pickup', initialStep: 'confirmPickup' },
    { pickup: SCHOOL, dropoff: TOWER },
  );
  provider.script['/Geocode'] = async () => {
    await new Promise((answer) => setTimeout(answer, 4_000));
    return { body: { results: [{ formatted_address: '1 Lê Lợi' }] } };
  };
  const layout = { width: 390, height: 700 };
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout } });
  await later(1_000);
  const view = { center: [106.7, 10.77], zoom: 16, bearing: 0, pitch: 0, bounds: [106.69, 10.76, 106.71, 10.78] };
  await act(async () => void testDevice.send('mapMoved', { view: view as never, byUser: true }));
  await press('‹ Sửa điểm đón');
  await press(/^Điểm đến/);
  await type('church');
  await later(500);
  expect(screen.getByDisplayValue('church')).toBeTruthy();
  await press('Nhà thờ Đức Bà');
  await later(2_000);
  await press('Xác nhận điểm đến');
  expect(draft()).toMatchObject({ pickup: { address: '1 Lê Lợi' }, dropoff: CHURCH });
  provider.script['/Geocode'] = naming;
});

test('the map is not offered while a favourite is edited, because it would change the trip', async () => {
  await saveFavoriteDestination('home', { ...MARKET, label: MARKET.address });
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await fireEvent.press(screen.getByRole('tab', { name: 'Yêu thích' }));
  await press('Chỉnh sửa Nhà riêng');
  expect(screen.queryByRole('button', { name: 'Chọn trên bản đồ' })).toBeNull();
  await press('Dừng chỉnh sửa');
  expect(screen.getByRole('button', { name: 'Chọn trên bản đồ' })).toBeTruthy();
});

test('a place chosen for a favourite does not become the destination when the rider stops before it is found', async () => {
  await saveFavoriteDestination('home', { ...MARKET, label: MARKET.address });
  await openPicker({ source: 'booking' }, { pickup: SCHOOL, dropoff: TOWER });
  await fireEvent.press(screen.getByRole('tab', { name: 'Yêu thích' }));
  await press('Chỉnh sửa Nhà riêng');
  await type('church');
  await later(500);
  const [choose, stop] = ['Nhà thờ Đức Bà', 'Dừng chỉnh sửa'].map((name) => screen.getByRole('button', { name }));
  await act(async () => void choose.props.onClick({}));
  await act(async () => void stop.props.onClick({}));
  await later(1_000);
  expect(isOnMap()).toBe(false);
  expect(await getFavoriteDestinations()).toMatchObject([{ kind: 'home', label: MARKET.address }]);
});

test('when the rider returns from the booking, the confirmed pickup stays although the phone is elsewhere', async () => {
  await openPicker({ source: 'home' }, { dropoff: TOWER });
  await press(/^Điểm đón/);
  await type('school', 'Tìm điểm đón…');
  await later(500);
  await press('227 Nguyễn Văn Cừ');
  await press('Xác nhận điểm đón');
  expect(navigation.getCurrentRoute()?.name).toBe('RiderBooking');
  await act(async () => navigation.goBack());
  await findPhone();
  expect(screen.getByDisplayValue('227 Nguyễn Văn Cừ')).toBeTruthy();
});

test('a pickup without an address gets one on the map, and stays when the rider returns to the search', async () => {
  const unnamed = { ...MARKET, address: '' };
  await openPicker(
    { source: 'booking', activeField: 'pickup', initialStep: 'confirmPickup' },
    { pickup: unnamed, dropoff: TOWER },
  );
  expect(screen.getByText('Chưa có địa chỉ')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Xác nhận điểm đón' })).toBeDisabled();
  await press('Thử lại địa chỉ');

  await act(async () => navigation.goBack()); // the phone's back button
  await later(500);
  expect([isOnMap(), screen.queryByDisplayValue('12 Phan Bội Châu') !== null]).toEqual([false, true]);
  await press('Chọn trên bản đồ');
  await press('Xác nhận điểm đón');
  expect(draft().pickup).toEqual({ ...MARKET, address: '12 Phan Bội Châu' });
  expect(navigation.getCurrentRoute()).toMatchObject({ name: 'RiderBooking', params: { locationEditField: 'pickup' } });
});

test("if the map cannot be loaded, the phone's back button leads back to the search", async () => {
  const { 'web.json': style } = provider.script;
  provider.script['web.json'] = 'lost';
  clearMapStyleCache();
  await openPicker({ activeField: 'pickup', initialStep: 'confirmPickup' }, { pickup: SCHOOL, dropoff: TOWER });
  await later(60_000);
  await pressBackInDialog();
  await later(500);
  expect([isOnMap(), screen.queryByDisplayValue(SCHOOL.address) !== null]).toEqual([false, true]);
  provider.script['web.json'] = style;
});

test('if the rider leaves the app during an address lookup, the lookup starts again when they return', async () => {
  const { '/Geocode': naming } = provider.script;
  provider.script['/Geocode'] = 'silent';
  const unnamed = { ...SCHOOL, address: '' };
  await openPicker({ activeField: 'pickup', initialStep: 'confirmPickup' }, { pickup: unnamed, dropoff: TOWER });
  await press('Thử lại địa chỉ');
  expect(screen.getByText('Đang lấy địa chỉ…')).toBeTruthy();

  await act(async () => testDevice.set('appState', 'background'));
  await later(5_000);
  provider.script['/Geocode'] = naming;
  await act(async () => testDevice.set('appState', 'active'));
  await later(500);
  expect(screen.getByRole('button', { name: 'Xác nhận điểm đón' })).toBeEnabled();
});

test.each([
  ['soon after the last reminder', 0],
  ['later', 30_000],
])(
  'with location switched off, a press for the position leads to the settings, then sets the pickup (%s)',
  async (_, ms) => {
    testDevice.set('locationServices', false);
    await openPicker({ source: 'home', activeField: 'pickup' });
    expect(shownAlert()).toBeNull(); // no alert without a press
    await type('x');
    await type('');
    await press('Dùng vị trí hiện tại làm điểm đón');
    expect(shownAlert()?.title).toBe('Bật dịch vụ vị trí');
    await act(async () => pressAlert('Để sau'));
    await later(1_000);
    await press('Dùng vị trí hiện tại làm điểm đón'); // another press soon after is answered, too
    expect(shownAlert()?.title).toBe('Bật dịch vụ vị trí');
    await act(async () => pressAlert('Để sau'));

    await later(ms);
    await press('Dùng vị trí hiện tại làm điểm đón');
    await act(async () => pressAlert('Mở Cài đặt'));
    await act(async () => testDevice.set('appState', 'background'));
    testDevice.set('locationServices', true);
    await act(async () => testDevice.set('appState', 'active'));
    await findPhone();
    expect(screen.getByText('12 Phan Bội Châu')).toBeTruthy();
  },
);

test('a rider who has just refused the position is not asked about it again', async () => {
  testDevice.set('locationPermission', 'undetermined');
  testDevice.set('promptAnswer', 'denied');
  await later(30_000);
  await openPicker({ source: 'booking', activeField: 'pickup', initialStep: 'confirmPickup' }, { pickup: SCHOOL });
  await act(async () => navigation.goBack());
  await later(500);
  await type('');
  await press('Dùng vị trí hiện tại làm điểm đón');
  expect([(await phone.locationPermission()).status, shownAlert()]).toEqual(['denied', null]);
});

test.each(['granted', 'denied'] as const)(
  'an approximate position does not become the pickup: a press for it asks for the precise one (%s)',
  async (answer) => {
    testDevice.set('approximateLocation', true);
    testDevice.set('promptAnswer', answer);
    rememberFix({ ...TOWER, accuracy: 2_000, sampledAt: Date.now() }); // replaces what an earlier test has found
    await openPicker({ source: 'home', activeField: 'pickup' });
    await act(async () => testDevice.set('position', { latitude: TOWER.lat, longitude: TOWER.lng, accuracy: 2_000 }));
    await later(20_000);
    // no question without a press
    expect([shownAlert(), (await phone.locationPermission()).isApproximate]).toEqual([null, true]);

    await type('x');
    await type('');
    await press('Dùng vị trí hiện tại làm điểm đón');
    await later(6_000);
    if (answer === 'granted') await findPhone();
    const isFound = screen.queryByText('12 Phan Bội Châu') !== null;
    const expected = answer === 'granted' ? [true, undefined] : [false, 'Cần vị trí chính xác'];
    expect([isFound, shownAlert()?.title]).toEqual(expected);
  },
);
