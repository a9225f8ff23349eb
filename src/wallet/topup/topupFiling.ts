import { formatCurrency } from '@/core/text/format';
import { createMoneyRequest } from '../moneyRequest';
import type { TopupOrder, TopupRequest } from '../walletRecords';
import { walletService } from '../walletService';
import { normalizeTopupContent } from './topupRules';

export const isWaiting = ({ status }: TopupRequest) => status === 'PENDING';

/** Tells the server that the driver has transferred money. */
export const topupFiling = createMoneyRequest<TopupOrder, readonly TopupRequest[], TopupRequest>({
  name: 'Lệnh nạp tiền vào ví',
  failure: 'Vui lòng thử lại.',
  send: async (order, signal) => [await walletService.requestTopup(order, signal)],
  read: walletService.listTopups,
  entriesOf: (topups) => topups,
  isEntryOf: ({ amount, note }, order) => amount === order.amount && normalizeTopupContent(note) === order.note,
  obstacle(topups) {
    const waiting = topups.find(isWaiting);
    if (!waiting) return null;
    const { amount, note } = waiting;
    return `Lệnh này chưa được gửi, vì lệnh nạp ${formatCurrency(amount)} (${note}) đang chờ duyệt. Khi lệnh đó duyệt xong, hãy nhấn “Đã chuyển khoản” lần nữa.`;
  },
});
