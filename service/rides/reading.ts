// Reading rides: the open one, lists, history.
import { z } from 'zod';
import type { Ride as RideAnswer } from '@/rides/record/ride';
import { formatRideCode } from '../../src/rides/record/rideCode.ts';
import { RIDER_OPEN_STATUSES } from '../../src/rides/record/rideStatus.ts';
import type { Account } from '../base/accounts.ts';
import { time } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { latestOffer, offerFor } from './offers.ts';
import { findRide, isInvolved, isOpen, isParty, openRidesOf, type Ride, ridesOf } from './ride.ts';
import { rideFor } from './rideView.ts';

const RECENT = 50;

/**
 * Query values arrive as text, so take is coerced: "20" becomes 20. It has no default and must be
 * sent.
 */
const historyQuery = z.strictObject({
  take: z.coerce.number().int().positive().max(100),
  cursor: z.string().optional(),
  filter: z.enum(['ALL', 'SCHEDULED_OPEN', 'IN_PROGRESS']).default('ALL'),
  from: time.optional(),
  to: time.optional(),
});

export const rideReading: Resource = {
  routes({ signedIn, rider }) {
    rider.get('/rides/open', {}, ({ account }) => {
      // Sorting in place is harmless, because openRidesOf builds a new array for each call.
      const [first] = openRidesOf(account.id).sort(nextFirst);
      return first ? rideFor(account, first) : null;
    });

    signedIn.get('/rides/', {}, ({ account }) => {
      const open = openRidesOf(account.id).sort(nextFirst);
      // Drops finished rides in which the account had a part but is neither the rider nor the
      // present driver, such as those a driver was only offered.
      const over = ridesOf(account.id).filter((ride) => !isOpen(ride) && isParty(account, ride));
      // Open rides come first, so the limit cuts off the oldest finished ones before them. ridesOf
      // lists the latest last, hence the reversal.
      return [...open, ...over.reverse()].slice(0, RECENT).map((ride) => rideFor(account, ride));
    });

    signedIn.get('/rides/history', { query: historyQuery }, ({ account, query }) => {
      const all = ridesOf(account.id).sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
      // The page starts behind the cursor's ride. It is looked up before filtering, so it works
      // even if that ride no longer fits the filter. An unknown cursor gives -1 + 1 = 0, the first
      // page again.
      const start = query.cursor === undefined ? 0 : all.findIndex((ride) => ride.id === query.cursor) + 1;
      const wanted = all.slice(start).filter((ride) => isWanted(ride, query));
      const page = wanted.slice(0, query.take);
      // With 25 wanted rides and a take of 10, the cursor is the id of the tenth; when 5 are left,
      // it is null. An empty page means that nothing was wanted, so its last ride is not read.
      return {
        rides: page.map((ride) => rideAsListed(account, ride)),
        nextCursor: wanted.length > page.length ? page[page.length - 1].id : null,
      };
    });

    signedIn.get('/rides/lookup', { query: z.strictObject({ code: z.string().length(8) }) }, ({ account, query }) => {
      const code = `#${query.code.toUpperCase()}`;
      const ride = ridesOf(account.id).find((own) => formatRideCode(own.id) === code);
      return ride && isParty(account, ride) ? rideFor(account, ride) : refuse(404, 'Không tìm thấy chuyến đi.');
    });

    signedIn.get('/rides/:id', {}, ({ account, params }) => {
      const ride = findRide(params.id);
      // isInvolved is wider than isParty: it also admits a driver who no longer has the ride.
      if (!ride || !isInvolved(account.id, ride)) refuse(404, 'Không tìm thấy chuyến đi.');
      const offer = latestOffer(account.id, ride);
      // Reading has an effect here: opening the ride marks the caller's latest offer as seen.
      if (offer) offer.isSeen = true;
      return rideAsListed(account, ride);
    });
  },
};

/** Drivers also see rides that they were only offered, with the outcome of the offer. */
function rideAsListed(account: Account, ride: Ride): RideAnswer {
  // The parties get the ride itself. Someone else without an offer falls back to the ride as well.
  const offer = isParty(account, ride) ? null : latestOffer(account.id, ride);
  return offer ? offerFor(account, offer) : rideFor(account, ride);
}

function isWanted(ride: Ride, { filter, from, to }: z.infer<typeof historyQuery>) {
  // A reservation counts by its pickup time: booked on Monday for Friday, it is found under
  // Friday, though the history still sorts it by Monday. The range includes from and excludes to.
  const at = ride.scheduledAt ?? ride.createdAt;
  if ((from && at < from) || (to && at >= to)) return false;
  if (filter === 'SCHEDULED_OPEN') return ride.status === 'RESERVED';
  // IN_PROGRESS takes in rides that are still searching for a driver, but no reservations.
  return filter === 'ALL' || (isOpen(ride) && ride.status !== 'RESERVED');
}

/** Sorts the ride that has got furthest to the front, and reservations by their time. */
const nextFirst = (a: Ride, b: Ride) => progress(b) - progress(a) || reservedFor(a) - reservedFor(b);

/**
 * The sort relies on the list running from early to late steps. A status missing from it gives -1
 * and goes last.
 */
const progress = ({ status }: Ride) => RIDER_OPEN_STATUSES.indexOf(status);

/**
 * Other rides give 0, so two with equal progress keep the order in which they were listed.
 */
const reservedFor = ({ status, scheduledAt }: Ride) =>
  status === 'RESERVED' && scheduledAt ? Date.parse(scheduledAt) : 0;
