import { isRecord } from '@/core/api/readFields';
import { createSerialQueue } from '@/core/clock/serialQueue';
import { storage } from '@/platform/storage';
import type { TripAudioRecord } from './tripAudioRules';

const INDEX_KEY = 'trip_audio_records_v1';

type Change = (records: TripAudioRecord[]) => TripAudioRecord[] | Promise<TripAudioRecord[]>;

const inTurn = createSerialQueue();

/** Changes the list of saved recordings. One change runs after the other, so that none loses the entries of another. */
export const changeTripAudioIndex = (change: Change): Promise<void> =>
  inTurn(async () => {
    const before = readIndex(await storage.get(INDEX_KEY));
    const list = JSON.stringify(await change(before));
    if (list !== JSON.stringify(before)) await storage.set(INDEX_KEY, list);
  });

/** A list that cannot be read counts as empty. The clean-up finds the files again. */
function readIndex(stored: string | null): TripAudioRecord[] {
  try {
    const entries: unknown = JSON.parse(stored ?? '[]');
    return Array.isArray(entries) ? entries.filter(isTripAudioRecord) : [];
  } catch {
    return [];
  }
}

const isTripAudioRecord = (entry: unknown): entry is TripAudioRecord =>
  isRecord(entry) &&
  [entry.id, entry.rideId, entry.uri].every((text) => typeof text === 'string') &&
  [entry.endedAt, entry.sizeBytes].every(Number.isFinite);
