/*
 * Tests the stored record of popups shown at each arrival, then the popup component itself. The
 * first three tests go through the module's own functions and compare the result with the raw list
 * in storage, so they pin down its order, its limit and its handling of bad records. The last one
 * renders the popup and moves a fake clock.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { acquirePopupSequence } from '@/core/popups/popupSequence';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { WaitingCustomerPopup } from './WaitingCustomerPopup';
import {
  loadWaitingCustomerPopups,
  rememberWaitingCustomerPopup,
  waitingCustomerSessionKey,
} from './waitingCustomerPopups';

/**
 * Must equal the key in the module, since the tests read and write the raw list under it.
 */
const KEY = 'driver_waiting_customer_popups_v1';
/**
 * A set keeps the order of insertion, so these arrays also check the order of the kinds.
 */
const shownAt = async (key: string) => [...(await loadWaitingCustomerPopups(key))];
const storedKeys = async () =>
  JSON.parse((await storage.get(KEY)) ?? '[]').map((arrival: { key: string }) => arrival.key);

// The exact lists expected below count on an empty storage at the start of each test.
beforeEach(() => testDevice.reset());

test('each arrival has its own popup, and the last forty are remembered', async () => {
  const first = waitingCustomerSessionKey({ id: 'r1', status: 'ARRIVED', arrivedAt: '2027-03-01T08:00:00Z' }) ?? '';
  const second = waitingCustomerSessionKey({ id: 'r1', status: 'ARRIVED', arrivedAt: '2027-03-01T09:00:00Z' }) ?? '';
  // Not awaited on purpose: the load that follows must still see this write, because both take
  // their turn in the same queue.
  void rememberWaitingCustomerPopup(first, 'no-show');
  expect([await shownAt(first), await shownAt(second)]).toEqual([['no-show'], []]);

  // With `first`, these 39 fill the list to exactly 40. Storing `first` again moves it to the
  // front, so the next new arrival pushes out `r2:0`, by then the oldest.
  await Promise.all(Array.from({ length: 39 }, (_, i) => rememberWaitingCustomerPopup(`r2:${i}`, 'no-show')));
  await rememberWaitingCustomerPopup(first, 'no-show'); // the newest again
  expect(await storedKeys()).toHaveLength(40);
  await rememberWaitingCustomerPopup(second, 'no-show');
  expect([await shownAt(first), await shownAt('r2:0')]).toEqual([['no-show'], []]);
});

test('what cannot be read is dropped, and what older versions have stored stays', async () => {
  const arrivals = [
    { key: 'old', shown: ['courtesy', 'hello', 'courtesy'], updatedAt: 1 },
    { key: 'odd', shown: ['no-show'], updatedAt: 'yesterday' },
    null,
    { key: 'bare', shown: 'no-show', updatedAt: 2 },
  ];
  // Of the four records, `odd` goes for its text `updatedAt` and `null` for having no key. `bare`
  // stays with no kinds, and `old` loses `hello` and its duplicate.
  await storage.set(KEY, JSON.stringify(arrivals));
  await rememberWaitingCustomerPopup('old', 'no-show');
  expect(await storedKeys()).toEqual(['old', 'bare']);
  expect([await shownAt('old'), await shownAt('bare')]).toEqual([['courtesy', 'no-show'], []]);
});

test('if the phone cannot store a popup, only that call fails, and the list is not lost', async () => {
  await rememberWaitingCustomerPopup('a', 'no-show');
  // The read fails before anything is written, so `a` survives. Storing `c` afterwards shows that
  // a failed turn does not block the queue.
  testDevice.set('storageReads', 'fail');
  await expect(rememberWaitingCustomerPopup('b', 'no-show')).rejects.toThrow();
  testDevice.set('storageReads', undefined);
  await rememberWaitingCustomerPopup('c', 'no-show');
  expect(await storedKeys()).toEqual(['c', 'a']);
});

test('a popup without an answer closes 15 seconds after it appears, and the driver goes on waiting', async () => {
  jest.useFakeTimers();
  // Holds the turn that the popup needs, so the 20 seconds before the release must not count
  // towards its 15.
  const introduction = await acquirePopupSequence();
  const onWait = jest.fn();
  const onCancelRide = jest.fn();
  const popup = () => <WaitingCustomerPopup visible onWait={() => onWait()} onCancelRide={onCancelRide} />;
  const { rerender } = await render(popup());
  await act(() => jest.advanceTimersByTimeAsync(20_000));
  await act(async () => introduction.release());
  await act(() => jest.advanceTimersByTimeAsync(14_000));
  // Passes a new `onWait` function after 14 seconds. If that restarted the count, the last second
  // would not be enough.
  await rerender(popup());
  expect(onWait).not.toHaveBeenCalled();
  await act(() => jest.advanceTimersByTimeAsync(1_000));
  expect(onWait).toHaveBeenCalledTimes(1);
  await fireEvent.press(screen.getByRole('button', { name: 'Huỷ chuyến' }));
  expect(onCancelRide).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});
