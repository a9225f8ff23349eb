import { expect, test } from '@jest/globals';
import { plainDigits } from './plainDigits';

test('digits of every script become 0–9, and nothing else changes', () => {
  const scripts = Intl.supportedValuesOf('numberingSystem').filter((script) => script !== 'hanidec'); // characters
  expect(scripts).toEqual(expect.arrayContaining(['arab', 'arabext', 'deva', 'fullwide', 'mathmono', 'thai']));
  for (const numberingSystem of scripts) {
    const written = new Intl.NumberFormat('en', { numberingSystem, useGrouping: false }).format(9876543210);
    expect(`${numberingSystem} ${plainDigits(written)}`).toBe(`${numberingSystem} 9876543210`);
  }
  expect(plainDigits('+٨٤ 912-٣٤٥,６ kg, m², Ⅷ, 五, 😀')).toBe('+84 912-345,6 kg, m², Ⅷ, 五, 😀');
});
