/*
 * Checks with fixed screen sizes where a map's sheet goes, how high the buttons above it stand and
 * whether both fit. The layouts come from the real `responsiveLayout`, so a change to its rules
 * can also break the numbers here.
 */
import { expect, jest, test } from '@jest/globals';

// Jest moves these calls above the imports, so the modules under test load with the stubs in
// place.
jest.mock('react-native', () => ({ Platform: { OS: 'android' } }));
jest.mock('react-native-safe-area-context', () => ({}));

import { responsiveLayout } from '@/ui/theme/responsiveLayout';
import { hasRoomAboveSheet, mapSheetFrame, mapSheetOverlayBottom } from './mapSheetFrame';

const insets = (top: number, bottom: number) => ({ top, bottom, left: 0, right: 0 });
const phone = responsiveLayout(390, 844, insets(24, 16));
const tablet = responsiveLayout(768, 1024);
const turned = responsiveLayout(1280, 800);
const BAR_AT_RIGHT = { top: 24, bottom: 0, left: 0, right: 48 };

// On the phone, `top` is max(24, 80) + 12 = 92, `capacity` is 844 − 92 = 752 and `maxHeight` is 52
// % of 844, rounded to 439. A panel at the side may use its whole capacity: 800 − 92 − 72 = 636.
test.each([
  [
    'a phone',
    mapSheetFrame(phone, insets(24, 16), { top: 80 }),
    { floating: false, top: 92, bottom: 0, capacity: 752, width: 390, left: 0, maxHeight: 439 },
  ],
  [
    'a small turned phone, clear of the bar at its side',
    mapSheetFrame(responsiveLayout(640, 360, BAR_AT_RIGHT), BAR_AT_RIGHT, { top: 80 }),
    { floating: false, top: 92, bottom: 0, capacity: 268, width: 592, left: 0, maxHeight: 187 },
  ],
  [
    'an upright tablet',
    mapSheetFrame(tablet, insets(0, 0), { top: 80 }),
    { floating: true, top: 92, bottom: 12, capacity: 920, width: 640, left: 64, maxHeight: 532 },
  ],
  [
    'a turned tablet',
    mapSheetFrame(turned, insets(0, 0), { top: 80, bottom: 60 }),
    { floating: true, top: 92, bottom: 72, capacity: 636, width: 420, left: 24, maxHeight: 636 },
  ],
  [
    'a tablet without width limits',
    mapSheetFrame(responsiveLayout(768, 1024, insets(0, 0), true), insets(0, 0), { top: 80 }),
    { floating: false, top: 92, bottom: 0, capacity: 932, width: 768, left: 0, maxHeight: 532 },
  ],
])('the sheet on %s', (_, frame, expected) => expect(frame).toEqual(expected));

// On the phone, buttons 48 high may stand at 844 − 24 − 48 − 64 = 708 at most. For 1,000 this
// limit is negative, and the lowest place wins: 16 + 12 = 28.
test.each([
  ['above the sheet', phone, 300, 48, 312],
  ['above a sheet of no height', phone, 0, 48, 92],
  ['below the top bar, however tall the sheet', phone, 800, 160, 596],
  ['above the edge, however tall they are', phone, 800, 1_000, 28],
  ['beside a panel', turned, 700, 48, 28],
])('buttons stand %s', (_, layout, sheetHeight, controlHeight, bottom) => {
  expect(mapSheetOverlayBottom(layout, insets(24, 16), sheetHeight, controlHeight)).toBe(bottom);
});

// At 692 the buttons stand at 704 and need 700. At 701 the limit of 708 holds them, but they would
// need 709.
test.each([
  ['a sheet that leaves room', phone, 692, true],
  ['a taller sheet', phone, 701, false],
  ['a panel at the side', turned, 700, true],
])('buttons and %s', (_, layout, sheetHeight, hasRoom) => {
  expect(hasRoomAboveSheet(layout, insets(24, 16), sheetHeight, 48)).toBe(hasRoom);
});
