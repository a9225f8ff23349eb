import { expect, test } from '@jest/globals';
import { createEarlyAnswer } from './earlyAnswer';

test('an early answer can be looked at until it is taken, and one that comes later is no longer early', async () => {
  const early = createEarlyAnswer<string>();
  early.ask(async () => 'first');
  await Promise.resolve();
  expect(early.peek()).toBe('first');
  expect(await early.take()).toBe('first');
  expect([early.peek(), early.take()]).toEqual([undefined, undefined]);

  const { promise, resolve } = Promise.withResolvers<string>();
  early.ask(() => promise);
  const taken = early.take();
  resolve('late');
  expect(await taken).toBe('late');
  expect(early.peek()).toBeUndefined();
});
