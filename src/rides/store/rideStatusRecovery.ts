import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { appState, onAppState } from '@/platform/appState';
import type { RideStatus } from '../record/ride';

const MAX_REFRESHES = 60;

/**
 * Reads a ride again where events may have been missed: slowly while the socket is connected, faster while it is not,
 * and at once when the connection changes or the app comes back. Returns the function that ends it.
 */
export function startRideStatusRecovery(
  status: RideStatus | null | undefined,
  refresh: () => Promise<unknown>,
): () => void {
  let active = appState() === 'active';
  let connected = getSocket()?.connected ?? false;
  let ended = false;
  let refreshing = false;
  let askedTooEarly = false; // the connection came back while a refresh was on its way
  let refreshes = 0;
  let backOffStep = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const nextDelayMs = () => {
    if (connected) return status === 'SEARCHING' ? 60_000 : 300_000;
    const delayMs = Math.min(5_000 * 2 ** Math.min(backOffStep, 4), 60_000);
    backOffStep += 1;
    return delayMs * (0.9 + 0.2 * Math.random()); // many phones that lost one server do not come back in step
  };

  const run = async () => {
    if (ended || !active || refreshing) return;
    clearTimeout(timer);
    refreshing = true;
    await refresh().catch(() => {});
    refreshing = false;
    refreshes += 1;
    if (ended || !active || refreshes >= MAX_REFRESHES) return;
    timer = setTimeout(run, askedTooEarly ? 0 : nextDelayMs());
    askedTooEarly = false;
  };

  const resume = () => {
    refreshes = 0;
    backOffStep = 0;
    clearTimeout(timer);
    void run();
  };

  const stopListening = [
    onSocketLifecycle((kind) => {
      const connects = kind === 'connect' || kind === 'reconnect';
      const breaks = connected && (kind === 'disconnect' || kind === 'connect_error');
      if (!connects && !breaks) return;
      if (connects && !connected) askedTooEarly = refreshing;
      connected = connects;
      resume();
    }),
    onAppState((next) => {
      active = next === 'active';
      if (active) resume();
      else clearTimeout(timer);
    }),
  ];
  void run();

  return () => {
    ended = true;
    clearTimeout(timer);
    for (const stop of stopListening) stop();
  };
}
