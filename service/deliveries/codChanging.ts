// Every change of an order's money goes through `moneyChanged`.
import type { Account } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import { changeOrder } from './changing.ts';
import type { Ledger } from './codLedger.ts';
import { type Order, orderOf } from './order.ts';

export type CodOrder = Order & { cod: Ledger };

export const hasCod = (order: Order): order is CodOrder => order.cod !== null;

/** The order, if it has cash on delivery and the caller is its sender or driver. Refuses others. */
export function codOrderOf(account: Account, id: string): CodOrder {
  const order = orderOf(account, id);
  return hasCod(order) ? order : refuse(404, 'Đơn này không có thu hộ tiền hàng.');
}

/** Call this after each change of the ledger. Raises its version and the order's, and tells both apps. */
export function moneyChanged(order: CodOrder, note: string, changes: Partial<Pick<Order, 'issueOpen'>> = {}) {
  order.cod.version += 1;
  changeOrder(order, changes, note);
}
