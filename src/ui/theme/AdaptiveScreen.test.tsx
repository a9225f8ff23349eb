import { expect, test } from '@jest/globals';
import { adaptiveScreen } from './AdaptiveScreen';

const Wallet = () => null;

test('a navigator that wraps its screens at each render does not mount them again', () => {
  expect(adaptiveScreen(Wallet)).toBe(adaptiveScreen(Wallet, { bottomInset: true }));
  expect(adaptiveScreen(Wallet, { bottomInset: false })).toBe(adaptiveScreen(Wallet, { bottomInset: false }));
  expect(adaptiveScreen(Wallet, { bottomInset: false })).not.toBe(adaptiveScreen(Wallet));
});
