/*
 * Checks how `showAlert` divides alerts between the phone's dialog, here a mock of `Alert.alert`,
 * and the app's own drawing, read through `drawnAlert`. The tests share one queue, created when
 * `./alert.ts` loads, so an alert that one test leaves open holds back those of the next. The fake
 * timers also move `performance.now()`, by which an early answer is told from a real one.
 */
import { beforeAll, expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ Alert: { alert: jest.fn() } }));

import { Alert } from 'react-native';
import { showAlert } from './alert.ts';
import { closeDrawnAlert, drawnAlert } from './alertOnScreen';
import { touch } from './testTouch';

// `void` drops the returned `jest` object, because a hook may return only a promise or nothing.
beforeAll(() => void jest.useFakeTimers());

test('an alert with `dismissOn` is drawn by the app, which can remove it', () => {
  const outdated = new AbortController();
  const onDismiss = jest.fn();
  showAlert('Chưa xác nhận', undefined, { dismissOn: outdated.signal, onDismiss });
  expect(drawnAlert()?.title).toBe('Chưa xác nhận');
  outdated.abort();
  expect(drawnAlert()).toBeNull();
  // The signal is aborted already and sends no further event, so `drawAlert` must look at
  // `aborted` itself.
  showAlert('Chưa xác nhận', undefined, { dismissOn: outdated.signal, onDismiss });
  expect(drawnAlert()).toBeNull();
  expect(onDismiss).toHaveBeenCalledTimes(2);
});

test('an alert with four buttons is drawn by the app, because the phone would show only three', () => {
  const chosen: string[] = [];
  const button = (text: string) => ({ text, onPress: () => chosen.push(text) });
  showAlert('Lưu địa điểm', 'Chọn nhãn', { buttons: ['Nhà riêng', 'Nơi làm việc', 'Đi chơi', 'Hủy'].map(button) });
  // Waits behind the first alert, although its single button suits the phone's dialog.
  showAlert('Đã lưu', undefined, { buttons: [button('OK')], cancelable: true });
  expect(Alert.alert).not.toHaveBeenCalled();

  const drawn = drawnAlert();
  // Answering with "Hủy" also frees the queue, so "Đã lưu" goes to the phone. It stays open until
  // the next test closes it.
  if (drawn) closeDrawnAlert(drawn, drawn.buttons[3]);
  expect(chosen).toEqual(['Hủy']);
  expect(drawnAlert()).toBeNull();
  expect(Alert.alert).toHaveBeenCalledWith(
    'Đã lưu',
    undefined,
    [expect.objectContaining({ text: 'OK' })],
    expect.objectContaining({ cancelable: true }),
  );
});

test('the second tap of a double tap that opened an alert does not answer it; later taps do', () => {
  const shown = jest.mocked(Alert.alert);
  // The last call is looked up at the time of the tap, so after a repeat this presses the repeated
  // dialog.
  const pressButton = () => shown.mock.lastCall?.[2]?.[0]?.onPress?.();
  const tapBeside = () => shown.mock.lastCall?.[3]?.onDismiss?.();
  jest.advanceTimersByTime(1_000);
  tapBeside(); // Closes the former alert.

  for (const tap of [pressButton, tapBeside]) {
    jest.advanceTimersByTime(1_000);
    shown.mockClear();
    const answers = jest.fn();
    showAlert('Đăng xuất?', undefined, {
      buttons: [{ text: 'Đăng xuất', onPress: () => answers(pressButton) }],
      cancelable: true,
      onDismiss: () => answers(tapBeside),
    });
    jest.advanceTimersByTime(200);
    tap();
    expect(answers).not.toHaveBeenCalled();
    expect(shown).toHaveBeenCalledTimes(2); // The phone has closed the dialog, so it is shown again.
    expect(touch()).toBe(false); // A third tap that comes too early.

    // 200 + 300 = 500 ms have passed since the first showing, which `firstShownAt` keeps through
    // the repeat. That is no longer less than half a second, so this tap counts.
    jest.advanceTimersByTime(300);
    tap();
    expect(answers.mock.calls).toEqual([[tap]]);
    expect(shown).toHaveBeenCalledTimes(2);
  }
});
