// The one way to change an order's money.
import type { Account } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import { changeOrder } from './changing.ts';
import type { Ledger } from './codLedger.ts';
import { type Order, orderOf } from './order.ts';

export type CodOrder = Order & { cod: Ledger };

export const hasCod = (order: Order): order is CodOrder => order.cod !== null;

/** The order, if the caller booked or carries it and the driver advances its value. */
export function codOrderOf(account: Account, id: string): CodOrder {
  const order = orderOf(account, id);
  return hasCod(order) ? order : refuse(404, 'Đơn này không có thu hộ tiền hàng.');
}

/** After a change of the ledger: its version and the order's rise, and both sides hear of it. */
export function moneyChanged(order: CodOrder, note: string, changes: Partial<Pick<Order, 'issueOpen'>> = {}) {
  order.cod.version += 1;
  changeOrder(order, changes, note);
}
