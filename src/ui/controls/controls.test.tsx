/*
 * Checks the shared controls by what a user or a screen reader would find: roles, names, disabled
 * and busy states, and how often a callback runs. Each test has fake timers, so delays pass when
 * the test advances them. The swipe button gets two kinds of input: `swipe` renders it with a
 * measured track and returns a click without a tap count, while `touch` hands made-up finger
 * events to its responder handlers. A gesture test therefore calls `swipe` first.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, TextInput } from 'react-native';
import { isPermissionIntroductionBlocked } from '@/core/permissions/introductionBlockers';
import { acquirePopupSequence } from '@/core/popups/popupSequence';
import { later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { AppModal } from './AppModal';
import { Button } from './Button';
import { DimLayer } from './DimLayer';
import { HeaderToast } from './HeaderToast';
import { useModalEntry } from './modalEntries';
import { SwipeConfirmButton } from './SwipeConfirmButton';

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

test('a button with a fixed height still grows with large text', async () => {
  await render(<Button title="Đặt xe" style={{ height: 60, minHeight: 50, width: 100 }} />);
  const style = StyleSheet.flatten(screen.getByRole('button').props.style);
  // The fixed height of 60 becomes the minimum, replacing the smaller 50, and `height` itself is
  // gone, so the text can push the button taller.
  expect(style).toMatchObject({ minHeight: 60, width: 100 });
  expect(style.height).toBeUndefined();
});

function RepricedButton({ onPress }: { onPress: () => void }) {
  const [isLoading, setIsLoading] = useState(true);
  // `void` makes the effect return nothing; React would otherwise take the timer's id for a
  // cleanup function.
  useEffect(() => void setTimeout(() => setIsLoading(false), 300), []);
  return <Button title={isLoading ? '20.000 ₫' : '25.000 ₫'} loading={isLoading} onPress={onPress} />;
}

test('a touch that began while the button was loading does not press it after the loading has ended', async () => {
  const onPress = jest.fn();
  await render(<RepricedButton onPress={onPress} />);
  const finger = userEvent.setup({ advanceTimers: later });
  // The touch starts on the old price. If it counted after the loading, the user would agree to a
  // price they had not seen.
  await finger.longPress(screen.getByRole('button', { name: '20.000 ₫', disabled: true, busy: true }));
  await later(300); // `longPress` does not wait on a disabled button
  const button = screen.getByRole('button', { name: '25.000 ₫', disabled: false, busy: false });
  expect(onPress).not.toHaveBeenCalled();
  await finger.press(button);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('a waiting button cannot be pressed, and shows a spinner only if the wait is long', async () => {
  const onPress = jest.fn();
  await render(<Button title="Nộp lại" waiting onPress={onPress} />);
  // Disabled at once but not yet busy, so a short wait does not flash a spinner.
  await userEvent.setup({ advanceTimers: later }).press(screen.getByRole('button', { disabled: true, busy: false }));
  await later(1_000);
  expect(screen.getByRole('button', { disabled: true, busy: true })).toBeTruthy();
  await screen.rerender(<Button title="Nộp lại" onPress={onPress} />);
  expect(screen.getByRole('button', { disabled: false, busy: false })).toBeTruthy();
  expect(onPress).not.toHaveBeenCalled();
});

test('the layer behind a dialog can be tapped, but screen readers skip it', async () => {
  const onPress = jest.fn();
  await render(<DimLayer label="Đóng" onPress={onPress} />);
  // Queries leave out hidden elements by default, so finding nothing here shows that screen
  // readers skip the layer. The next query has to ask for hidden elements.
  expect(screen.queryByRole('button')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Đóng', includeHiddenElements: true }));
  expect(onPress).toHaveBeenCalledTimes(1);
});

// Two modals are open together: an ordinary one, which gives way to the queue's holder, and a
// permission introduction, which stays.
test('a modal is hidden while a flow holds the popup queue, and comes back by itself', async () => {
  await render(
    <>
      <AppModal>
        <Text>Chọn ngày</Text>
      </AppModal>
      <AppModal permissionIntroduction>
        <Text>Cho phép vị trí</Text>
      </AppModal>
    </>,
  );
  expect(screen.getByText('Chọn ngày')).toBeTruthy();
  expect(isPermissionIntroductionBlocked()).toBe(true);

  const sequence = await act(acquirePopupSequence);
  expect(screen.queryByText('Chọn ngày')).toBeNull();
  expect(screen.getByText('Cho phép vị trí')).toBeTruthy();
  // Hiding the ordinary modal must not lift the block on permission introductions while the flow
  // is still running.
  expect(isPermissionIntroductionBlocked()).toBe(true);

  await act(async () => sequence.release());
  expect(screen.getByText('Chọn ngày')).toBeTruthy();

  await screen.unmount();
  expect(isPermissionIntroductionBlocked()).toBe(true); // still blocked for a moment, because another modal may follow
  await later(350);
  expect(isPermissionIntroductionBlocked()).toBe(false);
});

/**
 * Keeps its text with `useModalEntry` instead of `useState`, since the field itself is gone while
 * the modal is hidden.
 */
