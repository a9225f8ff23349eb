import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { connectSocket } from '@/core/api/connectSocket';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { testDevice } from '@/platform/testDevice';
import type { RideStatus } from '../record/ride';
import { rideService } from '../service/rideService';
import { startRideStatusRecovery } from './rideStatusRecovery';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

let run = 0;
let reads: number[];
let stop = () => {};
let readMs = 0;
let failures = 0;

/** When the ride was read, in seconds since the recovery began. */
const secondsOfReads = () => reads.map((at) => Math.round((at - reads[0]) / 1_000));
const pass = (seconds: number) => jest.advanceTimersByTimeAsync(seconds * 1_000);

async function start(status: RideStatus, connected: boolean) {
  testSocket.connected = connected;
  stop = startRideStatusRecovery(status, async () => {
    reads.push(Date.now());
    if (readMs) await new Promise((resolve) => setTimeout(resolve, readMs));
    return failures-- <= 0;
  });
  await pass(0);
}

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockReturnValue(0.5);
  testDevice.set('appState', 'active');
  testSocket.removeAllListeners();
  connectSocket(`token-${++run}`);
  reads = [];
  readMs = 0;
  failures = 0;
});

afterEach(() => {
  stop();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test.each<[RideStatus, boolean, number, number[]]>([
  ['SEARCHING', true, 130, [0, 60, 120]],
  ['ACCEPTED', true, 610, [0, 300, 600]],
  ['ACCEPTED', false, 200, [0, 5, 15, 35, 75, 135, 195]],
])('%s, connected %s: %i seconds', async (status, connected, seconds, expected) => {
  await start(status, connected);
  await pass(seconds);
  expect(secondsOfReads()).toEqual(expected);
});

test('the ride is read soon after the connection is lost or restored, and at once on a return to the app', async () => {
  await start('ACCEPTED', true);
  await pass(100);
  testSocket.emit('disconnect', 'transport close');
  await pass(16);
  testSocket.emit('connect_error', new Error('refused')); // still no connection, so the pauses stay the same
  await pass(4);
  testSocket.emit('connect');
  testSocket.io.emit('reconnect', 3);
  await pass(80);
  testDevice.set('appState', 'background');
  await pass(1_000);
  testDevice.set('appState', 'active');
  await pass(1);
  expect(secondsOfReads()).toEqual([0, 101, 106, 116, 121, 1200]);
});

test('after failed reads, the pauses are shorter than with a connected socket', async () => {
  failures = 3;
  await start('ACCEPTED', true);
  await pass(340);
  expect(secondsOfReads()).toEqual([0, 5, 15, 35, 335]);
});

test('while the server is away, the ride is read four times a minute, and the rider is told after some 15 seconds', async () => {
  const server = scriptServer({ 'GET /rides/r': 'lost' });
  testSocket.connected = false;
  stop = startRideStatusRecovery('ACCEPTED', (options) => rideService.getRide('r', options));
  const isTold = () => useNetworkNoticeStore.getState().notice !== null;
  await pass(14);
  expect(isTold()).toBe(false);
  await pass(46);
  expect([isTold(), server.requests.length]).toEqual([true, 4]);
});

test('after a reconnection, the ride is read again although an earlier read is still running', async () => {
  readMs = 10_000;
  await start('ACCEPTED', true);
  testSocket.emit('disconnect', 'transport close');
  testSocket.emit('connect');
  await pass(11);
  expect(secondsOfReads()).toEqual([0, 1]);
});

test('the reading ends after 60 reads, if the phone is not used', async () => {
  await start('ACCEPTED', true);
  await pass(100 * 300);
  expect(reads).toHaveLength(60);
});
