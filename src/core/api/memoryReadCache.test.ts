import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { clearAllMemoryReadCaches, createMemoryReadCache } from './memoryReadCache';

/** A server that answers when the test says so. */
function slowServer() {
  const answers: ((value: string) => void)[] = [];
  return { answers, load: () => new Promise<string>((resolve) => answers.push(resolve)) };
}

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('screens that open together share one read, also when one insists on fresh data', async () => {
  const cache = createMemoryReadCache<string>(1_000);
  const { answers, load } = slowServer();
  const reads = Promise.all([cache.get(load), cache.get(load), cache.get(load, { force: true })]);
  answers[0]('a');
  await expect(reads).resolves.toEqual(['a', 'a', 'a']);
  expect(answers).toHaveLength(1);

  await expect(cache.get(load)).resolves.toBe('a');
  jest.advanceTimersByTime(1_000);
  void cache.get(load);
  expect(answers).toHaveLength(2);
  expect(cache.peek()).toBe('a');
});

test('a value expires in time even if the phone’s clock is set back', async () => {
  const cache = createMemoryReadCache<string>(1_000);
  cache.set('old');
  jest.setSystemTime(Date.now() - 3_600_000);
  jest.advanceTimersByTime(1_000);
  await expect(cache.get(async () => 'new')).resolves.toBe('new');
});

test('an answer for an account that has signed out reaches its callers, but is not cached', async () => {
  const cache = createMemoryReadCache<string>(1_000);
  const { answers, load } = slowServer();
  const old = cache.get(load);
  clearAllMemoryReadCaches();
  const next = cache.get(load);
  answers[0]('old account');
  await expect(old).resolves.toBe('old account');
  expect(cache.peek()).toBeNull();
  answers[1]('new account');
  await next;
  expect(cache.peek()).toBe('new account');
});

test('a failed read fails for all its callers, the last value stays, and the next call reads again', async () => {
  const cache = createMemoryReadCache<string>(0);
  cache.set('before');
  const fail = jest.fn(() => Promise.reject(new Error('away')));
  const reads = [cache.get(fail), cache.get(fail)];
  await expect(reads[0]).rejects.toThrow('away');
  await expect(reads[1]).rejects.toThrow('away');
  expect(fail).toHaveBeenCalledTimes(1);
  expect(cache.peek()).toBe('before');
  await expect(cache.get(async () => 'after')).resolves.toBe('after');
});
