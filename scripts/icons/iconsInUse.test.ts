import { expect, test } from '@jest/globals';
import glyphs from '../../assets/fonts/AppIcons.json';
import { iconsInUse } from './iconsInUse.ts';

// A missing icon is a type error already.
test('the icon font holds no icon that the code has stopped using (`npm run icons` cuts it anew)', () => {
  const icons = Object.keys(glyphs);
  expect(iconsInUse(icons)).toEqual(icons);
});
