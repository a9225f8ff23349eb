import { expect, test } from '@jest/globals';
import { storage } from './storage.web.ts';

/** A browser's storage with room for a number of characters. */
function aLocalStorage(room: number): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const texts = new Map<string, string>();
  const used = (without: string) =>
    [...texts].reduce((sum, [key, text]) => sum + (key === without ? 0 : text.length), 0);
  return {
    getItem: (key) => texts.get(key) ?? null,
    setItem(key, text) {
      if (used(key) + text.length > room) throw new Error('QuotaExceededError');
      texts.set(key, text);
    },
    removeItem: (key) => void texts.delete(key),
  };
}

test('several values that do not all fit change nothing', async () => {
  Object.assign(globalThis, { localStorage: aLocalStorage(10) });
  await storage.setMany({ places: '12345', draft: '' });
  await expect(storage.setMany({ draft: '1234567', places: '1', recent: '12345' })).rejects.toThrow('Quota');
  expect(await storage.getMany(['places', 'draft', 'recent'])).toEqual({ places: '12345', draft: '', recent: null });
  await storage.set('recent', 'abc'); // a failure does not block the next call
  expect(await storage.get('recent')).toBe('abc');
});
