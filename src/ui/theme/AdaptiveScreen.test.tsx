import { expect, test } from '@jest/globals';
import { adaptiveScreen } from './AdaptiveScreen';

const Wallet = () => null;

test('a navigator that wraps its screens at each draw does not mount them anew', () => {
  expect(adaptiveScreen(Wallet)).toBe(adaptiveScreen(Wallet, { bottomInset: true }));
  expect(adaptiveScreen(Wallet, { bottomInset: false })).toBe(adaptiveScreen(Wallet, { bottomInset: false }));
  expect(adaptiveScreen(Wallet, { bottomInset: false })).not.toBe(adaptiveScreen(Wallet));
});
