// Going online and offline, the driver's position, and the rides that are offered to them.
import { z } from 'zod';
import type { LatLng } from '../src/core/geo/geoMath.ts';
import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import type { Account } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { position, time } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';
import { isOpen } from './deliveries/order.ts';
import { reportCarrierPosition } from './deliveries/positions.ts';
import { openRunOf, ordersOn } from './deliveries/run.ts';
import { driverOf, eligibilityOf } from './drivers.ts';
import { offerFor, openOffersTo } from './rides/offers.ts';
import { keepTravelFixes, reportDriverPosition } from './rides/positions.ts';
import { findRide } from './rides/ride.ts';
import { driverHasTime } from './rides/schedule.ts';

/**
 * Going online may carry a position, but must say whether the app is resuming by itself. Going
 * offline accepts no other parts.
 */
const online = z.discriminatedUnion('isOnline', [
  z.strictObject({ isOnline: z.literal(false) }),
  z.strictObject({
    isOnline: z.literal(true),
    lat: position.lat.optional(),
    lng: position.lng.optional(),
    resumeAfterDisconnect: z.boolean(),
    seenAdminForcedOfflineAt: time.optional(),
  }),
]);

const measured = { accuracy: z.number().nonnegative().optional(), sampledAt: z.number().optional() };
/**
 * One report can serve a ride and a parcel run at once, so the ids of both are optional. At most
 * 30 travel fixes fit in a report.
 */
const report = z.strictObject({
  ...position,
  ...measured,
  shareWithRider: z.boolean(),
  rideId: z.string().optional(),
  travelFixes: z
    .array(z.strictObject({ ...position, accuracy: z.number(), sampledAt: z.number() }))
    .max(30)
    .optional(),
  deliveryRunId: z.string().optional(),
  deliveryId: z.string().optional(),
});

/** Where drivers were when their day began. */
const state = keep('dailyLocations', () => ({ days: new Map<string, { lat: number; lng: number }>() }));

export const driverAvailability: Resource = {
  routes({ driver }) {
    driver.patch('/drivers/me/online', { body: online }, ({ account, body }) => {
      const record = driverOf(account);
      if (body.isOnline) {
        // Must run before the lines below: it compares the time of the forced offline, which is
        // then cleared. A refusal leaves the record unchanged.
        checkMayGoOnline(account, body);
        record.isOnline = true;
        record.adminForcedOfflineAt = null;
        const { lat, lng } = body;
        // The position is replaced only when both coordinates were sent; otherwise the last known
        // one stays.
        if (lat !== undefined && lng !== undefined) record.position = { lat, lng, observedAt: timeText() };
        driverHasTime(account.id);
      } else if (record.isOnline) {
        // Runs only on a real change, so repeating the request while offline does not move
        // lastOfflineAt. Open offers lapse here, as the driver no longer takes rides.
        record.isOnline = false;
        record.lastOfflineAt = timeText();
        for (const offer of openOffersTo(account.id)) offer.lapse();
      }
      return {
        isOnline: record.isOnline,
        autoAcceptEnabled: record.autoAcceptEnabled,
        offers: record.isOnline ? offersFor(account) : [],
      };
    });

    driver.get('/drivers/me/offers', {}, ({ account }) => ({ offers: offersFor(account) }));

    driver.patch('/drivers/me/location', { body: report }, ({ account, body }) => {
      const { lat, lng, sampledAt = now() } = body;
      // Not from the future: all later positions would then look older.
      const place = { lat, lng, observedAt: timeText(Math.min(sampledAt, now())) };
      driverOf(account).position = place;
      // The two answers have different keys, so merging them loses nothing. A report without ride
      // or parcel ids is answered with an empty object.
      return { ...reportToRide(account, place, body), ...reportToParcels(account, place, body) };
    });

    driver.post(
      '/drivers/me/daily-location',
      { body: z.strictObject({ ...position, capturedAt: time }) },
      ({ account, body: { lat, lng, capturedAt } }) => {
        // The day follows Vietnam's clock, seven hours ahead of UTC: a capture at 18:00 UTC on 1
        // May belongs to 2 May.
        const day = vietnamDateKey(Date.parse(capturedAt));
        const key = `${account.id} ${day}`;
        // The first position of a day wins. Later ones are answered as saved too, but do not
        // replace it.
        if (!state.days.has(key)) state.days.set(key, { lat, lng });
        return { saved: true, day };
      },
    );
  },
};

