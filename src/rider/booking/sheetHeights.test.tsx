import { expect, test } from '@jest/globals';
import { mapSheetFrame } from '@/maps/map/mapSheetFrame';
import { responsiveLayout } from '@/ui/theme/responsiveLayout';
import { bookingSheetHeights, searchingSheetHeight } from './sheetHeights';

const insets = { top: 24, right: 0, bottom: 16, left: 0 };
const TOP_BAR_END = 24 + 8 + 42;

function room(width: number, height: number, fontScale = 1) {
  const screen = { ...responsiveLayout(width, height, insets), fontScale };
  const frame = mapSheetFrame(screen, insets, { top: 24 + 42 + 12, heightRatio: screen.compactHeight ? 0.76 : 0.58 });
  return { screen, frame, insets };
}

test.each([
  ['a small phone', room(360, 640)],
  ['a usual phone', room(412, 892)],
  ['a phone on its side', room(780, 360)],
  ['a tablet', room(820, 1180)],
])('on %s the sheet never covers the back button', (_name, on) => {
  const { maxHeight } = bookingSheetHeights(on, { vehicleCount: 8, isCar: true, expanded: true });
  expect(on.screen.height - on.frame.bottom - maxHeight).toBeGreaterThanOrEqual(TOP_BAR_END);
});

test('three vehicles fit, five if the sheet is pulled up; with large text, everything scrolls together', () => {
  const listOn = (on: ReturnType<typeof room>, expanded: boolean) =>
    bookingSheetHeights(on, { vehicleCount: 8, isCar: false, expanded }).listMaxHeight;
  const phone = room(412, 892);
  expect([listOn(phone, false), listOn(phone, true), listOn(room(412, 892, 2), false)]).toEqual([270, 450, null]);
});

test('the sheet of a search has a fixed height on a low phone, and a greater one on a high phone', () => {
  expect([searchingSheetHeight(room(360, 700)), searchingSheetHeight(room(560, 1300))]).toEqual([300, 338]);
});
