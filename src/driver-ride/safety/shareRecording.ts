import { explainSafetyFailure } from './showSafetyAlert';
import type { TripAudioRecord } from './tripAudioRules';

/** Hands the recording to another app, even if the screen that offered it has closed. */
export async function shareRecording(record: TripAudioRecord): Promise<void> {
  try {
    const { shareTripAudio } = await import('./tripAudioFiles');
    await shareTripAudio(record);
  } catch (error) {
    await explainSafetyFailure(error, 'Không chia sẻ được.', () => true);
  }
}
