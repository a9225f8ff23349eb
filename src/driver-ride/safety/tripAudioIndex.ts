import { isRecord } from '@/core/api/readFields';
import { createSerialQueue } from '@/core/clock/serialQueue';
import { failAfter, STORAGE_LIMIT_MS } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';
import type { TripAudioRecord } from './tripAudioRules';

const INDEX_KEY = 'trip_audio_records_v1';

type Change = (records: TripAudioRecord[]) => TripAudioRecord[] | Promise<TripAudioRecord[]>;

const inTurn = createSerialQueue();

/**
 * Reads the list of saved recordings, changes it and writes it, after all earlier changes: none loses the entries of
 * another. A change that takes too long fails, and those behind it go on.
 */
export const changeTripAudioIndex = (change: Change): Promise<void> => inTurn(() => applyInTime(change));

async function applyInTime(change: Change): Promise<void> {
  let isOver = false;
  const run = async () => {
    const before = readIndex(await storage.get(INDEX_KEY));
    const list = JSON.stringify(await change(before));
    if (isOver) return; // it would undo later changes
    if (list !== JSON.stringify(before)) await storage.set(INDEX_KEY, list);
  };
  try {
    await failAfter(STORAGE_LIMIT_MS, run());
  } finally {
    isOver = true;
  }
}

/** What cannot be read counts as lost; the clean-up finds the files again. */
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
