import { useEffect } from 'react';
import type { Ride } from '@/rides/record/ride';
import { useTripAudioStore } from './tripAudioStore';

interface Props {
  /** The user's rides as their stores know them. */
  rides: readonly (Ride | null)[];
}

/** Ends a recording together with its ride, whichever screen is open. Draws nothing. */
export function TripAudioCoordinator({ rides }: Props) {
  const rideId = useTripAudioStore((state) => state.rideId);
  const status = rides.find((ride) => ride?.id === rideId)?.status;
  useEffect(() => {
    if (!rideId) return;
    const follow = async () => {
      const { reconcileTripAudio } = await import('./tripAudioRecorder');
      reconcileTripAudio(status && rideId, status);
    };
    follow().catch(() => {}); // the recorder's code was loaded when the recording began
  }, [rideId, status]);
  return null;
}
