// The money that accounts hold with the service: reward wallets of both roles, and the drivers' own wallets.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import { type Account, accountById, accountField, allAccounts, findReferrer } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { vnd } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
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

interface RewardWallet {
  totalBalance: number;
  /** Promised to rides that are under way. */
  heldBalance: number;
  entries: Movement[];
}

interface DriverWallet {
  balance: number;
  /** They add up to the balance. */
  movements: Movement[];
}

const REWARD_TO_START_WITH = 120_000;
const BALANCE_TO_START_WITH = 500_000;

const state = keep('wallets', () => ({
  rewards: new Map<string, RewardWallet>(),
  drivers: new Map<string, DriverWallet>(),
}));

export const wallets: Resource = {
  seed() {
    for (const account of allAccounts()) {
      if (account.role === 'rider') rewardWalletOf(account.id).totalBalance = REWARD_TO_START_WITH;
      else bookOnDriver(account.id, 'TOPUP', BALANCE_TO_START_WITH, 'Số dư ban đầu');
    }
  },

  routes({ signedIn }) {
    const invite = z.strictObject({ code: z.string().regex(/^[A-Z0-9]{1,32}$/) });
    signedIn.post('/me/bind-referral', { body: invite }, ({ account, body }) => {
      const referrer = findReferrer(body.code);
      if (!referrer || referrer === account) refuse(404, 'Mã giới thiệu không đúng.', 'INVALID');
      if (account.referrerId === referrer.id) refuse(409, 'Mã giới thiệu này đã được gắn.', 'ALREADY_BOUND');
      if (account.referrerId) refuse(409, 'Tài khoản đã có người giới thiệu khác.', 'ALREADY_OWNED');
      if (!referrer.referralCodeActive) refuse(409, 'Mã giới thiệu đã ngừng hoạt động.', 'INACTIVE');
      account.referrerId = referrer.id;
      return { commissionEligible: true };
    });

    signedIn.get('/wallet/referral-wallet', {}, ({ account }) => {
      const wallet = rewardWalletOf(account.id);
      return {
        role: account.role,
        ...wallet,
        availableBalance: availableReward(account.id),
        withdrawalsEnabled: false,
        withdrawals: [],
        withdrawalMonth: { month: monthInVietnam(), paidAmount: 0, pendingAmount: 0, taxPaid: 0, reservedTax: 0 },
      };
    });
  },
};

export const rewardWalletOf = (accountId: string) =>
  known(state.rewards, accountId, () => ({ totalBalance: 0, heldBalance: 0, entries: [] }));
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

/** Pays with money that was set aside. */
export function payFromReward(accountId: string, amount: number, description: string) {
  if (amount === 0) return;
  const wallet = rewardWalletOf(accountId);
  wallet.heldBalance -= amount;
  wallet.totalBalance -= amount;
  wallet.entries.unshift(movement('RIDE_PAYMENT', -amount, description));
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

accountField('rewardBalance', vnd.nonnegative(), (account: Account, balance) => {
  rewardWalletOf(account.id).totalBalance = balance;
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

const monthInVietnam = () => vietnamDateKey(now()).slice(0, 7);

function known<Wallet>(wallets: Map<string, Wallet>, accountId: string, fresh: () => Wallet): Wallet {
  const wallet = wallets.get(accountId) ?? fresh();
  wallets.set(accountId, wallet);
  return wallet;
}
