/*
 * Pins how a cancelled ride is explained and classified, and how ride codes survive typing. One
 * table feeds raw reasons to the label lookup. The other builds a ride from a few fields and runs
 * three predicates on it, so each row shows where their answers part.
 */
import { expect, test } from '@jest/globals';
import type { Ride } from './ride';
import {
  cancelReasonLabel,
  isRiderCancelledUnmatchedSearch,
  isRiderRequestedCancellation,
  isRideSearchFailure,
} from './rideCancellation';
import { formatRideCode, normalizeRideCodeInput } from './rideCode';
import { aRide } from './testRides';

// Reasons are trimmed before the lookup. An unknown one gets the general label only if it has the
// shape of a code, capitals and digits joined by underscores; other text is shown as typed.
test.each([
  [' NO_SHOW ', 'Khách không xuất hiện tại điểm đón'],
  ['NO_DRIVER_FOUND', 'Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút'],
  ['SOME_NEW_CODE', 'Lý do khác'],
  ['CODE_7', 'Lý do khác'],
  ['NOSHOW', 'NOSHOW'], // a single word may be a reason that somebody typed
  [' Xe hỏng giữa đường ', 'Xe hỏng giữa đường'],
  ['   ', null],
  [null, null],
])('the cancel reason %j reads %j', (reason, label) => {
  expect(cancelReasonLabel(reason)).toBe(label);
});

const accepted = { acceptedAt: '2026-01-31T01:32:00.000Z' };

// `acceptedAt` alone makes a ride matched, which rules out the last two answers. Without
// `cancelledBy` the reason decides, and an empty reason counts as the rider's wish but not as a
// stopped search. The operator's row carries a rider's reason to show that `cancelledByAdmin`
// outranks it.
test.each<[string, Partial<Ride>, Record<string, boolean>]>([
  // who ended it                             at the rider's wish, search failed, search stopped by the rider
  ['the rider, while searching', { cancelledBy: 'RIDER' }, { wish: true, failed: false, stopped: true }],
  [
    'the rider, after a driver took it',
    { cancelledBy: 'RIDER', ...accepted },
    { wish: true, failed: false, stopped: false },
  ],
  ['the rider, long ago', { cancelReason: 'Khách huỷ' }, { wish: true, failed: false, stopped: true }],
  ['nobody said who or why', {}, { wish: true, failed: false, stopped: false }],
  ['the system, without a driver', { cancelReason: 'NO_DRIVER_FOUND' }, { wish: false, failed: true, stopped: false }],
  [
    'the system, at the pickup time',
    { cancelReason: 'Đã qua giờ đón, chưa ghép được tài xế' },
    { wish: false, failed: true, stopped: false },
  ],
  [
    'the system, after a driver took it',
    { cancelReason: 'NO_DRIVER_FOUND', ...accepted },
    { wish: false, failed: false, stopped: false },
  ],
  ['the driver', { cancelledBy: 'DRIVER', driverId: 'd1' }, { wish: false, failed: false, stopped: false }],
  [
    'the operator',
    { cancelledByAdmin: true, cancelReason: 'RIDER_CANCELLED' },
    { wish: false, failed: false, stopped: false },
  ],
])('a ride cancelled by %s', (_who, fields, expected) => {
  const ride = aRide({ status: 'CANCELLED', ...fields });
  const judge = (judged: Ride) => ({
    wish: isRiderRequestedCancellation(judged),
    failed: isRideSearchFailure(judged),
    stopped: isRiderCancelledUnmatchedSearch(judged),
  });
  expect(judge(ride)).toEqual(expected);
  // Each predicate requires CANCELLED, so leftover cancel fields on a searching ride must change
  // nothing.
  expect(judge({ ...ride, status: 'SEARCHING' })).toEqual({ wish: false, failed: false, stopped: false });
});

test('a ride code can be typed in any form', () => {
  const code = formatRideCode('1a2b3c4d-0000-4000-8000-000000000000');
  expect(code).toBe('#1A2B3C4D');
  // Separators are dropped before the cut to eight digits, so `1a 2b 3c 4d 00` loses only its last
  // two zeros.
  const typed = [code, ' #1a2b-3c4d', '1a 2b 3c 4d 00', '1A2B3C4DFF', '##12', '#'];
  expect(typed.map(normalizeRideCodeInput)).toEqual(['1A2B3C4D', '1A2B3C4D', '1A2B3C4D', '1A2B3C4D', '12', '']);
});
