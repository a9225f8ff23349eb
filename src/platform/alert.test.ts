import { expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ Alert: { alert: jest.fn() } }));

import { Alert } from 'react-native';
import { showAlert } from './alert.ts';
import { closeDrawnAlert, drawnAlert } from './alertOnScreen';

test('an alert that may become outdated is drawn by the app, which can take it away', () => {
  const outdated = new AbortController();
  const onDismiss = jest.fn();
  showAlert('Chưa xác nhận', undefined, { dismissOn: outdated.signal, onDismiss });
  expect(drawnAlert()?.title).toBe('Chưa xác nhận');
  outdated.abort();
  expect(drawnAlert()).toBeNull();
  showAlert('Chưa xác nhận', undefined, { dismissOn: outdated.signal, onDismiss });
  expect(drawnAlert()).toBeNull();
  expect(onDismiss).toHaveBeenCalledTimes(2);
});

test('an alert with four buttons, which the phone would cut to three, is drawn by the app', () => {
  const chosen: string[] = [];
  const button = (text: string) => ({ text, onPress: () => chosen.push(text) });
  showAlert('Lưu địa điểm', 'Chọn nhãn', { buttons: ['Nhà riêng', 'Nơi làm việc', 'Đi chơi', 'Hủy'].map(button) });
  showAlert('Đã lưu', undefined, { buttons: [button('OK')], cancelable: true });
  expect(Alert.alert).not.toHaveBeenCalled();

  const drawn = drawnAlert();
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

test('a second tap on what opened the alert does not answer it: it is shown again', () => {
  jest.useFakeTimers();
  const shown = jest.mocked(Alert.alert);
  shown.mock.lastCall?.[3]?.onDismiss?.(); // the one before
  const pressCancel = () => shown.mock.lastCall?.[2]?.[0]?.onPress?.();
  const onPress = jest.fn();
  showAlert('Hủy chuyến?', undefined, { buttons: [{ text: 'Hủy chuyến', onPress }] });
  const before = shown.mock.calls.length;
  jest.advanceTimersByTime(200);
  pressCancel();
  expect(onPress).not.toHaveBeenCalled();
  expect(shown.mock.calls.length).toBe(before + 1);

  jest.advanceTimersByTime(400);
  pressCancel();
  expect(onPress).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});
