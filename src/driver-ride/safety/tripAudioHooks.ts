import type { AppHooks } from '@/core/hooks';
import { useTripAudioStore } from './tripAudioStore';

/** What the app asks of the recordings. At its start, only their store is loaded. */
export const tripAudioHooks = {
  async stopTripAudio(options) {
    const { phase } = useTripAudioStore.getState();
    if (phase === 'idle' || phase === 'error') return;
    await (await import('./tripAudioRecorder')).endTripAudio(options);
  },
  async cleanUpTripAudio() {
    const { cleanupTripAudio, cleanupUnfinishedTripAudio } = await import('./tripAudioFiles');
    await Promise.all([cleanupTripAudio(), cleanupUnfinishedTripAudio()]);
  },
} satisfies Partial<AppHooks>;
