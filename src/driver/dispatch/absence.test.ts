import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { aRide } from '@/rides/record/testRides';
import { absenceSettled, setDriverOffline } from './absence';

const OFFLINE = 'PATCH /drivers/me/online';

test.each<[string, ScriptedAnswer, string[]]>([
  ['has no ride', { data: [aRide({ status: 'COMPLETED' })] }, [OFFLINE]],
  ['got a ride while away', { data: [aRide({ status: 'ACCEPTED' })] }, []],
  ['may have a ride', { status: 400 }, []],
])('a driver back after a long absence who %s', async (_story, rides, writes) => {
  setApiAuthToken('token');
  const server = scriptServer({ 'GET /rides/': rides, [OFFLINE]: { afterMs: 50, data: { isOnline: false } } });
  const settled = absenceSettled(); // the home may hear of the return first
  setDriverOffline();
  await settled;
  expect(server.calls()).toEqual(['GET /rides/', ...writes]);
});

test('the next driver on the phone is not set offline for the one before', async () => {
  setApiAuthToken('first');
  const server = scriptServer({ 'GET /rides/': { afterMs: 20, data: [] }, [OFFLINE]: { data: {} } });
  const settled = setDriverOffline();
  setTimeout(() => setApiAuthToken('second'), 5);
  await settled;
  expect(server.calls()).toEqual(['GET /rides/']);
});
