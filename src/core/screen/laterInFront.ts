import { appState } from '@/platform/appState';
import { onReturnToApp } from './onReturnToApp';

/** Runs the task after a wait, and never behind another app: then it waits for the return, too. The answer calls it off. */
export function laterInFront(ms: number, task: () => void): () => void {
  let stopWatchingApp = () => {};
  const timer = setTimeout(() => {
    if (appState() === 'active') return task();
    stopWatchingApp = onReturnToApp(() => {
      stopWatchingApp();
      task();
    });
  }, ms);
  return () => {
    clearTimeout(timer);
    stopWatchingApp();
  };
}
