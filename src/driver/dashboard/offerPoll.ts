import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { appState, onAppState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import { driverOfferPollIntervalMsSocketAware, jitterOfferPollMs } from '../dispatch/offerPollRules';

const RIDES_EVERY = 3; // polls

/**
 * Asks for offers now and at intervals, because events may be lost. Pauses while the app is in the background, and asks at
 * once when the socket is connected again. Without a socket, the driver does not hear of rides that the service accepts for
 * them either, so every third `ask` has to read their rides, too. Returns a function that stops it.
 */
export function startOfferPoll(
  activeRide: Pick<Ride, 'status'> | null,
  ask: (withRides: boolean) => Promise<void>,
): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  let asked = 0;
  let isConnected = getSocket()?.connected === true;

  const askIfActive = async () => {
    if (isOver || appState() !== 'active') return;
    asked += 1;
    await ask(!isConnected && asked % RIDES_EVERY === 0);
  };
  const askLater = () => {
    clearTimeout(timer);
    if (isOver || appState() !== 'active') return;
    const waitMs = jitterOfferPollMs(driverOfferPollIntervalMsSocketAware(activeRide, isConnected));
    timer = setTimeout(() => void askIfActive().then(askLater), waitMs);
  };

  const stopWatchingApp = onAppState(askLater);
  const stopWatchingSocket = onSocketLifecycle((kind) => {
    if (kind === 'driverAvailabilityChanged' || (kind === 'connect_error' && !isConnected)) return;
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
