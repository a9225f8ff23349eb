import { appState } from '@/platform/appState';
import { onReturnToApp } from './onReturnToApp';

/** Runs the task after `ms`, or, if the app is in the background then, on return to it. Returns the function that cancels. */
export function setForegroundTimeout(ms: number, task: () => void): () => void {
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
