import { afterEach, expect, jest, test } from '@jest/globals';
import { storage } from './storage';
import { testDevice } from './testDevice';
import { createTextStore, memoryPlace } from './textStore';

afterEach(() => {
  testDevice.reset();
  jest.useRealTimers();
});

test('a storage that hangs fails after a while, and never returns that nothing is stored', async () => {
  jest.useFakeTimers();
  await storage.set('token', 'kept');
  testDevice.set('storageReads', 'hang');
  testDevice.set('storageWrites', 'hang');
  const calls = [storage.get('token'), storage.getMany(['token']), storage.set('token', ''), storage.remove('token')];
  const outcomes = Promise.allSettled(calls);
  await jest.advanceTimersByTimeAsync(3_500);
  expect((await outcomes).map(({ status }) => status)).toEqual(calls.map(() => 'rejected'));
  testDevice.set('storageReads', undefined);
  expect(await storage.get('token')).toBe('kept');
});

test('if several values do not all fit, none of them is changed', async () => {
  const texts = new Map<string, string>();
  const tenCharacters = {
    ...memoryPlace(texts),
    setItem(key: string, text: string) {
      const others = [...texts].filter(([name]) => name !== key).map(([, other]) => other);
      if (others.join('').length + text.length > 10) throw new Error('QuotaExceededError');
      texts.set(key, text);
    },
  };
  const storage = createTextStore(tenCharacters, 'storageReads', 'storageWrites');

  await storage.setMany({ places: '12345', draft: '' });
  await expect(storage.setMany({ draft: '1234567', places: '1', recent: '12345' })).rejects.toThrow('Quota');
  expect(await storage.getMany(['places', 'draft', 'recent'])).toEqual({ places: '12345', draft: '', recent: null });
  await storage.set('recent', 'abc'); // The failure must not block the next call.
  expect(await storage.get('recent')).toBe('abc');
});
