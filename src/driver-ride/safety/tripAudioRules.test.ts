/*
 * Checks the pure rules for recordings: which ones stay by age and total size, and how a length
 * turns into a clock text and a size in bytes.
 */
import { expect, test } from '@jest/globals';
import {
  estimatedTripAudioBytes,
  formatRecordingDuration,
  TRIP_AUDIO_CACHE_LIMIT_BYTES,
  type TripAudioRecord,
  tripAudioToKeep,
} from './tripAudioRules';

const DAY = 86_400_000;
/**
 * A fixed time passed in as `now`, so the limits can be tested to the millisecond.
 */
const NOW = Date.UTC(2027, 0, 31);
const LIMIT = TRIP_AUDIO_CACHE_LIMIT_BYTES;

/**
 * By default one day old, one byte and unprotected, so a case names only what matters to it.
 */
function aRecording(id: string, change: Partial<TripAudioRecord> = {}): TripAudioRecord {
  const times = { startedAt: NOW - DAY, endedAt: NOW - DAY, durationMs: 60_000 };
  return { id, rideId: 'ride', role: 'rider', uri: id, sizeBytes: 1, sosProtected: false, ...times, ...change };
}

// Expected ids are in the order of the result, oldest first. In the third case the sizes add up to
// LIMIT + 1; dropping the one byte of 'oldest' brings them to LIMIT, which still fits.
test.each<[string, TripAudioRecord[], string[]]>([
  [
    'a recording is kept for seven days, evidence for thirty, to the millisecond',
    [
      aRecording('week', { endedAt: NOW - 7 * DAY }),
      aRecording('nearly a week', { endedAt: NOW - 7 * DAY + 1 }),
      aRecording('month', { endedAt: NOW - 30 * DAY, sosProtected: true }),
      aRecording('nearly a month', { endedAt: NOW - 30 * DAY + 1, sosProtected: true }),
    ],
    ['nearly a month', 'nearly a week'],
  ],
  [
    'recordings that just fit stay',
    [aRecording('new', { sizeBytes: LIMIT - 1 }), aRecording('old', { endedAt: NOW - 2 * DAY })],
    ['old', 'new'],
  ],
  [
    'if they do not fit, the oldest go, but only as many as needed',
    [
      aRecording('new', { sizeBytes: LIMIT - 1 }),
      aRecording('older', { endedAt: NOW - 2 * DAY }),
      aRecording('oldest', { endedAt: NOW - 3 * DAY }),
    ],
    ['older', 'new'],
  ],
  [
    'evidence stays, however much room it takes',
    [aRecording('new'), aRecording('evidence', { endedAt: NOW - 3 * DAY, sosProtected: true, sizeBytes: 2 * LIMIT })],
    ['evidence'],
  ],
])('%s', (_name, records, kept) => {
  expect(tripAudioToKeep(records, NOW).map(({ id }) => id)).toEqual(kept);
});

// The text drops part seconds but the size counts them: 1,500 ms shows as 00:01, yet takes 1.5 ×
// 4,000 = 6,000 bytes.
test.each([
  [-5, '00:00', 0],
  [1_500, '00:01', 6_000],
  [123_000, '02:03', 492_000],
  [3_723_999, '1:02:03', 14_895_996],
])('%s ms of sound', (ms, time, bytes) => {
  expect([formatRecordingDuration(ms), estimatedTripAudioBytes(ms)]).toEqual([time, bytes]);
});
