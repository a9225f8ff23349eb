// Reading orders and runs.
import { z } from 'zod';
import { onePage } from '../base/pages.ts';
import type { Resource } from '../base/routes.ts';
import { deliveryCalls } from './calls.ts';
import { isOpen, openOrdersOf, orderOf, ordersOf } from './order.ts';
import { orderFor, runFor } from './orderView.ts';
import { openRunOf } from './run.ts';

/**
 * Answers the apps' questions about deliveries without changing anything: each route picks orders
 * or a run by the caller's account and passes them through `orderFor` or `runFor`.
 */
const PAGE_SIZE = 10;

export const deliveryReading: Resource = {
  routes(routes) {
    const { signedIn, rider, driver } = deliveryCalls(routes);

    rider.get('/deliveries/open', {}, ({ account }) => {
      // With several open orders, only the latest is returned.
      const [order] = openOrdersOf(account.id);
      return order ? orderFor(order) : null;
    });

    const page = z.strictObject({ cursor: z.string().optional() });
    signedIn.get('/deliveries/history', { query: page }, ({ account, query: { cursor } }) => {
      // Open orders are dropped before paging, so they take up no places on a page.
      const past = ordersOf(account.id).filter((order) => !isOpen(order));
      const { items, nextCursor } = onePage(past, { take: PAGE_SIZE, cursor });
      return { items: items.map(orderFor), nextCursor };
    });

    driver.get('/deliveries/driver/run', {}, ({ account }) => {
      const run = openRunOf(account.id);
      return run && runFor(run);
    });

    // `orderOf` refuses a stranger's order with the same 404 as an unknown id.
    signedIn.get('/deliveries/:id', {}, ({ account, params }) => orderFor(orderOf(account, params.id)));
  },
};
