/*
 * Renders the component against a replaced `fetch` and checks which address its `Image` ends up
 * with. A picture that cannot be shown is played by firing `error` by hand, after which the source
 * is read again.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { mediaUrl } from './mediaSources';
import { PublicAssetImage } from './PublicAssetImage';

const FALLBACK = { uri: 'built-in.png' };
const address = mediaUrl('/uploads/vehicle-catalog/car.png');
const realFetch = global.fetch;

// Answers each request with a ten-byte body of type PNG and echoes the requested address, as an
// answer without a redirect would.
beforeEach(() => {
  global.fetch = async (url) =>
    ({
      url,
      status: 200,
      headers: new Headers({ 'Content-Type': 'image/png' }),
      arrayBuffer: async () => new ArrayBuffer(10),
    }) as Response;
});
afterEach(() => {
  global.fetch = realFetch;
});

const image = () => screen.container.queryAll(({ type }) => type === 'Image')[0];
/**
 * `source` may be one object or an array; `flat` turns both into a list.
 */
const shown = () => [image().props.source].flat()[0]?.uri;

test('if a cached picture cannot be shown, the network is tried, and after that the built-in picture', async () => {
  const onError = jest.fn();
  const view = await render(<PublicAssetImage source={{ uri: address }} fallbackSource={FALLBACK} onError={onError} />);
  await waitFor(() => expect(shown()).toMatch(/\.img$/));

  // Each error moves one step on: kept file, network address, built-in picture.
  await fireEvent(image(), 'error', {});
  expect(shown()).toBe(address);
  await fireEvent(image(), 'error', {});
  expect(shown()).toBe(FALLBACK.uri);
  expect(onError).toHaveBeenCalledTimes(2);

  const other = address.replace('car', 'bike'); // another picture is tried from the cache again
  await view.rerender(<PublicAssetImage source={{ uri: other }} fallbackSource={FALLBACK} />);
  await waitFor(() => expect(shown()).toMatch(/\.img$/));
});

test('private pictures and those of other servers are not cached', async () => {
  const headers = { Authorization: 'Bearer secret' };
  // The first source is refused for its headers although its address is public, the second for its
  // origin.
  for (const source of [{ uri: address, headers }, { uri: 'https://elsewhere.example/car.png' }]) {
    await render(<PublicAssetImage source={source} fallbackSource={FALLBACK} />);
    expect(shown()).toBe(source.uri);
  }
});
