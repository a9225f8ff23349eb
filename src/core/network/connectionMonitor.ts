import { appState, onAppState } from '@/platform/appState';
import { isConnected, onConnected } from '@/platform/network';

export type ConnectionState = 'online' | 'offline' | 'unknown';

let state: ConnectionState = 'unknown';
let recoveries = 0;
const checks = new Set<() => void>();

export const isOffline = (): boolean => state === 'offline';

/** Rises with each sign that the connection works. If it has risen since a failure, the connection has come back. */
export const recoveryCount = (): number => recoveries;

/** Calls `check` after every change of the connection and every answer of the server. */
export function onConnectionChange(check: () => void): () => void {
  checks.add(check);
  return () => {
    checks.delete(check);
  };
}

function runChecks(): void {
  for (const check of [...checks]) check();
}

export function updateActionConnection(next: ConnectionState): void {
  if (next === state) return;
  state = next;
  if (next === 'online') recoveries += 1;
  runChecks();
}

/** Any HTTP answer, also a refusal, proves that the connection works. */
export function recordActionConnectionResponse(): void {
  if (isOffline()) return;
  recoveries += 1;
  runChecks();
}

/**
 * Watches the phone's connection while the app is active. In the background the state is 'unknown', and no request waits
 * for the connection. Returns the function that stops the monitor.
 */
export function startActionConnectionMonitor(): () => void {
  let running = true;
  let generation = 0; // rises with each event: a reading that began before it is ignored

  const apply = (connected: boolean | null) => {
    if (!running || appState() !== 'active') return;
    updateActionConnection(connected === null ? 'unknown' : connected ? 'online' : 'offline');
  };

  const readAfresh = async () => {
    const asked = generation;
    try {
      const connected = await isConnected();
      if (generation === asked) apply(connected);
    } catch {
      // The state stays unknown until the next event.
    }
  };

  const stopListening = [
    onConnected((connected) => {
      generation += 1;
      apply(connected);
    }),
    onAppState((next) => {
      generation += 1;
      updateActionConnection('unknown');
      if (next === 'active') void readAfresh();
    }),
  ];

  return () => {
    running = false;
    for (const stop of stopListening) stop();
    updateActionConnection('unknown');
  };
}
