/*
 * Runs the real file functions against a small disk in memory that can be full or lose a
 * connection. The tests then compare the whole content of that disk, so a leftover `.part` file
 * fails them as surely as a damaged target.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';

jest.mock('expo-asset', () => ({}));
// Jest lifts this call above the imports, so the map has to be created inside the factory. The
// tests reach it through the mocked module.
jest.mock('expo-file-system/legacy', () => {
  const disk = new Map<string, string>();
  const phone = {
    disk,
    isFull: false,
    async writeAsStringAsync(uri: string, text: string) {
      // A full disk still keeps the first three characters: 'new content' leaves 'new' behind
      // before the error, which the code under test must clean up.
      disk.set(uri, phone.isFull ? text.slice(0, 3) : text);
      if (phone.isFull) throw new Error('No space left');
    },
    async moveAsync({ from, to }: { from: string; to: string }) {
      disk.set(to, disk.get(from) ?? '');
      disk.delete(from);
    },
    async deleteAsync(uri: string) {
      disk.delete(uri);
    },
    async downloadAsync(url: string, to: string) {
      disk.set(to, `body of ${url}`);
      // The body is stored before the error, as a download that breaks off would leave a part.
      if (url.endsWith('/cut')) throw new Error('connection lost');
      // The last part of the address is the status, so `/404` answers 404.
      return { status: Number(url.split('/').pop()) };
    },
  };
  return phone;
});

import { downloadFile, writeBase64, writeText } from './files.ts';

const phone = jest.requireMock<{ disk: Map<string, string>; isFull: boolean }>('expo-file-system/legacy');
const { disk } = phone;
const index = 'file:///documents/trip-audio/index.json';

beforeEach(() => {
  disk.clear();
  phone.isFull = false;
});

test('if the disk is full, the old file stays complete and no other file is left', async () => {
  await writeText(index, 'old');
  phone.isFull = true;
  await expect(writeText(index, 'new content')).rejects.toThrow('No space left');
  await expect(writeBase64(index, 'bmV3')).rejects.toThrow('No space left');
  expect([...disk]).toEqual([[index, 'old']]);
});

test('two writes at once do not mix: the file has the complete content of one of them', async () => {
  // Both writes are under way together. With one shared temporary name, the second could overwrite
  // or move the text of the first.
  await Promise.all([writeText(index, 'first'), writeText(index, 'second')]);
  expect([...disk.keys()]).toEqual([index]);
  expect(['first', 'second']).toContain(disk.get(index));
});

test.each([
  [200, [[index, 'body of https://zuvo.test/200']]],
  [404, []], // The phone writes the body of a refusal, too.
  [304, []],
])('a download leaves a file only if the answer is 200: %i', async (status, left) => {
  expect(await downloadFile(`https://zuvo.test/${status}`, index)).toBe(status);
  expect([...disk]).toEqual(left);
});

test('a download that breaks off leaves no incomplete file', async () => {
  await expect(downloadFile('https://zuvo.test/cut', index)).rejects.toThrow('connection lost');
  expect(disk.size).toBe(0);
});
