// The riders that a driver knows, and which of their open rides the driver has or may take.
import { type Account, accountById, allAccounts } from './base/accounts.ts';
import { timeText } from './base/clock.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { driverOf } from './drivers.ts';
import { offerTo as offerSearchingRide } from './rides/dispatch.ts';
import { canTake } from './rides/matching.ts';
import { latestOffer, type Offer, openOffersTo } from './rides/offers.ts';
import { openRidesOf, type Ride, ridesOf } from './rides/ride.ts';
import { awaitsEligibility } from './rides/rideView.ts';
import { inviteTo } from './rides/schedule.ts';

export const customersBoard: Resource = {
  routes({ driver }) {
    // Riders with an open ride come first. The sort is stable, so within both groups the order
    // from customersOf remains.
    driver.get('/drivers/me/customers', {}, ({ account }) =>
      customersOf(account)
        .map((rider) => {
          const ride = openRidesOf(rider.id).at(-1);
          return {
            id: rider.id,
            rider: { id: rider.id, name: rider.name, phone: rider.phone },
            activeRide: ride ? rideOnBoard(account, ride) : null,
          };
        })
        .sort((a, b) => Number(b.activeRide !== null) - Number(a.activeRide !== null)),
    );

    driver.post('/drivers/me/customers/:riderId/focus-offer', {}, ({ account, params }) => {
      // Picks the ride the same way as the list above, the last open one, so that a tap acts on
      // the ride the driver was shown.
      const ride = openRidesOf(params.riderId).at(-1);
      if (!ride) refuse(409, 'Chuyến này không còn nữa.', 'OFFER_GONE');
      // An offer that is still open is reused, so tapping again returns the same offer and does
      // not create another.
      const offer = liveOffer(account, ride) ?? offerNow(account, ride);
      return { rideId: ride.id, offerId: offer.id, offerExpiresAt: timeText(offer.expiresAt) };
    });
  },
};

/** The riders whose ride this driver is offered, whom they have driven, or who registered with their code. */
function customersOf(driver: Account): Account[] {
  const asking = openOffersTo(driver.id).map(({ ride }) => ride);
  // Rides are kept only if this account is their driver, whatever other rides ridesOf returns for
  // it.
  const driven = ridesOf(driver.id).filter((ride) => ride.driverId === driver.id);
  const invited = allAccounts().filter(({ role, referrerId }) => role === 'rider' && referrerId === driver.id);
  // A Set keeps the first place of an id. A rider who is asking now and was also invited appears
  // once, among those asking.
  const ids = new Set([...[...asking, ...driven].map((ride) => ride.riderId), ...invited.map((rider) => rider.id)]);
  // An id whose account can no longer be found yields null and drops out of the list.
  return [...ids].map(accountById).filter((rider) => rider !== null);
}

function rideOnBoard(driver: Account, ride: Ride) {
  // The latest offer is shown even when it is no longer open, so offerId alone does not mean that
  // it can be accepted: offerLive tells.
  const offer = latestOffer(driver.id, ride);
  return {
    id: ride.id,
    status: ride.status,
    driverId: ride.driverId,
    scheduledAt: ride.scheduledAt,
    scheduledEligibilityWaiting: awaitsEligibility(ride),
    tapMode: tapMode(driver, ride),
    offerId: offer?.id ?? null,
    offerLive: offer?.outcome === 'OPEN',
    offerExpiresAt: offer ? timeText(offer.expiresAt) : null,
  };
}

/**
 * The driver's own ride gives 'scheduled' while RESERVED and 'trip' otherwise. A ride without a
 * driver gives 'offer' if this driver can take it. Anything else, such as a ride of another
 * driver, gives null.
 */
function tapMode(driver: Account, ride: Ride) {
  if (ride.driverId === driver.id) return ride.status === 'RESERVED' ? 'scheduled' : 'trip';
  return ride.driverId === null && canTake(driverOf(driver), ride) ? 'offer' : null;
}

function liveOffer(driver: Account, ride: Ride): Offer | null {
  const offer = latestOffer(driver.id, ride);
  return offer?.outcome === 'OPEN' ? offer : null;
}

/**
 * Called when no open offer exists. The checks are repeated because the ride may have changed
 * since the list was loaded, and a taken ride is reported before an unsuitable vehicle.
 */
function offerNow(driver: Account, ride: Ride): Offer {
  if (ride.driverId !== null) refuse(409, 'Chuyến này đã có tài xế khác nhận.', 'RIDE_TAKEN');
  if (!canTake(driverOf(driver), ride)) refuse(409, 'Xe của bạn không khớp loại chuyến.', 'VEHICLE_INCOMPATIBLE');
  // A RESERVED ride goes through the schedule's invitation, other open rides through dispatch.
  // Either may yield no offer, which the driver sees as OFFER_GONE.
  const offer = ride.status === 'RESERVED' ? inviteTo(ride, driver) : offerSearchingRide(ride, driver);
  return offer ?? refuse(409, 'Chuyến này không còn nữa.', 'OFFER_GONE');
}
