import { type RefObject, useEffect, useRef, useSyncExternalStore } from 'react';
import { appState, onAppState } from '@/platform/appState';

const isActive = () => appState() === 'active';

/** Whether the app is in the foreground. */
export function useAppActive(): boolean {
  return useSyncExternalStore(onAppState, isActive);
}

/** The same as a ref, which does not redraw the component. */
export function useAppActiveRef(): RefObject<boolean> {
  const active = useRef(isActive());
  useEffect(
    () =>
      onAppState((state) => {
        active.current = state === 'active';
      }),
    [],
  );
  return active;
}
