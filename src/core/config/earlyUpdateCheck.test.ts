import { expect, test } from '@jest/globals';
import { scriptServer } from '../api/scriptedServer';
import { askForUpdatesEarly, isClearedEarly, takeEarlyUpdateAnswer } from './earlyUpdateCheck';

test('a server that answers with nothing locks nobody out', async () => {
  scriptServer({ 'GET /platform/app-update-config': { data: null } });
  askForUpdatesEarly();
  await new Promise(setImmediate);
  expect(isClearedEarly('rider')).toBe(false);
  expect(await takeEarlyUpdateAnswer()).toBeNull();
});
