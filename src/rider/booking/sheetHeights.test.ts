import { expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ Platform: { OS: 'android' } }));
jest.mock('react-native-safe-area-context', () => ({}));

import { mapSheetFrame } from '@/maps/map/mapSheetFrame';
import type { Ride } from '@/rides/record/ride';
import { responsiveLayout } from '@/ui/theme/responsiveLayout';
import { tripSheetHeights } from './sheetHeights';

const insets = { top: 24, right: 0, bottom: 0, left: 0 };

function heightsOn(height: number, ride: Partial<Ride>, { fontScale = 1, expanded = false } = {}) {
  const screen = { ...responsiveLayout(360, height, insets), fontScale };
  const frame = mapSheetFrame(screen, insets, { top: 128, heightRatio: 0.58 });
  return tripSheetHeights({ screen, frame, expanded }, { status: 'ACCEPTED', ...ride });
}

const transfer: Partial<Ride> = {
  status: 'ARRIVED_DROPOFF',
  paymentSummaryReadyAt: '2026-01-31T08:00:00.000Z',
  paymentMethod: 'BANK_TRANSFER',
};

test.each([
  ['a search on a usual phone', heightsOn(700, { status: 'SEARCHING' }), { height: 300, maxHeight: 300 }],
  ['a search on a long screen', heightsOn(1300, { status: 'SEARCHING' }), { height: 338, maxHeight: 338 }],
  [
    'a search in large text',
    heightsOn(700, { status: 'SEARCHING' }, { fontScale: 2 }),
    { height: 406, maxHeight: 406 },
  ],
  ['a driver on the way', heightsOn(700, {}), { maxHeight: 364 }],
  ['a transfer with its QR code', heightsOn(700, transfer), { maxHeight: 406 }],
  ['the same in cash', heightsOn(700, { ...transfer, paymentMethod: 'CASH' }), { maxHeight: 364 }],
  ['a reservation', heightsOn(700, { status: 'RESERVED' }), { maxHeight: 406 }],
  ['a sheet that is pulled up', heightsOn(700, {}, { expanded: true }), { maxHeight: 560 }],
])('the sheet of %s', (_name, heights, expected) => {
  expect(heights).toEqual(expected);
});
