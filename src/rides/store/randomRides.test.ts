// Random rides over connections that lose and delay messages, with several accounts one after the other on the phone.
// Each run has a seed and can be repeated. `RUNS=2000` makes more runs.
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import { happens } from '@/core/api/poorLine';
import { testSocket } from '@/core/api/testSocket';
import { createNetworkAction } from '@/core/network/networkAction';
import { isOpenRideStatus } from '../record/rideStatus';
import { aPlace } from '../record/testRides';
import { NEXT, startServer } from './randomServer';
import { startRideStatusRecovery } from './rideStatusRecovery';
import { useRideStore } from './rideStore';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const RUNS = Number(process.env.RUNS ?? 150);

const store = () => useRideStore.getState();
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

let seed = 1;
const random = () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};

let account = '';
let stopFollowing = () => {};

/** Signs out the current account, and signs in `next`. */
function signIn(next: string) {
  stopFollowing();
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  account = next;
  setApiAuthToken(next);
  store().clear();
  connectSocket(next);
  stopFollowing = followRide();
  void store().restoreOpenRide();
}

/** Follows the ride as `LiveRide` does below every screen. */
function followRide() {
  let stop = () => {};
  const stopWatching = useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
    if (activeRide?.id === before?.id && activeRide?.status === before?.status) return;
    stop();
    const isRunning = isOpenRideStatus(activeRide?.status);
    stop = isRunning ? startRideStatusRecovery(activeRide?.status, store().refreshActive) : () => {};
  });
  store().subscribeRealtime();
  return () => {
    stopWatching();
    stop();
    store().unsubscribeRealtime();
  };
}

let presses = 0;

async function book() {
  presses += 1;
  const leaving = new AbortController();
  const action = createNetworkAction(leaving.signal);
  if (happens(0.1)) setTimeout(() => leaving.abort(), 2_000 * random());
  const trip = { vehicleType: 'BIKE', pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) } as const;
  await ignoringFailure(store().bookRide(trip, leaving.signal));
  action.dispose();
}
const cancel = () => ignoringFailure(store().cancelActive('Khách huỷ', { confirmedSearching: true }));
const ignoringFailure = (pressed: Promise<unknown>) => pressed.catch(() => {});

const reconnect = () => {
  testSocket.emit('disconnect', 'transport close');
  testSocket.emit('connect');
};

/** Done by the page that shows the costs, which has its own copy of the ride. */
function releaseCompletedRide() {
  const { activeRide } = store();
  if (activeRide) store().releaseCompletedRide(activeRide.id);
}

/** Lets at most one thing happen, as in each second. */
function happenSomething({ openRideOf, change }: ReturnType<typeof startServer>) {
  const { activeRide, booking } = store();
  const open = openRideOf(account);
  if (!activeRide && !booking && happens(0.5)) void book();
  else if (activeRide && happens(0.08)) void cancel();
  else if (happens(0.05)) reconnect();
  else if (happens(0.02)) signIn(`${account}-next`);
  else if (open?.status === 'ACCEPTED' && happens(0.06)) change(open, 'CANCELLED', 'DRIVER');
  else if (open && happens(0.3)) change(open, NEXT[open.status] ?? open.status);
}

/** Collects what must never appear on the screen. */
function watchScreen({ openRideOf }: ReturnType<typeof startServer>) {
  const faults: string[] = [];
  const ended = new Set<string>();
  const stop = useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
    if (activeRide?.id === before?.id) return;
    if (before && openRideOf(before.riderId ?? '')?.id !== before.id) ended.add(before.id);
    if (activeRide && ended.has(activeRide.id)) faults.push(`${activeRide.id} came back`);
    if (activeRide && activeRide.riderId !== account) faults.push(`${activeRide.id} shown to ${account}`);
  });
  return { faults, stop };
}

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31) });
  jest.spyOn(Math, 'random').mockImplementation(random);
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test.each([
  ['a good connection', 0.02],
  ['a very bad connection', 0.3],
])(
  'with %s, each press makes at most one ride, no ended ride returns, and the app ends up as the server is',
  async (_name, trouble) => {
    for (let run = 1; run <= RUNS; run += 1) {
      seed = run;
      presses = 0;
      const line = { trouble, isUp: true };
      const server = startServer(line, () => account);
      signIn(`rider-${run}`);
      const screen = watchScreen(server);
      for (let second = 0; second < 60; second += 1) {
        releaseCompletedRide();
        happenSomething(server);
        await pass(1_000);
      }

      line.trouble = 0;
      await pass(60_000);
      reconnect();
      await pass(60_000);
      releaseCompletedRide();
      const { activeRide, booking, cancelling, bookingUnsettled } = store();
      const isOpen = booking || cancelling || bookingUnsettled;
      const truth = [run, server.openRideOf(account)?.status, false, []];
      expect([run, activeRide?.status, isOpen, screen.faults]).toEqual(truth);
      expect(server.rides.length).toBeLessThanOrEqual(presses);
      screen.stop();
    }
  },
  RUNS * 200,
);
