import { create } from 'zustand';

interface TripAudioState {
  phase: 'idle' | 'starting' | 'recording' | 'stopping' | 'error';
  /** The ride whose recording starts, runs or stops. */
  rideId: string | null;
  /** What has been recorded so far. */
  durationMs: number;
  /** The recording saved last, until another one runs. */
  latestUri: string | null;
  /** Why the last start failed. */
  error: string | null;
}

const AT_START: TripAudioState = { phase: 'idle', rideId: null, durationMs: 0, latestUri: null, error: null };

/** What the phone's one trip recorder is doing. Written by `tripAudioRecorder.ts` alone. */
export const useTripAudioStore = create<TripAudioState>(() => AT_START);

/** A start or a stop is in progress. */
export const isRecorderBusy = ({ phase }: Pick<TripAudioState, 'phase'>): boolean =>
  phase === 'starting' || phase === 'stopping';
