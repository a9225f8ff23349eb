// Drivers collect the whole fee in cash. The operator's share is taken from their wallet.
import { timeText } from '../base/clock.ts';
import { bookOnDriver } from '../wallets.ts';
import { sharesOf } from './fees.ts';
import type { Order } from './order.ts';

const ENDS_OF_WORK = ['DELIVERED', 'RETURNED'];

/** Books the shares of the fee if the order's state requires it and they have not been booked yet. */
export function settle(order: Order) {
  const { driverId, status, feeVnd, cashCollectedAt, cashRefundedAt, settledAt, settlementReversedAt } = order;
  if (driverId === null || cashCollectedAt === null) return;
  const { platformFeeVnd, taxVnd } = sharesOf(feeVnd);
  const description = `Đơn giao đến ${order.dropoff.address}`;
  if (settledAt === null) {
    if (!ENDS_OF_WORK.includes(status) || cashRefundedAt !== null) return;
    order.settledAt = timeText();
    bookOnDriver(driverId, 'FEE_DEDUCTION', -(platformFeeVnd + taxVnd), description);
  } else if (cashRefundedAt !== null && settlementReversedAt === null) {
    order.settlementReversedAt = cashRefundedAt;
    bookOnDriver(driverId, 'ADMIN_ADJUST', platformFeeVnd + taxVnd, description);
  }
}

/** What the driver has earned with the order, or null if that has not been booked yet. */
export const settlementOf = ({ settledAt, settlementReversedAt, feeVnd }: Order) =>
  settledAt === null
    ? null
    : { driverNetVnd: sharesOf(feeVnd).driverNetVnd, grossVnd: feeVnd, reversedAt: settlementReversedAt };
