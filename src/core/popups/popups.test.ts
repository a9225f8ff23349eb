/*
 * Checks the order and timing of queued popups on a fake clock, from the call that queues them to
 * the title on screen. Alerts, own cards and flows go through one queue, which leaves 350 ms after
 * each popup, and the tests step to either side of that limit. The queue is module state that
 * outlives a test, so each test must answer its alerts and let the last pause run out.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { showSessionReplacedNotice } from '../session/forcedSignOut';
import { queuePopup, waitForPopupDismissal } from './popupQueue';
import { acquirePopupSequence, isPopupSequenceActive, subscribePopupSequences } from './popupSequence';
import { deferAppAlertsDuringStartup, showQueuedAlert } from './queuedAlert';

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const onScreen = () => shownAlert()?.title ?? null;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

afterEach(async () => {
  // The next test's popups wait on the same queue promise, so this pause has to end while the
  // clock that holds its timer is still in use.
  await later(1_000); // the last popup's pause
  expect(onScreen()).toBeNull();
});

test('an alert, the popups of a flow and a forced sign-out notice arrive together: one after the other, none lost', async () => {
  const seen: (string | null)[] = [];
  const sequence = await acquirePopupSequence();
  void showQueuedAlert('Chuyến đã huỷ');
  void showSessionReplacedNotice();
  // Queued after the alert but shown before it, because the sequence lets the flow's own popups
  // past the wait that holds the others back.
  void queuePopup(() => showOwnCard('Vị trí'), sequence);
  void queuePopup(() => showOwnCard('Thông báo'), sequence).then(async () => {
    await waitForPopupDismissal();
    sequence.release();
  });

  function showOwnCard(name: string) {
    seen.push(name);
    return new Promise<void>((close) => setTimeout(close, 2_000));
  }

  // The first card is open from 0 to 2,000 ms and the pause lasts until 2,350, so at 2,100 the
  // second card has not begun. At 2,400 it has.
  await later(2_100);
  expect(seen).toEqual(['Vị trí']); // the pause between two popups
  await later(300);
  expect(seen).toEqual(['Vị trí', 'Thông báo']);
  // Now at 4,400 ms: the second card closed at 4,350, but the flow keeps the queue until its own
  // pause ends at 4,700. Only then can the alert come.
  await later(2_000);
  expect([onScreen(), isPopupSequenceActive()]).toEqual([null, true]);

  await later(700);
  expect(onScreen()).toBe('Chuyến đã huỷ');
  await later(60_000); // nobody answers for a while
  expect(onScreen()).toBe('Chuyến đã huỷ');
  pressAlert('Đóng');
  await later(349);
  expect(onScreen()).toBeNull();
  await later(1);
  expect(onScreen()).toBe('Phiên đăng nhập đã kết thúc');
  pressAlert('Đóng');
});

test('an alert from the background appears when the user returns, unless it is no longer current', async () => {
  testDevice.set('appState', 'background');
  let rideIsOpen = true;
  const first = showQueuedAlert('Tài xế đã đến', undefined, { isCurrent: () => rideIsOpen });
  void showQueuedAlert('Ưu đãi mới');
  await later(600_000);
  expect(onScreen()).toBeNull();

  rideIsOpen = false;
  testDevice.set('appState', 'active');
  // Resolves without an alert, since `isCurrent` is read when the turn comes and not when the
  // alert is queued. The skipped turn is still followed by the 350 ms pause.
  await first;
  expect(onScreen()).toBeNull();
  await later(350);
  expect(onScreen()).toBe('Ưu đãi mới');
  pressAlert('Đóng');
});

test('a popup that fails, a failing button and a dismissal all let the next one come', async () => {
  const failed = queuePopup(() => Promise.reject(new Error('no camera')));
  void showQueuedAlert('Xoá ảnh?', undefined, {
    buttons: [
      { text: 'Xoá', onPress: fail },
      { text: 'Huỷ', style: 'cancel' },
    ],
  });
  const onDismiss = jest.fn();
  void showQueuedAlert('Gợi ý', undefined, { cancelable: true, onDismiss });
  void showQueuedAlert('Cuối cùng');

  function fail(): never {
    throw new Error('broken handler');
  }

  await expect(failed).rejects.toThrow('no camera');
  await later(350);
  // The error reaches whoever pressed, yet the alert still counts as closed, because the button
  // wrapper closes it in a `finally`.
  expect(() => pressAlert('Xoá')).toThrow('broken handler');
  await later(350);
  expect(onScreen()).toBe('Gợi ý');
  pressAlert();
  expect(onDismiss).toHaveBeenCalledTimes(1);
  // A dismissal calls `onDismiss` at once but closes the turn 50 ms later. With the pause of 350
  // ms, the next alert comes at exactly 400.
  await later(399);
  expect(onScreen()).toBeNull();
  await later(1);
  expect(onScreen()).toBe('Cuối cùng');
  pressAlert('Đóng');
});

test('alerts wait for the end of start-up, in their order; a system prompt does not', async () => {
  const endStartup = deferAppAlertsDuringStartup();
  void showQueuedAlert('Một');
  void showQueuedAlert('Hai');
  const prompt = jest.fn();
  // Goes straight to `queuePopup`, where the start-up deferral plays no part. The two alerts wait
  // for it before they enter the queue, so they do not block this prompt.
  void queuePopup(prompt);
  await later(5_000);
  expect(prompt).toHaveBeenCalledTimes(1);
  expect(onScreen()).toBeNull();

  endStartup();
  await later(0);
  expect(onScreen()).toBe('Một');
  pressAlert('Đóng');
  await later(350);
  expect(onScreen()).toBe('Hai');
  pressAlert('Đóng');
});

test('two flows hold the queue in turn, also when they ask in the same moment', async () => {
  const changes = jest.fn();
  const unsubscribe = subscribePopupSequences(changes);
  const order: string[] = [];
  // The first call takes the queue before it returns, so the second already finds it held and
  // waits for `finished`.
  const [first, second] = [acquirePopupSequence(), acquirePopupSequence()];
  void first.then(() => order.push('first'));
  void second.then(() => order.push('second'));

  const held = await first;
  await later(1_000);
  expect(order).toEqual(['first']);
  held.release();
  held.release();
  const next = await second;
  held.release(); // an old holder cannot end another flow
  expect(isPopupSequenceActive()).toBe(true);
  next.release();
  // Two flows, each with one start and one end. The repeated releases by the old holder change
  // nothing and so notify nobody.
  expect(changes).toHaveBeenCalledTimes(4);
  unsubscribe();
});
