import { formatCurrency } from '@/core/text/format';
import { byNewest, detailLines, type WalletHistoryItem } from '../driverWallet/walletHistoryItem';
import type { ReferralEarning, ReferralWalletEntry, ReferralWithdrawal } from '../referralRecords';

/** Rewards, rides paid with them, and withdrawals as one list, newest first. */
export function buildReferralWalletHistory(
  entries: ReferralWalletEntry[],
  withdrawals: ReferralWithdrawal[],
  earnings: ReferralEarning[],
): WalletHistoryItem[] {
  const open = withdrawals.filter(({ status }) => status !== 'PAID'); // A paid withdrawal is already among the entries.
  return [...earnings.flatMap(rewardRows), ...entries.map(entryRow), ...open.map(withdrawalRow)].sort(byNewest);
}

/** A reward that was credited and then taken back has two rows. */
function rewardRows({ id, netAmount, description, ...times }: ReferralEarning): WalletHistoryItem[] {
  const { createdAt, creditedAt, reversedAt } = times;
  const reward = {
    id: `earning:${id}`,
    title: 'Thưởng giới thiệu',
    amount: netAmount,
    details: detailLines(description),
  };
  if (!creditedAt) {
    return reversedAt
      ? [{ ...reward, createdAt: reversedAt, state: 'informational', statusLabel: 'Hủy khoản chờ' }]
      : [{ ...reward, createdAt, state: 'pending', statusLabel: 'Chờ chuyển' }];
  }
  const credit: WalletHistoryItem = { ...reward, createdAt: creditedAt, state: 'posted', statusLabel: 'Đã chuyển' };
  if (!reversedAt) return [credit];
  const reversal = { id: `earning-reversal:${id}`, title: 'Thu hồi thưởng', amount: -netAmount, createdAt: reversedAt };
  return [credit, { ...reward, ...reversal, state: 'posted' }];
}

function entryRow({ id, kind, amount, createdAt, description }: ReferralWalletEntry): WalletHistoryItem {
  const vnd = amount ?? Number.NaN;
  const isWithdrawal = kind === 'WITHDRAWAL';
  const ride = vnd > 0 ? 'Hoàn tiền chuyến đi' : 'Thanh toán chuyến đi';
  return {
    id: `entry:${id}`,
    title: isWithdrawal ? 'Rút tiền' : ride,
    amount: vnd,
    createdAt,
    state: 'posted',
    ...(isWithdrawal && { statusLabel: 'Đã chuyển' }),
    details: detailLines(description),
  };
}

function withdrawalRow(withdrawal: ReferralWithdrawal): WalletHistoryItem {
  const { id, status, totalDebit, taxReserved, bankAccountMasked, reviewNote, createdAt, reviewedAt } = withdrawal;
  const amount = withdrawal.amount ?? Number.NaN;
  const isPending = status === 'PENDING';
  const held = formatCurrency(totalDebit ?? amount + (taxReserved ?? 0));
  return {
    id: `withdrawal:${id}`,
    title: 'Rút tiền',
    amount,
    createdAt: reviewedAt || createdAt,
    state: isPending ? 'pending' : 'rejected',
    statusLabel: isPending ? 'Chờ xử lý' : 'Từ chối',
    details: detailLines(bankAccountMasked, isPending ? `Tạm giữ ${held} · Chưa trừ ví` : 'Không trừ ví', reviewNote),
  };
}