type Place = LatLng & { observedAt: string };
type Report = z.infer<typeof report>;

function reportToRide(account: Account, place: Place, { rideId, shareWithRider, travelFixes }: Report) {
  if (rideId === undefined) return {};
  const ride = findRide(rideId);
  // An unknown ride has no driver to compare and so counts as not theirs.
  const isTheirs = ride?.driverId === account.id;
  if (isTheirs && shareWithRider) reportDriverPosition(ride, place);
  // Tracking is mentioned only to an app that sent fixes. The position was already passed on
  // above, independently of them.
  if (travelFixes === undefined) return {};
  // Fixes count only from the start of the ride until the arrival at the drop-off is settled. In
  // other states, or for another driver's ride, the app is told that tracking is off and nothing
  // is kept.
  if (!isTheirs || !(ride.status === 'ON_RIDE' || ride.status === 'ARRIVED_DROPOFF')) {
    return { travelTrackingActive: false };
  }
  // An empty list still reports active tracking, but without an acknowledged time.
  keepTravelFixes(ride, travelFixes);
  // Not the time of `place`: the app forgets everything up to this time, and must keep the fixes it has not sent yet.
  return { travelTrackingActive: true, travelAcknowledgedAt: travelFixes.at(-1)?.sampledAt };
}

/** A driver who carries a parcel and a rider at once sends positions for the ride. They count for the parcel, too. */
function reportToParcels({ id }: Account, place: Place, { rideId, shareWithRider, ...report }: Report) {
  const { deliveryRunId, deliveryId } = report;
  const run = openRunOf(id);
  // The run is matched by its own id or by one of its orders, which must still be open. Without an
  // open run, nothing is under way.
  const isUnderWay =
    run !== null &&
    (deliveryRunId === run.id || ordersOn(run).some((order) => order.id === deliveryId && isOpen(order)));
  const isOnRide = rideId !== undefined && findRide(rideId)?.driverId === id;
  if (shareWithRider && (isUnderWay || isOnRide)) reportCarrierPosition(id, place);
  // Tells only about the parcel run. A position that was passed on because of the ride alone does
  // not make it active, and a report without parcel ids gets no such key.
  return deliveryRunId === undefined && deliveryId === undefined ? {} : { deliveryTrackingActive: isUnderWay };
}

const offersFor = (account: Account) => openOffersTo(account.id).map((offer) => offerFor(account, offer));

function checkMayGoOnline(
  account: Account,
  {
    resumeAfterDisconnect,
    seenAdminForcedOfflineAt,
  }: { resumeAfterDisconnect: boolean; seenAdminForcedOfflineAt?: string },
) {
  const record = driverOf(account);
  const { adminForcedOfflineAt } = record;
  // After a forced offline, the app cannot resume by itself. The driver can, but only if the app
  // returns the exact time of that event: a missing or older time is refused, so a newer forced
  // offline cannot be skipped unseen.
  if (adminForcedOfflineAt && (resumeAfterDisconnect || seenAdminForcedOfflineAt !== adminForcedOfflineAt)) {
    refuse(409, 'Tổng đài đã tắt nhận chuyến của bạn. Vui lòng bật lại khi sẵn sàng.', 'DRIVER_FORCED_OFFLINE');
  }
  // A refusal stored on the record comes before the general eligibility, so its error and code are
  // the ones the driver sees when both apply.
  const { onlineRefusal } = record;
  if (onlineRefusal) refuse(409, onlineRefusal.error, onlineRefusal.code);
  const { canReceiveRides, code, message } = eligibilityOf(record);
  // Falls back to a general text when the eligibility gives no message.
  if (!canReceiveRides) refuse(409, message ?? 'Bạn chưa thể nhận chuyến.', code ?? undefined);
}
