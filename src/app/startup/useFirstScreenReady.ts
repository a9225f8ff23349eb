import { useEffect, useState } from 'react';
import { onAppState } from '@/platform/appState';
import { type StillReady, watchFirstScreen } from './firstScreenWatch';

/** Watches the first screen until start-up is complete. Its functions stay the same, and do nothing from then on. */
export function useFirstScreenReady(startupComplete: boolean, onReady: (stillReady: StillReady) => void) {
  const [watch] = useState(() => watchFirstScreen(onReady));

  useEffect(() => {
    if (startupComplete) return;
    const stopListening = onAppState(watch.check);
    return () => {
      stopListening();
      watch.stop();
    };
  }, [startupComplete, watch]);

  return watch;
}
