// For random tests: the server's side of riders' days. The token of an account is its id.
import { type Line, overTheLine, tell } from '@/core/api/poorLine';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import type { Ride, RideStatus } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { aRide } from '../record/testRides';

/** How a ride goes on. */
export const NEXT: Partial<Record<RideStatus, RideStatus>> = {
  SEARCHING: 'ACCEPTED',
  ACCEPTED: 'ARRIVED',
  ARRIVED: 'ON_RIDE',
  ON_RIDE: 'COMPLETED',
};

/** One ride at a time for each account. The phone hears of the rides of `signedIn`. */
export function startServer(line: Line, signedIn: () => string) {
  const rides: Ride[] = [];
  const byKey = new Map<unknown, Ride>();
  const openRideOf = (owner: string) =>
    rides.find(({ riderId, status }) => riderId === owner && isOpenRideStatus(status));

  const change = (ride: Ride, status: RideStatus, by?: string) => {
    Object.assign(ride, { status, cancelledBy: by, driverId: 'driver-1' });
    ride.statusHistory = [...(ride.statusHistory ?? []), { status }];
    tell(line, 'ride:updated', ride, () => ride.riderId === signedIn());
  };

  const server = scriptServer({});
  const answer = (call: string, how: (request: ReceivedRequest, owner: string) => ScriptedAnswer) => {
    const ownerOf = ({ headers }: ReceivedRequest) => String(headers.Authorization).replace('Bearer ', '');
    server.answer(
      call,
      overTheLine(line, (request) => how(request, ownerOf(request))),
    );
  };

  const book = (owner: string, key: unknown) => {
    const id = `${owner}-${rides.length}`;
    const ride = aRide({ id, riderId: owner, statusHistory: [{ status: 'SEARCHING' }] });
    rides.push(ride);
    byKey.set(key, ride);
    answer(`GET /rides/${id}`, () => ({ data: ride }));
    answer(`POST /rides/${id}/cancel`, () => {
      if (['SEARCHING', 'ACCEPTED', 'ARRIVED'].includes(ride.status)) change(ride, 'CANCELLED', 'RIDER');
      return { data: ride };
    });
  };
  answer('GET /rides/open', (_request, owner) => ({ data: openRideOf(owner) ?? null }));
  answer('GET /rides/create-result', ({ headers }) => {
    const ride = byKey.get(headers['Idempotency-Key']);
    return ride ? { data: { ride } } : { status: 404 };
  });
  answer('POST /rides/', ({ headers }, owner) => {
    const key = headers['Idempotency-Key'];
    if (!byKey.has(key) && openRideOf(owner)) return { status: 409 };
    if (!byKey.has(key)) book(owner, key);
    return { data: { ride: byKey.get(key) } };
  });
  return { rides, openRideOf, change, answer };
}
