import { apiClient } from '@/core/api/apiClient';
import { isRecord } from '@/core/api/readFields';

/** What a driver and the service owe each other, in dong. */
export interface DriverDeletionBalances {
  /** Negative if the driver owes money. */
  wallet: number;
  /** The whole reward wallet. */
  referral: number;
  /** The part of it that is being paid out. */
  held: number;
  /** The part that can be withdrawn. */
  available: number;
}

const ROUNDING = 0.000001;

/**
 * Reads both wallets. Throws if an amount is missing or does not fit the others, because the driver would lose money by
 * a wrong zero.
 */
export async function readDriverDeletionBalances(signal: AbortSignal): Promise<DriverDeletionBalances> {
  const [wallet, rewards] = await Promise.all(
    ['/wallet/me', '/wallet/referral-wallet'].map(async (path) => (await apiClient.get(path, { signal })).data),
  );
  if (!isRecord(wallet) || !isRecord(rewards) || wallet.actorType !== 'DRIVER' || rewards.role !== 'driver') {
    throw new Error('Không xác định được ví tài xế. Vui lòng thử lại.');
  }
  const balances = {
    wallet: exactAmount(wallet.balance),
    referral: exactAmount(rewards.totalBalance),
    held: exactAmount(rewards.heldBalance),
    available: exactAmount(rewards.availableBalance),
  };
  const { referral, held, available } = balances;
  const isConsistent = Math.abs(available - Math.max(0, referral - held)) <= ROUNDING;
  if (held < 0 || available < 0 || !isConsistent) throw new Error('Số dư ví chưa nhất quán. Vui lòng thử lại.');
  return balances;
}

/** Money prevents the deletion as much as a debt does, because the driver would lose it. */
export const deletionBalancesNeedResolution = (balances: DriverDeletionBalances): boolean =>
  Object.values(balances).some((amount) => amount !== 0);

const PLAIN_DECIMAL = /^-?\d+(?:\.\d+)?$/;

function exactAmount(value: unknown): number {
  const written = typeof value === 'string' ? value.trim() : null;
  const amount = written === null ? value : PLAIN_DECIMAL.test(written) ? Number(written) : null;
  if (typeof amount !== 'number' || !(Math.abs(amount) <= Number.MAX_SAFE_INTEGER)) {
    throw new Error('Không đọc được số dư tài khoản. Vui lòng thử lại.');
  }
  return amount;
}
