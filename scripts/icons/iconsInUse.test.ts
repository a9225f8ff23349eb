import { expect, test } from '@jest/globals';
import glyphs from '../../assets/fonts/AppIcons.json';
import { iconsInUse } from './iconsInUse.ts';

// The type check finds missing icons.
test('the icon font has no unused icons (`npm run icons` updates it)', () => {
  const icons = Object.keys(glyphs);
  expect(iconsInUse(icons)).toEqual(icons);
});
