import { beforeEach, expect, jest, test } from '@jest/globals';
import * as pictures from '@/platform/pictures';
import { testDevice } from '@/platform/testDevice';
import { pickChatImage } from './pickChatImage';
import { isShareableFix } from './shareableFix';

beforeEach(() => testDevice.reset());

test.each([
  [{}, true],
  [{ accuracy: 200 }, true],
  [{ accuracy: 200.5 }, false],
  [{ accuracy: undefined }, false],
  [{ lat: 91 }, false],
  [{ lng: Number.NaN }, false],
  [{ sampledAt: 1_000_000 - 120_000 }, true],
  [{ sampledAt: 1_000_000 - 120_001 }, false],
  [{ sampledAt: 1_000_000 + 30_000 }, true],
  [{ sampledAt: 1_000_000 + 30_001 }, false],
])('a position with %j may be shared: %s', (change, expected) => {
  const fix = { lat: 10.77, lng: 106.69, accuracy: 12, sampledAt: 1_000_000, ...change };
  expect(isShareableFix(fix, 1_000_000)).toBe(expected);
});

test.each([
  [4_000, 3_000, 1_600, 1_200],
  [3_000, 4_000, 1_200, 1_600],
  [1_600, 1_200, 1_600, 1_200],
])('a photo of %i x %i is sent as %i x %i', async (width, height, sentWidth, sentHeight) => {
  testDevice.set('photo', { uri: 'memory:/photo.png', width, height });
  testDevice.set('pictureSize', { width, height });
  const encode = jest.spyOn(pictures, 'reencode');
  const scope = { signal: new AbortController().signal, shouldContinue: () => true };
  expect(await pickChatImage('library', scope)).toBe('memory:/photo.png#jpeg');
  expect(await encode.mock.results.at(-1)?.value).toMatchObject({ width: sentWidth, height: sentHeight });
});
