import type { DriverProfile } from '@/rides/service/driverProfile';
import {
  driverWalletOnlineMessage,
  isDriverProfileOnlineBlock,
  isDriverWalletOnlineBlock,
  needsDriverProfileSupplement,
  type OnlineBlock,
  profileBlockReason,
} from '../panels/onlineBlocks';

/** What the driver sees if they may not go online. `null`: only that the switch stays off. */
export type OnlineRefusal =
  | ({ show: 'dialog' } & OnlineBlock)
  | { show: 'alert'; title: string; text: string }
  /** The driver has to take a selfie. If they have just done so, they see the text instead. */
  | { show: 'selfie'; title: string; text: string }
  | null;

const CANNOT_WORK = 'Chưa thể hoạt động';
const CANNOT_SWITCH = 'Không bật được';

/**
 * Whether the driver's record forbids going online, and what they are told. If the app acts `byItself`, no dialog opens.
 */
export function recordRefusal(driver: DriverProfile | null, byItself: boolean): { refusal: OnlineRefusal } | null {
  const { eligibility, onboarding } = driver ?? {};
  const isRefused = eligibility?.canReceiveRides === false;
  const { code, message, policy } = eligibility ?? {};

  if (onboarding?.pending || (isRefused && isDriverProfileOnlineBlock(code))) {
    if (byItself) return { refusal: null };
    if (needsDriverProfileSupplement(eligibility)) return { refusal: profileDialog(message) };
    return { refusal: alert(CANNOT_WORK, message || 'Hồ sơ chưa đủ điều kiện nhận chuyến.') };
  }
  if (!isRefused) return null;
  if (isDriverWalletOnlineBlock(code)) {
    return { refusal: byItself ? null : walletDialog(driverWalletOnlineMessage(code, message, policy?.minTopupVnd)) };
  }
  return { refusal: alert(CANNOT_WORK, message || 'Tài khoản hiện chưa đủ điều kiện nhận chuyến.') };
}

/** What the driver is told without pressing anything. An empty wallet matters only while they are online. */
export function standingBlock(driver: DriverProfile | null): OnlineBlock | null {
  const refusal = recordRefusal(driver, false)?.refusal;
  if (refusal?.show !== 'dialog') return null;
  return refusal.kind === 'profile' || driver?.isOnline ? refusal : null;
}

interface ServerRefusal {
  code: string | undefined;
  text: string;
  goesOnline: boolean;
  byItself: boolean;
}

/** What the driver sees when the server refuses a move of the switch. */
export function serverRefusal({ code, text, goesOnline, byItself }: ServerRefusal): OnlineRefusal {
  if (code === 'DRIVER_FORCED_OFFLINE') return byItself ? null : alert(CANNOT_SWITCH, text);
  if (code === 'VERIFICATION_SELFIE_REQUIRED') return { show: 'selfie', title: CANNOT_SWITCH, text };
  if (goesOnline && isDriverWalletOnlineBlock(code)) {
    return byItself ? null : walletDialog(driverWalletOnlineMessage(code, text));
  }
  if (goesOnline && isDriverProfileOnlineBlock(code)) {
    if (byItself) return null;
    const needsSupplement = needsDriverProfileSupplement({ canReceiveRides: false, code, message: text });
    return needsSupplement ? profileDialog(text) : alert(CANNOT_WORK, text);
  }
  return alert(CANNOT_SWITCH, text);
}

const alert = (title: string, text: string): OnlineRefusal => ({ show: 'alert', title, text });
const walletDialog = (reason: string): OnlineRefusal => ({ show: 'dialog', kind: 'wallet', reason });
const profileDialog = (message: string | null | undefined): OnlineRefusal => ({
  show: 'dialog',
  kind: 'profile',
  reason: profileBlockReason(message),
});
