import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

/** The counts on the contact buttons of a ride. They are kept up to date while the screen is focused. */
export function useTripContactUnread(rideId: string): { messages: number; calls: number } {
  useFocusEffect(useCallback(() => useTripContactUnreadStore.getState().watch(rideId), [rideId]));
  const messages = useTripContactUnreadStore((state) => state.entries[rideId]?.messages.length ?? 0);
  const calls = useTripContactUnreadStore((state) => state.entries[rideId]?.calls.length ?? 0);
  return { messages, calls };
}
