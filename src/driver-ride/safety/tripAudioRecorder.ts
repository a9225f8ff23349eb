import { currentCall } from '@/chat/calls/voiceCallStore';
import { type MicrophoneUser, registerMicrophoneUser } from '@/core/audio/microphoneUsers';
import type { UserRole } from '@/core/config/appVariant';
import { ensureMicrophonePermission } from '@/core/permissions/microphone';
import type { PermissionActionScope } from '@/core/permissions/permissionAction';
import type { Recorder } from '@/platform/audioRecorder';
import { deleteFile } from '@/platform/files';
import { logWarning } from '@/platform/log';
import { failAfter, resolveWithin } from '@/platform/resolveWithin';
import type { RideStatus } from '@/rides/record/ride';
import { closeRecorder, openRecorder } from './openRecorder';
import { cleanupTripAudio, protectLatestTripAudio, saveTripAudio } from './tripAudioFiles';
import { notifyTripAudioSaved } from './tripAudioNotice';
import {
  canRecordTripAudio,
  TRIP_AUDIO_MAX_DURATION_MS,
  type TripAudioRecord,
  TripAudioRefusal,
  tripAudioErrorText,
} from './tripAudioRules';
import { useTripAudioStore } from './tripAudioStore';

const START_LIMIT_MS = 10_000;
const STOP_LIMIT_MS = 15_000;
const CALL_LIMIT_MS = 3_500;
const SHORTEST_MS = 1_000;

interface TripAudioStart extends Partial<PermissionActionScope> {
  rideId: string;
  role: UserRole;
  status: RideStatus;
}

interface StopOptions {
  sosProtected: boolean;
  notifyWhenSaved?: boolean;
}

interface Recording extends Pick<TripAudioRecord, 'id' | 'rideId' | 'role' | 'startedAt'> {
  recorder: Recorder;
}

let running: Recording | null = null;
let starting: AbortController | null = null;
let step: Promise<unknown> | null = null; // the start or stop in progress; never fails

const apply = useTripAudioStore.setState;
const AT_REST = { phase: 'idle', rideId: null, durationMs: 0 } as const;

/** Records the sound of a ride on this phone, until its user, its ride, a call or a sign-out ends it. */
export async function startTripAudio(start: TripAudioStart): Promise<void> {
  if (currentCall()) throw new TripAudioRefusal('Kết thúc cuộc gọi trước khi bật ghi âm chuyến.');
  if (step) throw new TripAudioRefusal('Đang xử lý ghi âm, vui lòng chờ.');
  if (!canRecordTripAudio(start.status)) throw new TripAudioRefusal('Chỉ ghi âm sau khi tài xế đã nhận chuyến.');
  if (running?.rideId === start.rideId) return;
  if (running) throw new TripAudioRefusal('Một chuyến khác đang được ghi âm.');

  registerMicrophoneUser(tripRecorder);
  cleanUp();
  await takeStep(() => begin(start));
}

async function begin({ rideId, role, signal, shouldContinue = () => true }: TripAudioStart): Promise<void> {
  const own = new AbortController();
  const cancel = () => own.abort();
  const isWanted = () => !own.signal.aborted && shouldContinue();
  const cancelled = new Promise<false>((resolve) => own.signal.addEventListener('abort', () => resolve(false)));
  starting = own;
  signal?.addEventListener('abort', cancel);
  if (signal?.aborted) cancel();

  apply({ phase: 'starting', rideId, durationMs: 0, error: null });
  try {
    const permission = ensureMicrophonePermission({ signal: own.signal, shouldContinue: isWanted }, own.signal);
    const allowed = await Promise.race([permission, cancelled]); // the phone's question may stay open for long
    const recorder = allowed && isWanted() ? await failAfter(START_LIMIT_MS, openRecorder(isWanted)) : null;
    if (!recorder) return apply(AT_REST);

    const startedAt = Date.now();
    running = { id: `${rideId}-${startedAt}`, rideId, role, startedAt, recorder };
    apply({ phase: 'recording', rideId, durationMs: 0, latestUri: null });
    follow(running);
  } catch (error) {
    cancel(); // closes a recorder that comes too late
    apply({ ...AT_REST, phase: 'error', error: tripAudioErrorText(error, 'Không thể bắt đầu ghi âm.') });
    throw error;
  } finally {
    signal?.removeEventListener('abort', cancel);
    starting = null;
  }
}