function NoteField() {
  const [note, setNote] = useModalEntry('note', () => '');
  return <TextInput aria-label="Ghi chú" value={note} onChangeText={setNote} />;
}

test('a modal is hidden while another screen is in front, and keeps what was typed', async () => {
  const modal = (visible: boolean) => (
    <OnScreen>
      <AppModal visible={visible}>
        <NoteField />
      </AppModal>
    </OnScreen>
  );
  const { rerender } = await render(modal(true));
  await fireEvent.changeText(screen.getByLabelText('Ghi chú'), 'Cổng sau');
  await leaveScreen();
  expect(screen.queryByLabelText('Ghi chú')).toBeNull();
  await returnToScreen();
  expect(screen.getByLabelText('Ghi chú').props.value).toBe('Cổng sau');

  // Closing the modal through `visible` ends the entry, unlike leaving the screen, so it opens
  // empty the next time.
  await rerender(modal(false));
  await rerender(modal(true));
  expect(screen.getByLabelText('Ghi chú').props.value).toBe('');
});

test('a new notice gets its full time and hides once', async () => {
  const onHide = jest.fn();
  const toast = (ticket: number) => <HeaderToast visible ticket={ticket} variant="info" onHide={onHide} />;
  const { rerender } = await render(toast(1));
  await later(3_000);
  await rerender(toast(2));
  // 6.9 seconds after the first notice, but 3.9 after the second. A timer left from the first one
  // would have hidden the toast by now.
  await later(3_900);
  expect(onHide).not.toHaveBeenCalled();
  // Now 4.9 seconds after the second notice. Exactly one call also shows that the first timer did
  // not fire as well.
  await later(1_000);
  expect(onHide).toHaveBeenCalledTimes(1);
});

const swipe = async (onConfirm: () => unknown, trackWidth = 300) => {
  const { root } = await render(<SwipeConfirmButton title="Đã đến" onConfirm={onConfirm} />);
  // Nothing is measured in a test, and without a width the button has no travel and refuses each
  // confirmation. A width of 300 gives 300 / 2 - 2 * 4 = 142.
  await fireEvent(root as NonNullable<typeof root>, 'layout', { nativeEvent: { layout: { width: trackWidth } } });
  // The event has no `detail`, as with a press by a screen reader or keyboard, so it confirms
  // without a swipe.
  return { press: () => fireEvent(screen.getByRole('button'), 'click', { nativeEvent: {} }) };
};

