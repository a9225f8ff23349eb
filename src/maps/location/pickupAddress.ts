import { onSocketLifecycle } from '@/core/api/socket';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { lookupAddress } from '../places/addressLookup';
import { MapLookupError } from '../places/mapLookupError';

const SHORT_WAIT_MS = 2_000;
const INCIDENT_LIMIT_MS = 20_000;

/**
 * The address of a point. After a network failure it is requested once more when the network has recovered. Fails with
 * a `MapLookupError`.
 */
export async function resolvePickupAddress(lat: number, lng: number, signal: AbortSignal): Promise<string> {
  if (signal.aborted) throw new MapLookupError('cancelled');
  if (hasIncident()) await networkRecovery(signal);
  try {
    return await lookupAddress(lat, lng, signal);
  } catch (error) {
    if (signal.aborted || !(error instanceof MapLookupError && error.retryable)) throw error;
  }
  await networkRecovery(signal);
  return lookupAddress(lat, lng, signal);
}

const hasIncident = () => useNetworkNoticeStore.getState().incidentActive;

/** Waits for a sign that the network works again. If no network trouble is known, waits only a moment. */
function networkRecovery(signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const startedAt = performance.now();
    const { recoveryVersion } = useNetworkNoticeStore.getState();

    const end = (error?: MapLookupError) => {
      clearTimeout(timer);
      stopSocket();
      stopNotices();
      signal.removeEventListener('abort', cancel);
      if (error) reject(error);
      else resolve();
    };
    const cancel = () => end(new MapLookupError('cancelled'));
    const wakeUp = () => {
      const leftMs = INCIDENT_LIMIT_MS - (performance.now() - startedAt);
      if (!hasIncident()) end();
      else if (leftMs > 0) timer = setTimeout(wakeUp, leftMs);
      else end(new MapLookupError('network', true));
    };

    let timer = setTimeout(wakeUp, hasIncident() ? INCIDENT_LIMIT_MS : SHORT_WAIT_MS);
    const stopSocket = onSocketLifecycle((event) => {
      if (event === 'connect' || event === 'reconnect') end();
    });
    const stopNotices = useNetworkNoticeStore.subscribe((state) => {
      if (state.recoveryVersion > recoveryVersion) end();
    });
    signal.addEventListener('abort', cancel);
    if (signal.aborted) cancel();
  });
}
