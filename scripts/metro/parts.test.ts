import { globSync, readFileSync } from 'node:fs';
import { expect, test } from '@jest/globals';
import { OF_ONE_ROLE } from './parts.cjs';

const stacks = globSync('src/{app/navigation,auth}/*{Stack,Tabs,Screens}.tsx');

// Browsers hold both roles, so that only a phone would show it.
test.each([
  ['rider', 'Driver', OF_ONE_ROLE.driver],
  ['driver', 'Rider', OF_ONE_ROLE.rider],
])("no screen of the %s's app is left out of its build", (_, otherRole, leftOut) => {
  const own = stacks.filter((file) => !file.includes(`/${otherRole}`));
  expect(own.length).toBeGreaterThan(3);
  const shown = own.flatMap((file) => readFileSync(file, 'utf8').match(/\w+(Screen|Page)\b/g) ?? []);
  expect(leftOut.filter((name: string) => shown.includes(name))).toEqual([]);
});
