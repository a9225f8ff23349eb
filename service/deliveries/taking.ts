// The calls by which drivers read, accept and decline offers of parcels.
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { driverOf } from '../drivers.ts';
import { deliveryCalls } from './calls.ts';
import { changeOrder } from './changing.ts';
import { joinRun } from './joining.ts';
import { closeOffer, findOffer, matchOrders, offerFor, openOffersTo, skipOffer } from './offers.ts';
import { findOrder, type Order } from './order.ts';
import { orderFor } from './orderView.ts';
import { mayCarry, switchDeliveries, takesDeliveries } from './rights.ts';
import { openRunOf, startRun } from './run.ts';

export const deliveryTaking: Resource = {
  routes(routes) {
    const { driver } = deliveryCalls(routes);

    driver.get('/deliveries/driver/state', {}, ({ account }) => {
      const eligible = mayCarry(account);
      // Must run before openOffersTo, so that offers made by this matching are already in the
      // answer.
      matchOrders(); // the driver may be new, or have another vehicle than before
      return { eligible, enabled: takesDeliveries(account), offers: openOffersTo(account.id).map(offerFor) };
    });

    // Strict, so a body with any other key is refused.
    const ownSwitch = z.strictObject({ enabled: z.boolean() });
    driver.patch('/deliveries/driver/state', { body: ownSwitch }, ({ account, body: { enabled } }) => {
      // Switching on needs the right to carry parcels; switching off is possible without it.
      if (enabled && !mayCarry(account)) refuse(403, 'Nhận giao hàng dành cho tài xế xe máy đã được mở quyền.');
      switchDeliveries(account, enabled);
      return { enabled };
    });

    driver.post('/deliveries/offers/:offerId/accept', {}, ({ account, params }) => {
      const offer = findOffer(params.offerId);
      // An offer to another driver is treated like one that does not exist, and both get the same
      // refusal.
      const order = offer?.driverId === account.id ? findOrder(offer.orderId) : null;
      if (!offer || !order) refuse(409, 'Đơn này không còn được gửi cho bạn.');
      // Stands before the checks of the outcome: if the first answer was lost, the driver sends
      // the call again, and by then the offer is ACCEPTED. The order is returned instead of a
      // refusal.
      if (order.driverId === account.id) return orderFor(order);
      // Asked before the outcome, so that a driver who was too late reads that somebody else has
      // the order, whatever has become of the offer.
      if (order.driverId !== null) refuse(409, 'Đơn này đã có tài xế khác nhận.');
      if (offer.outcome === 'EXPIRED') refuse(409, 'Đã hết thời gian nhận đơn này.');
      if (offer.outcome !== 'OPEN') refuse(409, 'Đơn này không còn được gửi cho bạn.');
      closeOffer(offer, 'ACCEPTED');
      giveOrder(order, account);
      return orderFor(order);
    });

    driver.post('/deliveries/offers/:offerId/skip', {}, ({ account, params }) => {
      const offer = findOffer(params.offerId);
      // A second skip, or a skip of an offer that has expired, is no error. It changes nothing and
      // answers with skipped: false.
      const isOpen = offer?.driverId === account.id && offer.outcome === 'OPEN';
      if (isOpen) skipOffer(offer);
      return { skipped: isOpen };
    });
  },
};

/** Gives the order to the driver. It joins the driver's open run, or starts a new one. */
export function giveOrder(order: Order, driver: Account) {
  // A run whose stops are all completed or cancelled does not count as open, so the next order
  // after it begins a new run.
  const underWay = openRunOf(driver.id);
  if (underWay) joinRun(underWay, order);
  // startRun is called only without an open run. Either way the run exists before the order gets
  // its id.
  const { id: runId } = underWay ?? startRun(order, driver.id);
  const { position: driverLocation } = driverOf(driver);
  // Comes last because it needs the run's id. Status, driver, run and the driver's present
  // position go into the order in one change.
  changeOrder(order, { status: 'ACCEPTED', driverId: driver.id, runId, driverLocation });
}
