// The cash that a driver has for advancing the value of goods, and how much of it is left.
import { z } from 'zod';
import type { CodDriverState } from '@/delivery/model/codRecords';
import { type Account, accountById, BIKE_DRIVER_PHONE, findAccount } from '../base/accounts.ts';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { deliveryCalls } from './calls.ts';
import { followOrders } from './changing.ts';
import { hasCod } from './codChanging.ts';
import { balanceOf, instructionsFor } from './codLedger.ts';
import { goodsOf } from './codView.ts';
import { ordersOf } from './order.ts';
import { mayCarry, mayUseCod, tellDriverState } from './rights.ts';

/**
 * Only what the driver declares is stored. The other fields of `CodDriverState` are computed from
 * their orders on each read, so they cannot go stale.
 */
type Budget = Pick<CodDriverState, 'enabled' | 'cashBudgetVnd'>;

/**
 * Stands in for drivers who have never declared a budget: they are offered no orders with cash.
 */
const NOTHING: Budget = { enabled: false, cashBudgetVnd: 0 };

const state = keep('codBudgets', () => ({
  budgets: new Map<string, Budget>(), // by driver
  told: new Map<string, string>(), // by driver: the state that their app was last told of
}));

/**
 * The budget is split into reserved money, which is still to be paid to senders, and outstanding
 * money, which was advanced and not yet recovered. With 5,000,000 and one order of 500,000,
 * 4,500,000 is available both before and after the advance. A budget lowered below what is already
 * in use gives 0, not a negative amount.
 */
function cashOf(driver: Account): CodDriverState {
  const { enabled, cashBudgetVnd } = state.budgets.get(driver.id) ?? NOTHING;
  const orders = ordersOf(driver.id).filter(hasCod);
  const reservedVnd = sum(orders.map((order) => instructionsFor(order.cod, goodsOf(order)).pickup.paySenderVnd));
  const outstandingVnd = sum(orders.map(({ cod }) => balanceOf(cod).outstandingVnd));
  return {
    eligible: mayCarry(driver) && mayUseCod(driver),
    enabled,
    cashBudgetVnd,
    reservedVnd,
    availableCashVnd: Math.max(0, cashBudgetVnd - reservedVnd - outstandingVnd),
    outstandingVnd,
    issueOpen: orders.some(({ cod }) => cod.issueOpen),
  };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** Whether an order of this value may be offered to the driver. */
export function canAdvance(driver: Account, amountVnd: number) {
  // One order with an unclear case blocks all new offers with cash, however much is left. An
  // amount equal to the available cash is allowed.
  const { eligible, enabled, availableCashVnd, issueOpen } = cashOf(driver);
  return eligible && enabled && !issueOpen && availableCashVnd >= amountVnd;
}

// Runs at each change of any order, so it compares the driver's state with the one last told and
// sends an event only if they differ. Drivers without a budget entry are not visited.
followOrders(() => {
  for (const driverId of state.budgets.keys()) {
    const driver = accountById(driverId);
    const cash = driver && JSON.stringify(cashOf(driver));
    if (!cash || state.told.get(driverId) === cash) continue;
    state.told.set(driverId, cash);
    sendEvent(driver, 'delivery:driverState');
  }
});

export const codBudget: Resource = {
  /** The first driver has cash to advance. */
  seed() {
    const driver = findAccount('driver', BIKE_DRIVER_PHONE);
    if (driver) state.budgets.set(driver.id, { enabled: true, cashBudgetVnd: 5_000_000 });
  },

  routes(routes) {
    const { driver } = deliveryCalls(routes);

    driver.get('/deliveries/driver/cod', {}, ({ account }) => cashOf(account));

    const budget = z.strictObject({ enabled: z.boolean(), cashBudgetVnd: vnd.min(0).max(100_000_000) });
    driver.patch('/deliveries/driver/cod', { body: budget }, ({ account, body }) => {
      // Eligibility is checked only for switching on, so a driver who has lost it can still switch
      // off.
      if (body.enabled && !cashOf(account).eligible) refuse(403, 'Bạn chưa được mở quyền nhận đơn thu hộ tiền hàng.');
      state.budgets.set(account.id, body);
      // Comes after the budget is stored, so an app that reads its state on this event gets the
      // new one.
      tellDriverState(account);
      return body;
    });
  },
};
