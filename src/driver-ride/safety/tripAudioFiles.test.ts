/*
 * Runs the real saving, protecting and cleaning up against the test device, all at once, and then
 * reads the stored list back. It holds only while every change of the list waits its turn in the
 * serial queue.
 */
import { beforeEach, expect, test } from '@jest/globals';
import { writeText } from '@/platform/files';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { cleanupTripAudio, protectLatestTripAudio, saveTripAudio } from './tripAudioFiles';
import type { TripAudioRecord } from './tripAudioRules';

beforeEach(testDevice.reset);

async function save(rideId: string) {
  const now = Date.now();
  const file = `memory:/cache/${rideId}.m4a`;
  await writeText(file, 'sound');
  const times = { startedAt: now - 5_000, endedAt: now, durationMs: 5_000 };
  // The id has the form ride, hyphen, start time, which a clean-up can also read from the file
  // name.
  return saveTripAudio(file, { id: `${rideId}-${now - 5_000}`, rideId, role: 'driver', sosProtected: false, ...times });
}

test('recordings that are saved, protected and cleaned up at the same moment do not lose each other', async () => {
  // Must be listed before the rest starts, since protecting a ride without a recording changes
  // nothing.
  await save('first');
  await Promise.all([
    cleanupTripAudio(),
    save('second'),
    protectLatestTripAudio('first'),
    save('third'),
    cleanupTripAudio(),
  ]);
  const index: TripAudioRecord[] = JSON.parse((await storage.get('trip_audio_records_v1')) ?? '');
  const kept = Object.fromEntries(index.map(({ rideId, sosProtected }) => [rideId, sosProtected]));
  expect(kept).toEqual({ first: true, second: false, third: false });
});
