/*
 * Checks the order and timing of alerts without drawing them: `present` only pushes each one to
 * `onScreen`, which thus keeps answered alerts too, in the order they were shown. A test closes an
 * alert by calling its `answer`, as a dialog would, and that lets the next one through. Whether
 * the app is in front comes from the `appState` setting of `testDevice`.
 */
import { beforeEach, expect, test } from '@jest/globals';
import { createAlerts, type PendingAlert } from './alertQueue';
import { testDevice } from './testDevice';

let onScreen: PendingAlert[];
let alerts: ReturnType<typeof createAlerts>;
const titles = () => onScreen.map((alert) => alert.title);
/**
 * A text that no button has gives `undefined`, which `answer` takes as a dismissal.
 */
const press = (alert: PendingAlert | undefined, text: string) =>
  alert?.answer(alert.buttons.find((button) => button.text === text));

beforeEach(() => {
  testDevice.reset();
  onScreen = [];
  alerts = createAlerts((alert) => onScreen.push(alert));
});

test('alerts are shown one after the other, also one that a button opens', () => {
  const answers: string[] = [];
  alerts.showAlert('Hủy chuyến?', undefined, {
    buttons: [
      { text: 'Có', onPress: () => alerts.showAlert('Đã hủy') },
      { text: 'Không', onPress: () => answers.push('Không') },
    ],
  });
  alerts.showAlert('Mất kết nối', undefined, { onDismiss: () => answers.push('dismissed') });
  expect(titles()).toEqual(['Hủy chuyến?']);

  // `shown` is cleared before the action runs. So "Đã hủy" joins the queue behind "Mất kết nối",
  // and that inner call already presents "Mất kết nối"; the `presentNext` after the action finds
  // an alert open and does nothing.
  press(onScreen[0], 'Có');
  expect(titles()).toEqual(['Hủy chuyến?', 'Mất kết nối']);
  press(onScreen[0], 'Không'); // A second press while the alert is closing.
  onScreen[1]?.answer();
  // Ignored, because "Đã hủy" is the open alert by now. Otherwise "dismissed" would be noted
  // twice.
  onScreen[1]?.answer();
  expect(answers).toEqual(['dismissed']);
  expect(titles()).toEqual(['Hủy chuyến?', 'Mất kết nối', 'Đã hủy']);
  expect(onScreen[2]?.buttons).toEqual([{ text: 'OK' }]);
});

test('an alert that is raised behind the camera is shown on the return to the app, once', () => {
  testDevice.set('appState', 'background');
  alerts.showAlert('Ảnh bị mờ');
  alerts.showAlert('Thử lại');
  // A change of state alone is not enough: `presentNext` runs again, but goes on only when the app
  // is active.
  testDevice.set('appState', 'inactive');
  expect(titles()).toEqual([]);
  testDevice.set('appState', 'active');
  expect(titles()).toEqual(['Ảnh bị mờ']);

  testDevice.set('appState', 'background');
  // The answer counts in the background too, but the next alert has to wait for the return, for
  // which the queue subscribes anew.
  onScreen[0]?.answer();
  expect(titles()).toEqual(['Ảnh bị mờ']);
  testDevice.set('appState', 'active');
  testDevice.set('appState', 'active');
  expect(titles()).toEqual(['Ảnh bị mờ', 'Thử lại']);
});

test('if the action of a button fails, the next alert is shown all the same', () => {
  const fail = () => {
    throw new Error('bug of a screen');
  };
  alerts.showAlert('first', undefined, { buttons: [{ text: 'OK', onPress: fail }] });
  alerts.showAlert('second');
  // The error still reaches the caller; `finally` presents the second alert before that.
  expect(() => press(onScreen[0], 'OK')).toThrow('bug of a screen');
  expect(titles()).toEqual(['first', 'second']);
});

test('the newest layer gets an alert first, and layers can be removed in any order', () => {
  const withoutTitle = alerts.interceptAlerts(
    (next) =>
      (_title, ...rest) =>
        next('', ...rest),
  );
  const notices: string[] = [];
  const asNotice = alerts.interceptAlerts((next) => (title, message, ...rest) => {
    if (message === 'Mất kết nối') notices.push(message);
    else next(title, message, ...rest);
  });

  const show = (title: string, message?: string) => {
    alerts.showAlert(title, message);
    // Closes what was just shown, so that the next alert need not wait. If a layer has swallowed
    // the alert, the one answered here is an old one, or there is none, and nothing happens.
    onScreen[onScreen.length - 1]?.answer();
  };
  show('Lỗi', 'Mất kết nối');
  // Passes `asNotice`, the newer layer, and then loses its title in the older one.
  show('Lỗi', 'Sai mã');
  withoutTitle();
  // A second removal finds the layer at place -1. Without the check of the place, `splice(-1, 1)`
  // would take away the last layer, which is `asNotice`.
  withoutTitle();
  show('Lỗi', 'Sai mã');
  asNotice();
  show('Lỗi', 'Mất kết nối');
  expect(notices).toEqual(['Mất kết nối']);
  expect(onScreen.map(({ title, message }) => [title, message])).toEqual([
    ['', 'Sai mã'],
    ['Lỗi', 'Sai mã'],
    ['Lỗi', 'Mất kết nối'],
  ]);
});
