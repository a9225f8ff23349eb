import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { absenceSettled, endAvailability, setDriverOffline } from './absence';

const OFFLINE = 'PATCH /drivers/me/online';

const READS = ['GET /rides/', 'GET /drivers/me/offers'];
const NO_RIDE = { data: [aRide({ status: 'COMPLETED' })] };
const offered = (offer: Partial<Ride>) => ({ data: { offers: [aRide(offer)] } });
const NO_OFFER = { data: { offers: [] } };

test.each<[string, ScriptedAnswer, ScriptedAnswer, string[]]>([
  ['has no ride', NO_RIDE, NO_OFFER, [OFFLINE]],
  ['got a ride while away', { data: [aRide({ status: 'ACCEPTED' })] }, NO_OFFER, []],
  ['may have a ride', { status: 400 }, NO_OFFER, []],
  ['gets no list of rides', { data: '' }, NO_OFFER, []],
  ['comes for an offer', NO_RIDE, offered({}), []],
  ['comes too late for one', NO_RIDE, offered({ activityStatus: 'EXPIRED' }), [OFFLINE]],
  [
    'is invited to a ride of tomorrow',
    NO_RIDE,
    offered({ status: 'RESERVED', source: 'OWNER', offerId: 'o' }),
    [OFFLINE],
  ],
  ['may have an offer', NO_RIDE, { status: 400 }, []],
  ['gets no list of offers', NO_RIDE, { data: null }, []],
  ['gets a record without offers', NO_RIDE, { data: {} }, [OFFLINE]],
])('a driver back after a long absence who %s', async (_story, rides, offers, writes) => {
  setApiAuthToken('token');
  const server = scriptServer({
    [READS[0]]: rides,
    [READS[1]]: offers,
    [OFFLINE]: { afterMs: 50, data: { isOnline: false } },
  });
  const settled = absenceSettled(); // the home may ask before the absence is known
  setDriverOffline();
  await settled;
  expect(server.calls()).toEqual([...READS, ...writes]);
});

test('the next driver on the phone is not set offline for the one before', async () => {
  setApiAuthToken('first');
  const server = scriptServer({ [READS[0]]: { afterMs: 20, data: [] }, [READS[1]]: NO_OFFER, [OFFLINE]: { data: {} } });
  const settled = setDriverOffline();
  setTimeout(() => setApiAuthToken('second'), 5);
  await settled;
  expect(server.calls()).toEqual(READS);
});

test.each([
  ['is sent again if its answer was lost', 'same', 2],
  ['is not sent again for the next driver on the phone', 'next', 1],
] as const)('"offline" at the sign-out %s', async (_story, tokenAfterwards, times) => {
  setApiAuthToken('same');
  const lose = () => {
    setApiAuthToken(tokenAfterwards);
    return 'lost' as const;
  };
  const server = scriptServer({ [OFFLINE]: [lose, { data: { isOnline: false } }] });
  await endAvailability();
  expect(server.calls()).toEqual(Array(times).fill(OFFLINE));
});
