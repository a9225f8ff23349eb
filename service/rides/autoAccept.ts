// "Tự nhận chuyến": the service accepts offers for drivers who have switched this on. It waits until the app has
// opened the offer: the app of a driver who carries a parcel opens none, and must get no ride.
import { accountById } from '../base/accounts.ts';
import { after } from '../base/clock.ts';
import type { Resource } from '../base/routes.ts';
import { driverOf } from '../drivers.ts';
import { type Offer, onOffer } from './offers.ts';
import { giveRide } from './taking.ts';

const AFTER_MS = 3_000;
const AGAIN_MS = 500;

export const autoAccept: Resource = {
  routes() {
    onOffer(acceptLater);
  },
};

function acceptLater(offer: Offer) {
  const driver = accountById(offer.driverId);
  const isForNow = offer.source === 'NEARBY' && offer.ride.scheduledAt === null;
  if (!driver || !isForNow || !driverOf(driver).autoAcceptEnabled) return;
  const accept = () => {
    if (offer.outcome !== 'OPEN') return;
    if (offer.isSeen) giveRide(offer.ride, driver);
    else after(AGAIN_MS, accept);
  };
  after(AFTER_MS, accept);
}
