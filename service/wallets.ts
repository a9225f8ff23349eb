// The money that accounts hold with the service: reward wallets of both roles, and the drivers' own wallets.
import { randomUUID } from 'node:crypto';
import { type Account, accountById, accountField, allAccounts } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { vnd } from './base/fields.ts';
import type { Resource } from './base/routes.ts';
import { sendEvent } from './base/sockets.ts';
import { keep } from './base/state.ts';

export interface Movement {
  id: string;
  kind: string;
  amount: number;
  createdAt: string;
  description: string;
}

/** A reward for inviting somebody. */
interface Reward {
  id: string;
  netAmount: number;
  createdAt: string;
  /** Null: the reward is pending and not part of the balance yet. */
  creditedAt: string | null;
  reversedAt: null;
  description: string;
}

interface RewardWallet {
  /** The sum of the credited rewards and the entries. */
  totalBalance: number;
  /** Reserved for open rides and withdrawals. */
  heldBalance: number;
  rewards: Reward[];
  entries: Movement[];
}

interface DriverWallet {
  balance: number;
  /** Their sum is the balance. */
  movements: Movement[];
}

const DAY_MS = 86_400_000;
const BALANCE_TO_START_WITH = 500_000;

const state = keep('wallets', () => ({
  rewards: new Map<string, RewardWallet>(),
  drivers: new Map<string, DriverWallet>(),
}));

export const wallets: Resource = {
  seed() {
    for (const account of allAccounts()) {
      if (account.role === 'rider') giveFirstRewards(account.id);
      else bookOnDriver(account.id, 'TOPUP', BALANCE_TO_START_WITH, 'Số dư ban đầu');
    }
  },

  routes() {},
};

export const rewardWalletOf = (accountId: string) =>
  known(state.rewards, accountId, () => ({ totalBalance: 0, heldBalance: 0, rewards: [], entries: [] }));
export const driverWalletOf = (accountId: string) =>
  known(state.drivers, accountId, () => ({ balance: 0, movements: [] }));

export function availableReward(accountId: string) {
  const { totalBalance, heldBalance } = rewardWalletOf(accountId);
  return Math.max(0, totalBalance - heldBalance);
}

/** Sets money aside; a negative amount releases it. */
export function holdReward(accountId: string, amount: number) {
  rewardWalletOf(accountId).heldBalance += amount;
}

/** Pays with money that `holdReward` has set aside. */
export function payFromReward(accountId: string, amount: number, description: string, kind = 'RIDE_PAYMENT') {
  if (amount === 0) return;
  const wallet = rewardWalletOf(accountId);
  wallet.heldBalance -= amount;
  wallet.totalBalance -= amount;
  wallet.entries.unshift(movement(kind, -amount, description));
}

function giveReward(accountId: string, netAmount: number, description: string, agoMs = 0, waits = false) {
  const wallet = rewardWalletOf(accountId);
  const createdAt = timeText(now() - agoMs);
  const creditedAt = waits ? null : createdAt;
  wallet.rewards.unshift({ id: randomUUID(), netAmount, createdAt, creditedAt, reversedAt: null, description });
  if (!waits) wallet.totalBalance += netAmount;
}

function giveFirstRewards(accountId: string) {
  giveReward(accountId, 70_000, 'Lê Thu Hà đã hoàn tất chuyến đầu tiên', 40 * DAY_MS);
  giveReward(accountId, 50_000, 'Phạm Quang Huy đã hoàn tất chuyến đầu tiên', 6 * DAY_MS);
  giveReward(accountId, 15_000, 'Đỗ Khánh Linh đã hoàn tất chuyến đầu tiên', DAY_MS, true);
}

export function bookOnDriver(accountId: string, kind: string, amount: number, description: string) {
  if (amount === 0) return;
  const wallet = driverWalletOf(accountId);
  const wasInDebt = wallet.balance < 0;
  wallet.balance += amount;
  wallet.movements.unshift(movement(kind, amount, description));
  const account = accountById(accountId);
  if (account && wasInDebt !== wallet.balance < 0) sendEvent(account, 'driver:availabilityChanged');
}

/** Replaces all earlier rewards and entries. Money that is held stays held. */
accountField('rewardBalance', vnd.nonnegative(), (account: Account, balance) => {
  Object.assign(rewardWalletOf(account.id), { totalBalance: 0, rewards: [], entries: [] });
  if (balance > 0) giveReward(account.id, balance, 'Thưởng giới thiệu bạn bè');
});
accountField('walletBalance', vnd, (account: Account, balance) => {
  bookOnDriver(account.id, 'ADMIN_ADJUST', balance - driverWalletOf(account.id).balance, 'Điều chỉnh của tổng đài');
  sendEvent(account, 'driver:availabilityChanged');
});

const movement = (kind: string, amount: number, description: string): Movement => ({
  id: randomUUID(),
  kind,
  amount,
  createdAt: timeText(),
  description,
});

function known<Wallet>(wallets: Map<string, Wallet>, accountId: string, fresh: () => Wallet): Wallet {
  const wallet = wallets.get(accountId) ?? fresh();
  wallets.set(accountId, wallet);
  return wallet;
}
