import { expect, test } from '@jest/globals';
import { requireTransactions, requireWalletAccount } from '../walletRecords';
import { buildDriverWalletHistory } from './driverHistoryRows';
import { isInThisOrLastMonth } from './recentMonths';
import { formatWalletHistoryAmount } from './walletHistoryItem';

const at = (hour: number) => `2026-03-02T0${hour}:00:00.000Z`;

/** Each row as one line of text. */
const read = (transactions: object[], requests: object[] = []) =>
  buildDriverWalletHistory(requireTransactions(transactions), requireWalletAccount({ requests }).requests, 'me').map(
    (item) =>
      [item.title, formatWalletHistoryAmount(item).replace(/\s/g, ' '), item.statusLabel, ...item.details]
        .filter(Boolean)
        .join(' | '),
  );

test('each payment is shown once, and only changes of the balance have a sign', () => {
  const topup = (id: string, status: string, actorId: string, hour: number, more = {}) => ({
    ...{ id, status, actorId, amount: 200_000, createdAt: at(hour) },
    ...more,
  });
  expect(
    read(
      [
        { id: 1, type: 'TOPUP', amount: 200_000, createdAt: at(1) },
        { id: 2, type: 'FEE_DEDUCTION', amount: '-50000', createdAt: at(2), description: 'Chuyến' },
        { id: 3, type: 'RIDE_PAYMENT', amount: 0, createdAt: at(3), description: ' Chuyến ' },
        { id: 4, type: 'NEW_KIND', amount: 'many', createdAt: at(4), description: ' ' },
      ],
      [
        topup('a', 'APPROVED', 'me', 1),
        topup('b', 'APPROVED', 'other', 1, { reviewedAt: at(5) }),
        topup('c', 'PENDING', 'me', 3),
        topup('d', 'EXPIRED', 'me', 0, { reviewNote: 'Sai nội dung' }),
      ],
    ),
  ).toEqual([
    'Nạp tiền cho tài xế khác | 200.000 ₫ | Thành công | Không thay đổi số dư ví của bạn',
    'Giao dịch ví | —',
    'Nạp tiền | 200.000 ₫ | Chờ duyệt | Chưa cộng vào ví',
    'Thanh toán chuyến | 0 ₫ | Chuyến',
    'Thuế + phí vận hành | −50.000 ₫',
    'Nạp tiền | +200.000 ₫',
    'Nạp tiền | 200.000 ₫ | Từ chối | Không cộng vào ví | Sai nội dung',
  ]);
});

test.each([
  ['the first moment of the month before', new Date(2025, 11, 1), true],
  ['the moment before it', new Date(2025, 10, 30, 23, 59, 59, 999), false],
  ['the last moment of this month', new Date(2026, 0, 31, 23, 59, 59, 999), true],
  ['the moment after it', new Date(2026, 1, 1), false],
])('in the middle of January, %s', (_name, time, isRecent) => {
  expect(isInThisOrLastMonth(time.toISOString(), new Date(2026, 0, 15))).toBe(isRecent);
});
