import { useIsFocused } from '@react-navigation/native';
import { useSyncExternalStore } from 'react';
import type { LocationFix } from '@/core/geo/locationFix';
import { useHome } from './home';

/** Where the home shows the driver. Below another screen it is not drawn again. */
export function useSeenLocation(): LocationFix | null {
  const { location } = useHome(({ position }) => position);
  return useSyncExternalStore(useIsFocused() ? location.subscribe : hearNothing, location.getDrawn);
}

const hearNothing = () => () => {};
