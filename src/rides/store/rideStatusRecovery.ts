import { repeatedByCaller, startRepeatedRead } from '@/core/api/repeatedRead';
import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { withJitter } from '@/core/api/withJitter';
import { onAppState } from '@/platform/appState';
import type { RideStatus } from '../record/ride';
import type { ReadOptions } from '../service/sharedRideOperations';

const MAX_READS = 60;
const LONGEST_DELAY_MS = 2_000;

/** All phones notice at the same time that the server is gone or back. A random delay spreads their requests. */
export const randomDelayMs = (): number => LONGEST_DELAY_MS * Math.random();

/**
 * Reads a ride repeatedly, because its events may get lost: rarely while the socket is connected, more often without it
 * or after a failed read (`refresh` answers false). Starts again when the connection changes and when the app returns
 * to the foreground. Returns a function that stops it.
 */
export function startRideStatusRecovery(
  status: RideStatus | null | undefined,
  refresh: (options?: ReadOptions) => Promise<unknown>,
): () => void {
  let connected = getSocket()?.connected ?? false;
  let stopReading = () => {};

  const begin = (firstPauseMs: number) => {
    let reads = 0;
    stopReading();
    stopReading = startRepeatedRead({
      async read(_signal, failures) {
        const isUrgent = connected && reads === 0; // `apiClient` repeats it at once: events may just have been lost
        const options = isUrgent ? {} : repeatedByCaller(failures);
        if ((await refresh(options)) === false) throw new Error('The ride has still to be read.');
      },
      take() {},
      pauseMs(failures) {
        reads += 1;
        if (reads === MAX_READS) return null;
        if (connected && failures === 0) return withJitter(status === 'SEARCHING' ? 60_000 : 300_000);
        return withJitter(Math.min(2_500 * 2 ** (failures || reads), 60_000));
      },
      firstPauseMs,
    });
  };
  begin(0);

  const stopListening = [
    onSocketLifecycle((kind) => {
      const connects = kind === 'connect' || kind === 'reconnect';
      const breaks = connected && (kind === 'disconnect' || kind === 'connect_error');
      if (!connects && !breaks) return;
      connected = connects;
      begin(randomDelayMs());
    }),
    onAppState((state) => state === 'active' && begin(0)),
  ];
  return () => {
    stopReading();
    for (const stop of stopListening) stop();
  };
}
