import { formatCurrency } from '@/core/text/format';
import type { DriverEligibility } from '@/rides/service/driverProfile';

/** Why a driver cannot go online, and what the dialog about it leads to: the dossier or the wallet. */
export interface OnlineBlock {
  kind: 'profile' | 'wallet';
  reason: string;
}

type Code = string | null | undefined;

const PROFILE_CODES: Code[] = ['COMPLIANCE_REQUIRED', 'CAR_CONTRACT_PROFILE_REQUIRED'];
const WALLET_CODES: Code[] = ['WALLET_DEBT', 'REVENUE_TOPUP_REQUIRED', 'INSUFFICIENT_CREDIT'];

export const isDriverProfileOnlineBlock = (code: Code): boolean => PROFILE_CODES.includes(code);
export const isDriverWalletOnlineBlock = (code: Code): boolean => WALLET_CODES.includes(code);

/** What the driver has to pay in. The server's text is shown only if it says more than ours. */
export function driverWalletOnlineMessage(code: Code, message?: string | null, minTopupVnd?: number | null): string {
  if (code === 'REVENUE_TOPUP_REQUIRED') {
    if (Number.isFinite(minTopupVnd) && Number(minTopupVnd) > 0) {
      return `Bạn cần nạp tối thiểu ${formatCurrency(Number(minTopupVnd))} và chờ duyệt để bật hoạt động và nhận chuyến mới.`;
    }
    if (message) return message;
  }
  return 'Vui lòng nạp tiền vào ví để bật hoạt động và nhận chuyến mới.';
}

const MISSING = 'Hồ sơ còn mục cần bổ sung';
const SUPPLEMENT_TEXTS = ['Đã hết hạn:', 'Số điện thoại chưa được xác minh', MISSING, 'Hồ sơ có mục cần sửa'];

/** Whether the driver can do something about a refused dossier now. If not, they have to wait for its review. */
export function needsDriverProfileSupplement(eligibility: DriverEligibility | null | undefined): boolean {
  if (!eligibility || eligibility.canReceiveRides || !isDriverProfileOnlineBlock(eligibility.code)) return false;
  const { code, message, profileNeedsSupplement } = eligibility;
  if (typeof profileNeedsSupplement === 'boolean') return profileNeedsSupplement;
  return code === 'CAR_CONTRACT_PROFILE_REQUIRED' || SUPPLEMENT_TEXTS.some((text) => message?.includes(text));
}

/** The reason of a profile block: the server's text, unless it says only that something is missing. */
export const profileBlockReason = (message: string | null | undefined): string =>
  message && message !== `${MISSING}.`
    ? message
    : 'Hồ sơ của bạn còn thiếu mục bắt buộc. Vui lòng bổ sung và chờ xác minh trước khi bật hoạt động.';
