import type { TopupRequest, WalletTransaction } from '../walletRecords';
import { byNewest, detailLines, type WalletHistoryItem } from './walletHistoryItem';

export const WALLET_TRANSACTION_TITLES: Record<string, string> = {
  TOPUP: 'Nạp tiền',
  FEE_DEDUCTION: 'Thuế + phí vận hành',
  CANCEL_COMPENSATION: 'Bù chuyến hủy',
  DRIVER_CANCEL_PENALTY: 'Phí hủy chuyến',
  ADMIN_ADJUST: 'Điều chỉnh ví',
  RIDE_PAYMENT: 'Thanh toán chuyến',
  REFERRAL_COMMISSION: 'Tiền giới thiệu',
  REFERRAL_COMMISSION_DRIVER: 'Tiền giới thiệu tài xế',
};

export const driverTransactionHistory = (transactions: WalletTransaction[]): WalletHistoryItem[] =>
  transactions.map(({ id, type, amount, createdAt, description }) => ({
    id: `transaction:${id}`,
    title: WALLET_TRANSACTION_TITLES[type] ?? 'Giao dịch ví',
    amount,
    createdAt,
    state: 'posted',
    details: type === 'FEE_DEDUCTION' ? [] : detailLines(description?.trim()),
  }));

/** `driverId` is the signed-in driver. They may have paid in for other drivers, too. */
export const topupRequestHistory = (requests: TopupRequest[], driverId: string): WalletHistoryItem[] =>
  requests.map((request) => {
    const isForAnother = driverId !== '' && request.actorId !== driverId;
    const { effect, ...outcome } = outcomeOf(request.status, isForAnother);
    return {
      id: `topup:${request.id}`,
      title: isForAnother ? 'Nạp tiền cho tài xế khác' : 'Nạp tiền',
      amount: request.amount,
      createdAt: request.reviewedAt || request.createdAt,
      ...outcome,
      details: detailLines(isForAnother ? 'Không thay đổi số dư ví của bạn' : effect, request.reviewNote),
    };
  });

function outcomeOf(status: string, isForAnother: boolean) {
  if (status === 'PENDING') return { state: 'pending', statusLabel: 'Chờ duyệt', effect: 'Chưa cộng vào ví' } as const;
  if (status !== 'APPROVED') {
    return { state: 'rejected', statusLabel: 'Từ chối', effect: 'Không cộng vào ví' } as const;
  }
  return { state: isForAnother ? 'informational' : 'posted', statusLabel: 'Thành công', effect: null } as const;
}

/**
 * Whether the wallet was read before a top-up was approved, but the movements after that. The top-up would be shown
 * twice, as paid in and as waiting.
 */
export const isWalletBehind = (
  requests: TopupRequest[],
  transactions: WalletTransaction[],
  driverId: string,
): boolean =>
  requests.some(
    ({ status, actorId, amount, createdAt }) =>
      status === 'PENDING' &&
      actorId === driverId &&
      transactions.some(
        (movement) =>
          movement.type === 'TOPUP' &&
          movement.amount === amount &&
          Date.parse(movement.createdAt) >= Date.parse(createdAt),
      ),
  );

/** Movements, and the top-ups that are not among them, newest first. */
export function buildDriverWalletHistory(
  transactions: WalletTransaction[],
  requests: TopupRequest[],
  driverId: string,
): WalletHistoryItem[] {
  const isMovement = ({ status, actorId }: TopupRequest) => status === 'APPROVED' && actorId === driverId;
  const open = requests.filter((request) => !isMovement(request));
  return [...driverTransactionHistory(transactions), ...topupRequestHistory(open, driverId)].sort(byNewest);
}
