import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { appState, onAppState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import { driverOfferPollIntervalMsSocketAware, jitterOfferPollMs } from '../dispatch/offerPollRules';

/**
 * Asks for offers now and again and again, in place of events that were lost. Rests while the app is in the background,
 * and asks at once when the socket is back. Answers "stop".
 */
export function startOfferPoll(activeRide: Pick<Ride, 'status'> | null, ask: () => Promise<void>): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  let isConnected = getSocket()?.connected === true;

  const askIfActive = async () => {
    if (!isOver && appState() === 'active') await ask();
  };
  const askLater = () => {
    clearTimeout(timer);
    if (isOver || appState() !== 'active') return;
    const waitMs = jitterOfferPollMs(driverOfferPollIntervalMsSocketAware(activeRide, isConnected));
    timer = setTimeout(() => void askIfActive().then(askLater), waitMs);
  };

  const stopWatchingApp = onAppState(askLater);
  const stopWatchingSocket = onSocketLifecycle((kind) => {
    if (kind === 'driverAvailabilityChanged') return;
    isConnected = kind === 'connect' || kind === 'reconnect';
    if (isConnected) void askIfActive();
    askLater();
  });
  void askIfActive();
  askLater();

  return () => {
    isOver = true;
    clearTimeout(timer);
    stopWatchingApp();
    stopWatchingSocket();
  };
}