test('a refused step can be confirmed again, an accepted one cannot', async () => {
  const answers = [() => false, () => Promise.reject(new Error('lost')), () => undefined];
  // The mock records a call before running this function, so the first call reads index 0. A
  // fourth call would find no answer and fail.
  const onConfirm = jest.fn(() => answers[onConfirm.mock.calls.length - 1]());
  const { press } = await swipe(onConfirm);
  // Presses one and two are refused by `false` and by a rejection, which both unlock the button.
  // The third returns undefined, which counts as accepted, so presses four and five do nothing.
  for (let attempt = 0; attempt < 5; attempt++) await press();
  expect(onConfirm).toHaveBeenCalledTimes(3);
  expect(screen.getByRole('button', { name: 'Đã đến', disabled: true, busy: false })).toBeTruthy();
});

test('a second press does nothing while the first is being answered', async () => {
  // This promise never settles, which keeps the button in its pending phase.
  const onConfirm = jest.fn(() => new Promise(() => {}));
  const { press } = await swipe(onConfirm);
  await press();
  await press();
  expect(onConfirm).toHaveBeenCalledTimes(1);
  expect(screen.getByRole('button', { busy: true })).toBeTruthy();
});

test('a track too short to swipe confirms nothing', async () => {
  const onConfirm = jest.fn();
  // A width of 100 leaves 100 / 2 - 8 = 42 to travel, just under the minimum of 44.
  const { press } = await swipe(onConfirm, 100);
  await press();
  expect(onConfirm).not.toHaveBeenCalled();
});

/**
 * PanResponder ignores a move whose time stamp it has already handled, so each event needs a later
 * one.
 */
let now = 0;

/** The previous and the present place of each finger. The last one touched the screen last. */
function touch(type: string, ...fingers: [before: number, x: number][]) {
  now += 1;
  // A finger's identifier is its position in the argument list, so a test must keep the same order
  // in all its calls.
  const touches = fingers.map(([, x], identifier) => ({ identifier, pageX: x, pageY: 0 }));
  const touchBank = fingers.map(([before, x]) => ({
    touchActive: true,
    currentTimeStamp: now,
    currentPageX: x,
    currentPageY: 0,
    previousPageX: before,
    previousPageY: 0,
  }));
  const touchHistory = {
    touchBank,
    numberActiveTouches: fingers.length,
    indexOfSingleActiveTouch: 0,
    mostRecentTimeStamp: now,
  };
  // The last finger alone counts as changed; on a grant, the button takes that one as the finger
  // on the thumb.
  const event = { nativeEvent: { touches, changedTouches: touches.slice(-1) }, touchHistory };
  // Passes on the handler's answer, so a test can see whether the button claims the touch.
  return act(() => screen.getByRole('button').props[type](event));
}

test('only the finger on the thumb swipes, not a second one that pans the map', async () => {
  const onConfirm = jest.fn();
  await swipe(onConfirm);
  await touch('onResponderGrant', [50, 50]);
  // The thumb's finger rests while the other moves 300. Their average moves 150, which would pass
  // the limit of 0.85 * 142 = 120.7 if both were counted.
  await touch('onResponderMove', [50, 50], [100, 400]);
  expect(onConfirm).not.toHaveBeenCalled();
  // Now the thumb's finger has moved from 50 to 180. That is 130, enough to confirm, although the
  // other finger goes back.
  await touch('onResponderMove', [50, 180], [400, 100]);
  expect(onConfirm).toHaveBeenCalledTimes(1);
});

test('the thumb can be swiped while the hand that holds the phone touches the screen', async () => {
  const onConfirm = jest.fn();
  await swipe(onConfirm);
  // The order React Native uses: the capture question comes first, and there PanResponder notes
  // the number of active touches.
  await touch('onStartShouldSetResponderCapture', [300, 300], [50, 50]);
  expect(await touch('onStartShouldSetResponder', [300, 300], [50, 50])).toBe(true);
  await touch('onResponderGrant', [300, 300], [50, 50]);
  // The holding hand, listed first, moves by 300 and the thumb's finger not at all, so nothing is
  // confirmed.
  await touch('onResponderMove', [300, 600], [50, 50]);
  expect(onConfirm).not.toHaveBeenCalled();
  await touch('onResponderMove', [600, 600], [50, 180]);
  expect(onConfirm).toHaveBeenCalledTimes(1);
});