function follow(recording: Recording): void {
  const end = () => void endSoon(recording);
  recording.recorder.onEnded(end);
  recording.recorder.onProgress((durationMs) => {
    if (running !== recording || step) return;
    apply({ durationMs: Math.floor(durationMs) });
    if (durationMs >= TRIP_AUDIO_MAX_DURATION_MS) end();
  });
}

/** Ends the recording and keeps it. Null if there is none, if it is too short, or during another start or stop. */
export async function stopTripAudio(options: StopOptions): Promise<TripAudioRecord | null> {
  const recording = running;
  if (step || !recording) return null;
  return takeStep(async () => {
    const { durationMs } = useTripAudioStore.getState();
    apply({ phase: 'stopping', error: null });
    try {
      // If it takes longer, it goes on, and the recording is saved without anybody waiting.
      const record = await failAfter(STOP_LIMIT_MS, finish(recording, durationMs, options));
      apply({ ...AT_REST, ...(record && { latestUri: record.uri }) });
      return record;
    } catch (error) {
      apply(AT_REST);
      throw error;
    } finally {
      running = null;
    }
  });
}

async function finish(
  { recorder, ...recording }: Recording,
  knownMs: number,
  { sosProtected, notifyWhenSaved }: StopOptions,
): Promise<TripAudioRecord | null> {
  const { uri, durationMs: finalMs } = await closeRecorder(recorder);
  const durationMs = Math.floor(finalMs) || knownMs;
  if (!uri || durationMs < SHORTEST_MS) {
    if (uri) await deleteFile(uri);
    return null;
  }
  const record = await saveTripAudio(uri, { ...recording, durationMs, endedAt: Date.now(), sosProtected });
  cleanUp();
  if (notifyWhenSaved) notifyTripAudioSaved().catch(() => {});
  return record;
}

/** One start or stop at a time. */
function takeStep<Outcome>(task: () => Promise<Outcome>): Promise<Outcome> {
  const outcome = task();
  const end = () => {
    step = null;
  };
  step = outcome.then(end, end);
  return outcome;
}

/** Ends the recording after the start or stop in progress, if it still runs then. Nobody waits for this. */
async function endSoon(recording: Recording): Promise<void> {
  await step;
  if (running !== recording) return;
  await stopTripAudio({ sosProtected: false, notifyWhenSaved: true }).catch((error) =>
    logWarning('trip audio', 'Không lưu được bản ghi', error),
  );
}

/** Takes the present state of the recorded ride. Without a ride, or once it is over, the recording ends. */
export function reconcileTripAudio(rideId?: string | null, status?: RideStatus | null): void {
  const { phase, rideId: recordedRideId } = useTripAudioStore.getState();
  if (recordedRideId === rideId && canRecordTripAudio(status)) return;
  if (phase === 'starting') starting?.abort();
  else if (running) void endSoon(running);
}

/** Ends whatever the recorder is doing. */
export async function endTripAudio(options: StopOptions): Promise<void> {
  starting?.abort();
  await step;
  await stopTripAudio(options);
}

/** A call needs the microphone. It waits only a few seconds for a recorder that hangs. */
export async function pauseTripAudioForCall(): Promise<void> {
  await resolveWithin(endTripAudio({ sosProtected: false }), CALL_LIMIT_MS, undefined);
}

const tripRecorder: MicrophoneUser = {
  isBusy: () => !['idle', 'error'].includes(useTripAudioStore.getState().phase),
  pauseForCall: pauseTripAudioForCall,
};

/** Keeps the ride's latest recording as evidence. If one is running, it is ended for this. */
export async function protectAndGetLatestTripAudio(rideId: string): Promise<TripAudioRecord | null> {
  if (!starting) await step;
  const ended = running?.rideId === rideId ? await stopTripAudio({ sosProtected: true }) : null;
  return ended ?? protectLatestTripAudio(rideId);
}

const cleanUp = () => void cleanupTripAudio().catch(() => {}); // no recording waits for the clean-up
