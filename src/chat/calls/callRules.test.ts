import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createCallMediaLifecycle } from './callMediaLifecycle';
import { aCall } from './testCalls';
import { readVoiceCall } from './voiceCall';
import { createVoiceCallRetryPolicy } from './voiceCallRetryPolicy';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('a record with missing fields is accepted if it has an id and a status', () => {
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

test('after two unanswered calls the phone is offered; a call that connects resets the count', () => {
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
  policy.finish('missed', true); // This call has already been counted.
  expect(offersPhone()).toBe(false);
  place('without an answer');
  policy.finish('without an answer', true);
  expect(offersPhone()).toBe(true);
  expect(policy.shouldOfferPhone('ride-1', null)).toBe(false); // Each phone number has its own count.

  for (let ride = 0; ride < 30; ride++) {
    policy.begin(`other-${ride}`, `other-${ride}`, null);
    policy.finish(`other-${ride}`, true);
  }
  expect(offersPhone()).toBe(false); // Only the last 30 are remembered.
});

/** Steps that wait until the test finishes them, and a log of them. */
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

test('a call that ends while its sound is starting never enters the room, and releases everything', async () => {
  const room = aRoom();
  const media = createCallMediaLifecycle(room.steps);
  const connecting = media.connect();
  await Promise.all([media.close(), media.close()]);
  await room.finish('audio on');
  await connecting; // Resolves without an error.
  expect(room.log).toEqual(['audio on', ...RELEASED, ...RELEASED]);
  await expect(media.connect()).rejects.toThrow('Cuộc gọi đã kết thúc.');
  await expect(media.control(async () => {})).rejects.toThrow('Cuộc gọi đã kết thúc.');
});

const RELEASED = ['tracks off', 'disconnect', 'audio off'];

test('a microphone that is switched on while the call ends is switched off again', async () => {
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
  expect(room.log.slice(-3)).toEqual(RELEASED);
});

test('a room that never disconnects delays the end of a call by two seconds only', async () => {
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
