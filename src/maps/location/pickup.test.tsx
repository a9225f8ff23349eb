/*
 * Plays pickup searches and address lookups against a simulated phone, a fake clock and a mocked
 * address lookup. Two helpers mount the hooks and record what comes back: `openPicker` collects
 * positions and answers to requests, `openMap` a log of callback events. The tests then change the
 * phone or let time pass and compare these records, so the order of steps and the exact
 * milliseconds matter.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { later, OnScreen } from '@/core/screen/testScreen';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import * as phone from '@/platform/location';
import { testDevice } from '@/platform/testDevice';
import * as provider from '../places/addressLookup';
import { MapLookupError } from '../places/mapLookupError';
import type { PickupFix } from './pickupFix';
import { useLocationPickerAddress } from './useLocationPickerAddress';
import { usePickupLocation } from './usePickupLocation';

const set = (...setting: Parameters<typeof testDevice.set>) => act(async () => testDevice.set(...setting));
const street = { latitude: 10.7725, longitude: 106.698 };
const found = (accuracy: number) => set('position', { ...street, accuracy });
const always = () => true;

let now = Date.UTC(2026, 4, 7);
beforeEach(() => {
  now += 3_600_000; // positions of one test are too old in the next
  jest.useFakeTimers({ now });
  testDevice.reset();
});
afterEach(async () => {
  // Longer than the 20 seconds a search may last, so its timers run out while the mocks are still
  // in place.
  await later(60_000);
  jest.restoreAllMocks();
});

async function openPicker() {
  const fixes: PickupFix[] = [];
  const { result, unmount } = await renderHook(() => usePickupLocation({ onFix: (fix) => fixes.push(fix) }), {
    wrapper: OnScreen,
  });
  const answers: (number | null | undefined)[] = [];
  const request = (isAutomatic?: boolean) =>
    act(async () => {
      // Not awaited, so that a test can look at a search that is still running. Null stands for an
      // answer without a position.
      result.current.request(always, isAutomatic).then((fix) => answers.push(fix ? fix.accuracy : null));
    });
  const state = () => (result.current.locating ? 'locating' : result.current.recovering ? 'recovering' : 'idle');
  return { result, unmount, request, answers, state, accuracies: () => fixes.map(({ coords }) => coords.accuracy) };
}

test('the first usable position fills the pickup, clearly better ones replace it, a precise one ends the search', async () => {
  const picker = await openPicker();
  await picker.request();
  await picker.request(); // joins the running search
  expect(picker.state()).toBe('locating');
  for (const accuracy of [500, 150, 90, 75]) await found(accuracy);
  // 500 m is over the limit of 200 m, 150 m is the first usable fix and answers both requests, 90
  // m is more than half of 150 m, and 75 m is exactly half.
  expect([picker.answers, picker.accuracies(), picker.state()]).toEqual([[150, 150], [150, 75], 'recovering']);
  for (const accuracy of [50, 10]) await found(accuracy);
  expect([picker.accuracies(), picker.state()]).toEqual([[150, 75, 50], 'idle']);
  expect(picker.result.current.getPoint()).toMatchObject({ accuracy: 50 });
});

test('without a signal the rider waits six seconds, and a late position still arrives', async () => {
  const picker = await openPicker();
  await picker.request();
  await later(5_900);
  expect(picker.answers).toEqual([]);
  // Completes the 6,000 ms of `PICKUP_INITIAL_WAIT_MS`: the request is answered with null, but the
  // search goes on.
  await later(100);
  expect([picker.answers, picker.state()]).toEqual([[null], 'recovering']);
  await found(120);
  expect(picker.accuracies()).toEqual([120]);
  // Together with the first 6 seconds this reaches the 20 of `PICKUP_RECOVERY_MS`, so even a
  // precise position then changes nothing.
  await later(14_000);
  expect(picker.state()).toBe('idle');
  await found(10);
  expect(picker.accuracies()).toEqual([120]);
});

test('a refused permission ends the search at once', async () => {
  await set('locationPermission', 'undetermined');
  await set('promptAnswer', 'denied');
  const picker = await openPicker();
  await picker.request();
  // Far less than the six seconds of waiting, so the null has to come from the refusal.
  await later(100);
  expect([picker.answers, picker.state()]).toEqual([[null], 'idle']);
});

test('the search pauses with the app and goes on with it', async () => {
  const picker = await openPicker();
  await picker.request();
  await later(1_000);
  await set('appState', 'background');
  await found(10);
  // Ten minutes exceed both the first wait and the whole search time, yet the request must stay
  // open and the position found in the background must not be delivered.
  await later(600_000);
  expect([picker.answers, picker.accuracies()]).toEqual([[], []]);
  await set('appState', 'active');
  await found(20);
  expect([picker.answers, picker.accuracies(), picker.state()]).toEqual([[20], [20], 'idle']);
});

// Each row after the first changes one condition: the distance, the time away, or who started the
// search. One change is enough to keep the pickup where it was.
test.each([
  // time away, distance moved, search was automatic → the pickup follows
  [31_000, 300, true, true],
  [31_000, 40, true, false],
  [20_000, 300, true, false],
  [31_000, 300, false, false],
])(
  'back after %d ms, %d m away (automatic search: %s): the pickup follows: %s',
  async (ms, meters, isAutomatic, follows) => {
    const picker = await openPicker();
    await picker.request(isAutomatic);
    await found(10);
    await set('appState', 'background');
    await later(ms);
    await set('appState', 'active');
    // Converts metres to degrees of latitude: 300 m become roughly 0.0027. The accuracy of 12
    // tells this position apart from the first one with 10.
    await set('position', { ...street, latitude: street.latitude + meters / 111_320, accuracy: 12 });
    expect([picker.accuracies(), picker.state()]).toEqual([follows ? [10, 12] : [10], 'idle']);
  },
);

// A fix counts for 30 seconds: after 5 the one of 80 m is still usable, after 60 the rider has to
// wait for a first position again.
test.each([
  [5_000, 'recovering'], // the earlier position still counts
  [60_000, 'locating'],
])('the app returns after %d ms, with only a rough position found before: %s', async (ms, state) => {
  const picker = await openPicker();
  await picker.request(true);
  await found(80);
  await set('appState', 'background');
  await later(ms);
  await set('appState', 'active');
  expect(picker.state()).toBe(state);
  await found(10);
  expect([picker.accuracies().at(-1), picker.state()]).toEqual([10, 'idle']);
});

test('if the permission prompt puts the app into the background, the search goes on once the rider has allowed it', async () => {
  await set('locationPermission', 'undetermined');
  jest.spyOn(phone, 'requestLocationPermission').mockImplementation(async () => {
    testDevice.set('appState', 'background');
    // Longer than the six seconds of waiting. At 9 seconds the request must still be open, so that
    // wait may not include the time of the prompt.
    await new Promise((answered) => setTimeout(answered, 8_000));
    testDevice.set('locationPermission', 'granted');
    testDevice.set('appState', 'active');
    return phone.locationPermission();
  });
  const picker = await openPicker();
  await picker.request();
  await later(9_000);
  expect([picker.answers, picker.state()]).toEqual([[], 'locating']);
  await found(10);
  expect(picker.answers).toEqual([10]);
});

async function openMap(...answers: (string | MapLookupError)[]) {
  const lookup = jest.spyOn(provider, 'lookupAddress').mockImplementation(async () => {
    // Each lookup uses up the next answer, so the answers stand in the order of the requests,
    // repeats included.
    const answer = answers.shift() ?? '';
    if (answer instanceof MapLookupError) throw answer;
    return answer;
  });
  const { result } = await renderHook(() => useLocationPickerAddress(), { wrapper: OnScreen });
  const events: string[] = [];
  const run = () =>
    act(async () => {
      result.current.run(
        { lat: 10.7725, lng: 106.698 },
        {
          current: always,
          onStart: () => events.push('start'),
          onResolved: (address) => events.push(address),
          onSettled: () => events.push('end'),
          onManual: () => events.push('type'),
        },
      );
    });
  return { run, events, lookup, result };
}

test('an address lookup that timed out is repeated once', async () => {
  const map = await openMap(new MapLookupError('timeout', true), 'Chợ Bến Thành');
  await map.run();
  // With no network trouble known, the repeat comes after 2,000 ms, so at 1,900 ms nothing has
  // happened yet. Both requests share one 'start'.
  await later(1_900);
  expect(map.events).toEqual(['start']);
  await later(100);
  expect(map.events).toEqual(['start', 'Chợ Bến Thành', 'end']);
});

test('while the connection is known to be down, the address waits for it', async () => {
  const map = await openMap('Chợ Bến Thành');
  useNetworkNoticeStore.getState().markFailure();
  await map.run();
  await later(10_000);
  expect(map.lookup).not.toHaveBeenCalled();
  await act(async () => useNetworkNoticeStore.getState().recover());
  expect(map.events).toEqual(['start', 'Chợ Bến Thành', 'end']);

  useNetworkNoticeStore.getState().markFailure();
  await map.run();
  // The connection now stays down for the whole 20 seconds of `INCIDENT_LIMIT_MS`, so the wait
  // ends in an alert instead of a lookup.
  await later(20_000);
  expect(shownAlert()).toMatchObject({ title: 'Chưa lấy được địa chỉ', message: expect.stringContaining('kết nối') });
  useNetworkNoticeStore.getState().recover();
  await act(async () => pressAlert('Nhập địa chỉ'));
  expect(map.events.slice(3)).toEqual(['start', 'end', 'type']);
});

test('a point without an address can be tried again; a newer lookup cancels the older one', async () => {
  const map = await openMap(new MapLookupError('not_found'), 'Hẻm 12', 'Hẻm 14');
  await map.run();
  await later(100);
  await act(async () => pressAlert('Thử lại'));
  expect(map.events).toEqual(['start', 'end', 'start', 'Hẻm 12', 'end']);

  // Emptied in place, because the callbacks in `openMap` push into this same array.
  map.events.length = 0;
  // This lookup never settles and takes no answer from the list, which leaves the last one for the
  // second run. The single 'end' shows that the cancelled run reports nothing more.
  map.lookup.mockReturnValueOnce(new Promise(() => {}));
  await map.run();
  await map.run();
  expect(map.events).toEqual(['start', 'start', 'Hẻm 14', 'end']);
});
