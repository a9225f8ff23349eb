/*
 * Checks when `AnnouncedText` speaks, by reading the texts that the test device has recorded. The
 * tests redraw the same element with new text, move the app or screen out of sight and back, or
 * give a toast a new ticket, and compare the record after each step.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { render } from '@testing-library/react-native';
import { Text } from 'react-native';
import { appIs, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import { AnnouncedText } from './AnnouncedText';
import { HeaderToast } from './HeaderToast';

// The tests compare the whole record, so texts left by an earlier test would break them.
beforeEach(() => testDevice.reset());

const announced = () => testDevice.records('announcedTexts');

test('a text is announced when it is shown and when it changes, not when it is drawn again', async () => {
  const text = (where: string, isShown = true) => (
    <AnnouncedText>
      {isShown && 'Khách đã đổi '}
      {isShown && <Text>điểm đến: {where}</Text>}
    </AnnouncedText>
  );
  const { rerender } = await render(text('Chợ Bến Thành'));
  await rerender(text('Chợ Bến Thành'));
  await rerender(text('Chợ Lớn'));
  // With nothing shown, the last text is forgotten. That is why the same place is announced again
  // in the next step, as the third entry.
  await rerender(text('', false));
  await rerender(text('Chợ Lớn'));
  expect(announced()).toEqual([
    'Khách đã đổi điểm đến: Chợ Bến Thành',
    'Khách đã đổi điểm đến: Chợ Lớn',
    'Khách đã đổi điểm đến: Chợ Lớn',
  ]);
});

test('a text that changes while the user is elsewhere is announced when they return', async () => {
  const screenWith = (text: string) => (
    <OnScreen>
      <AnnouncedText>{text}</AnnouncedText>
    </OnScreen>
  );
  const { rerender } = await render(screenWith('Đang tìm'));
  await appIs('background');
  await rerender(screenWith('Không tìm thấy'));
  // The new text is already drawn but must not be spoken yet.
  expect(announced()).toEqual(['Đang tìm']);
  await appIs('active');
  expect(announced()).toEqual(['Đang tìm', 'Không tìm thấy']);

  // The same rule for a screen that loses focus while the app stays active.
  await leaveScreen();
  await rerender(screenWith('Thử lại'));
  expect(announced()).toHaveLength(2);
  await returnToScreen();
  expect(announced().slice(2)).toEqual(['Thử lại']);
});

test('a notice that repeats the last one is announced again', async () => {
  // Only the ticket differs between the two toasts; the text alone would give no reason to speak
  // again.
  const toast = (ticket: number) => (
    <HeaderToast visible ticket={ticket} onHide={jest.fn()}>
      <AnnouncedText>Chưa đặt được xe.</AnnouncedText>
    </HeaderToast>
  );
  const { rerender } = await render(toast(1));
  await rerender(toast(2));
  expect(announced()).toHaveLength(2);
});
