import { outOfStep } from '@/core/api/outOfStep';
import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { appState, onAppState } from '@/platform/appState';
import type { RideStatus } from '../record/ride';

const MAX_REFRESHES = 60;
const TURN_WITHIN_MS = 2_000;

/** Phones notice together that their server is gone or back. Each waits for its turn, so that not all ask at once. */
export const turnMs = (): number => TURN_WITHIN_MS * Math.random();

/**
 * Reads a ride again where events may have been missed: slowly while the socket is connected, faster while it is not,
 * within a moment when the connection changes, and at once when the app comes back. After a read that failed (`refresh`
 * answers false), what was missed is still missing: the next one follows as if the socket were away. Returns the function
 * that ends it.
 */
export function startRideStatusRecovery(
  status: RideStatus | null | undefined,
  refresh: () => Promise<unknown>,
  isJustRead = false,
): () => void {
  let active = appState() === 'active';
  let connected = getSocket()?.connected ?? false;
  let ended = false;
  let refreshing: Promise<unknown> | null = null;
  let refreshes = 0;
  let backOffStep = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const pauseMs = (hasRead: boolean) => {
    if (connected && hasRead) return status === 'SEARCHING' ? 60_000 : 300_000;
    const delayMs = Math.min(5_000 * 2 ** Math.min(backOffStep, 4), 60_000);
    backOffStep += 1;
    return delayMs;
  };

  const runAfter = (delayMs: number) => {
    clearTimeout(timer);
    timer = setTimeout(run, delayMs);
  };

  const run = async () => {
    if (ended || !active || refreshing) return;
    clearTimeout(timer);
    const own = refresh().catch(() => false);
    refreshing = own;
    const hasRead = (await own) !== false;
    if (refreshing !== own) return; // the connection came back meanwhile, and another one follows
    refreshing = null;
    refreshes += 1;
    if (ended || !active || refreshes >= MAX_REFRESHES) return;
    runAfter(outOfStep(pauseMs(hasRead)));
  };

  const startAnew = () => {
    refreshes = 0;
    backOffStep = 0;
  };

  const stopListening = [
    onSocketLifecycle((kind) => {
      const connects = kind === 'connect' || kind === 'reconnect';
      const breaks = connected && (kind === 'disconnect' || kind === 'connect_error');
      if (!connects && !breaks) return;
      if (connects) refreshing = null; // it may hang on the lost connection
      connected = connects;
      startAnew();
      runAfter(turnMs());
    }),
    onAppState((next) => {
      active = next === 'active';
      clearTimeout(timer);
      startAnew();
      void run();
    }),
  ];
  if (isJustRead) runAfter(outOfStep(pauseMs(true)));
  else void run();

  return () => {
    ended = true;
    clearTimeout(timer);
    for (const stop of stopListening) stop();
  };
}
