import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

/** How many messages and missed calls the buttons of a ride show, kept current while their screen is focused. */
export function useTripContactUnread(rideId: string): { messages: number; calls: number } {
  useFocusEffect(useCallback(() => useTripContactUnreadStore.getState().watch(rideId), [rideId]));
  const messages = useTripContactUnreadStore((state) => state.entries[rideId]?.messages.length ?? 0);
  const calls = useTripContactUnreadStore((state) => state.entries[rideId]?.calls.length ?? 0);
  return { messages, calls };
}
