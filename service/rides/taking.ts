// Giving a ride to a driver, and back to the search.
import type { Account } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { driverOf } from '../drivers.ts';
import { startSearch, stopSearch } from './dispatch.ts';
import { endOffersWithoutRoom } from './matching.ts';
import { closeOtherOffers, latestOffer, type Offer } from './offers.ts';
import { assign, type Ride, setStatus } from './ride.ts';
import { tellOfStep } from './rideNotices.ts';
import { announce } from './rideView.ts';

/** Gives the driver the ride that they were offered. Accepting it again changes nothing. */
export function acceptRide(driver: Account, ride: Ride) {
  if (ride.driverId === driver.id) return;
  const offer = latestOffer(driver.id, ride);
  if (ride.driverId !== null) refuse(409, 'Chuyến này đã có tài xế khác nhận.', 'RIDE_TAKEN');
  if (offer?.outcome !== 'OPEN') refuseOffer(offer);
  giveRide(ride, driver);
}

function refuseOffer(offer: Offer | null): never {
  if (offer?.outcome === 'EXPIRED') refuse(409, 'Đã hết thời gian nhận chuyến này.', 'OFFER_EXPIRED');
  refuse(409, 'Chuyến này không còn được gửi cho bạn.', 'OFFER_GONE');
}

export function giveRide(ride: Ride, driver: Account) {
  stopSearch(ride);
  assign(ride, driver.id);
  ride.driverLocation = driverOf(driver).position;
  ride.cancelReason = null; // set when a reservation has lost its former driver
  if (ride.status === 'RESERVED') {
    ride.scheduledPhase = 'OWNER_HELD';
  } else {
    ride.acceptedAt = timeText();
    setStatus(ride, 'ACCEPTED');
  }
  closeOtherOffers(ride, driver.id);
  announce(ride);
  tellOfStep(ride);
  endOffersWithoutRoom(driver.id);
}

/** Takes the ride from its driver and searches for another one. */
export function returnToSearch(ride: Ride) {
  const formerDriverId = ride.driverId;
  assign(ride, null);
  Object.assign(ride, { acceptedAt: null, arrivedAt: null, driverLocation: null, scheduledPhase: null });
  setStatus(ride, 'SEARCHING');
  announce(ride, formerDriverId);
  startSearch(ride, formerDriverId === null ? [] : [formerDriverId]);
}
