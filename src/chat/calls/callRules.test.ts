import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createCallMediaLifecycle } from './callMediaLifecycle';
import { aCall } from './testCalls';
import { readVoiceCall } from './voiceCall';
import { createVoiceCallRetryPolicy } from './voiceCallRetryPolicy';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('a record with gaps is a call as long as it can be told from others', () => {
  expect(readVoiceCall({ id: 'call-1', status: 'RINGING', riderName: 7, endedAt: undefined })).toMatchObject({
    id: 'call-1',
    riderName: 'Khách hàng',
    connectedAt: null,
    endedAt: null,
  });
  for (const record of [null, 'call-1', {}, { id: 'call-1' }, { status: 'RINGING' }]) {
    expect(readVoiceCall(record)).toBeNull();
  }
});

test('two calls in a row that nobody takes offer the phone; one that connects starts the count anew', () => {
  const policy = createVoiceCallRetryPolicy();
  const place = (id: string, ...records: Parameters<typeof aCall>[0][]) => {
    policy.begin(id, 'ride-1', ' 0901234567 ');
    for (const record of records) policy.observe(aCall({ id, ...record }));
  };
  const offersPhone = () => policy.shouldOfferPhone('ride-1', '0901234567');

  place('declined', { status: 'DECLINED' });
  place('hung up while ringing', { status: 'CANCELLED' });
  expect(offersPhone()).toBe(false);
  place('connected', { status: 'ACTIVE' }, { status: 'FAILED' });
  place('missed', { status: 'MISSED' });
  policy.finish('missed', true); // settled already
  expect(offersPhone()).toBe(false);
  place('without an answer');
  policy.finish('without an answer', true);
  expect(offersPhone()).toBe(true);
  expect(policy.shouldOfferPhone('ride-1', null)).toBe(false); // another number

  for (let ride = 0; ride < 30; ride++) {
    policy.begin(`other-${ride}`, `other-${ride}`, null);
    policy.finish(`other-${ride}`, true);
  }
  expect(offersPhone()).toBe(false); // the oldest of 31
});

/** Steps that each wait until the test lets them go on, and a log of what was done. */
function aRoom() {
  const log: string[] = [];
  const waiting = new Map<string, () => void>();
  const slow = (name: string) => () => {
    log.push(name);
    return new Promise<void>((resolve) => waiting.set(name, resolve));
  };
  const quick = (name: string) => async () => void log.push(name);
  return {
    log,
    slow,
    async finish(name: string) {
      waiting.get(name)?.();
      await jest.advanceTimersByTimeAsync(0);
    },
    steps: {
      startAudio: slow('audio on'),
      stopAudio: quick('audio off'),
      connect: slow('connect'),
      enableMicrophone: quick('microphone on'),
      stopTracks: () => void log.push('tracks off'),
      disconnect: quick('disconnect'),
      removeListeners() {},
    },
  };
}

test('a call that ends while its sound is starting never enters the room, and lets go of everything', async () => {
  const room = aRoom();
  const media = createCallMediaLifecycle(room.steps);
  const connecting = media.connect();
  await Promise.all([media.close(), media.close()]);
  await room.finish('audio on');
  await connecting; // without a failure
  expect(room.log).toEqual(['audio on', ...LET_GO, ...LET_GO]);
  await expect(media.connect()).rejects.toThrow('Cuộc gọi đã kết thúc.');
  await expect(media.control(async () => {})).rejects.toThrow('Cuộc gọi đã kết thúc.');
});

const LET_GO = ['tracks off', 'disconnect', 'audio off'];

test('a microphone switched on while the call ends is switched off again', async () => {
  const room = aRoom();
  const media = createCallMediaLifecycle(room.steps);
  const switching = media.control(room.slow('microphone on'));
  let closed = false;
  const closing = media.close().then(() => {
    closed = true;
  });
  await jest.advanceTimersByTimeAsync(0);
  expect(closed).toBe(false);
  await room.finish('microphone on');
  await Promise.all([switching, closing]);
  expect(room.log.slice(-3)).toEqual(LET_GO);
});

test('a room that never lets go holds up the end of a call for two seconds', async () => {
  const media = createCallMediaLifecycle({ ...aRoom().steps, disconnect: () => new Promise(() => {}) });
  let closed = false;
  void media.close().then(() => {
    closed = true;
  });
  await jest.advanceTimersByTimeAsync(1_999);
  expect(closed).toBe(false);
  await jest.advanceTimersByTimeAsync(1);
  expect(closed).toBe(true);
});
