import { getLockedAppRole } from '@/core/config/appVariant';
import { deleteUnfinishedRecordings } from '@/platform/audioRecorder';
import { deleteFile, documentsFolder, fileInfo, listFolder, makeFolder, moveFile } from '@/platform/files';
import { resolveWithin } from '@/platform/resolveWithin';
import { canShareFiles, shareFile } from '@/platform/share';
import { storage } from '@/platform/storage';
import { changeTripAudioIndex } from './tripAudioIndex';
import { TRIP_AUDIO_BIT_RATE, type TripAudioRecord, TripAudioRefusal, tripAudioToKeep } from './tripAudioRules';
import { useTripAudioStore } from './tripAudioStore';

const FOLDER = `${documentsFolder}trip-audio/`;
const CONSENT_KEY = 'trip_audio_consent_v1';
const CONSENT_LIMIT_MS = 1_000;

/** Moves a finished recording out of the recorder's own folder, and adds it to the list. */
export async function saveTripAudio(
  file: string,
  recording: Omit<TripAudioRecord, 'uri' | 'sizeBytes'>,
): Promise<TripAudioRecord> {
  const uri = `${FOLDER}${recording.id}.m4a`;
  await makeFolder(FOLDER);
  await moveFile(file, uri);
  const { size = 0 } = await fileInfo(uri);
  const record = { ...recording, uri, sizeBytes: size };
  await changeTripAudioIndex((records) => [record, ...records.filter(({ id }) => id !== record.id)]);
  return record;
}

/** Deletes expired recordings, and the oldest ones if all together take too much room. */
export async function cleanupTripAudio(now = Date.now()): Promise<void> {
  let dropped: TripAudioRecord[] = [];
  await changeTripAudioIndex(async (listed) => {
    const records = await recordsOfFiles(listed);
    const kept = tripAudioToKeep(records, now);
    dropped = records.filter((record) => !kept.includes(record));
    return kept;
  });
  await Promise.all(dropped.map(({ uri }) => deleteFile(uri))); // the next clean-up finds a file that stays
}

/** Deletes recordings that were never finished, because the app was closed in between. */
export async function cleanupUnfinishedTripAudio(): Promise<void> {
  if (useTripAudioStore.getState().phase === 'idle') await deleteUnfinishedRecordings();
}

/** Compares the list with the folder: entries without a file are dropped, files without an entry get one. */
async function recordsOfFiles(listed: readonly TripAudioRecord[]): Promise<TripAudioRecord[]> {
  const { exists } = await fileInfo(FOLDER);
  const names = exists ? await listFolder(FOLDER) : [];
  const records = names.map(async (name) => {
    const { size } = await fileInfo(FOLDER + name);
    const entry = listed.find(({ id }) => name === `${id}.m4a`) ?? lostRecord(name, size);
    return entry && { ...entry, uri: FOLDER + name, sizeBytes: size ?? entry.sizeBytes };
  });
  return (await Promise.all(records)).filter((record) => record !== null);
}

/** The entry of a file that is not listed: the app was closed too early, or the list could not be read. */
function lostRecord(name: string, sizeBytes = 0): TripAudioRecord | null {
  const [, id, rideId, start] = /^((.+)-(\d+))\.m4a$/.exec(name) ?? [];
  if (!id || !rideId) return null;
  const startedAt = Number(start);
  const durationMs = Math.floor((sizeBytes * 8_000) / TRIP_AUDIO_BIT_RATE);
  const endedAt = startedAt + durationMs;
  const role = getLockedAppRole();
  return { id, rideId, role, startedAt, uri: '', durationMs, endedAt, sizeBytes, sosProtected: false };
}

/** Keeps the ride's latest recording as evidence. */
export async function protectLatestTripAudio(rideId: string): Promise<TripAudioRecord | null> {
  let latest: TripAudioRecord | null = null;
  await changeTripAudioIndex(async (listed) => {
    const records = await recordsOfFiles(listed);
    const [last] = records.filter((record) => record.rideId === rideId).sort((a, b) => b.endedAt - a.endedAt);
    if (!last) return listed;
    const evidence = { ...last, sosProtected: true };
    latest = evidence;
    return records.map((record) => (record === last ? evidence : record));
  });
  return latest;
}

export async function shareTripAudio({ uri, rideId }: TripAudioRecord): Promise<void> {
  if (!(await canShareFiles())) throw new TripAudioRefusal('Thiết bị không hỗ trợ chia sẻ file.');
  const dialogTitle = `Bản ghi an toàn chuyến ${rideId.slice(0, 8)}`;
  await shareFile(uri, { mimeType: 'audio/mp4', UTI: 'public.mpeg-4-audio', dialogTitle });
}

/** Given once on this phone, whoever is signed in. If the phone cannot read it in time, the user is asked again. */
export const hasTripAudioConsent = async (): Promise<boolean> =>
  (await resolveWithin(storage.get(CONSENT_KEY), CONSENT_LIMIT_MS, null)) === 'accepted';

export const acceptTripAudioConsent = (): Promise<void> => storage.set(CONSENT_KEY, 'accepted');
