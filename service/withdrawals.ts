// The reward wallets as both apps see them, and withdrawals to a bank account, which an operator pays out.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import { type Account, accountById } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { phone, vnd } from './base/fields.ts';
import { notify } from './base/notices.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep, setting } from './base/state.ts';
import { availableReward, holdReward, payFromReward, rewardWalletOf } from './wallets.ts';

interface Withdrawal {
  id: string;
  accountId: string;
  /** The tax month in which it was asked for. */
  month: string;
  status: 'PENDING' | 'PAID' | 'REJECTED';
  amount: number;
  /** Held until the withdrawal is paid, then taken. It can fall when the month's other withdrawals change. */
  tax: number;
  bankAccount: string;
  createdAt: string;
  reviewedAt: string | null;
  reviewNote: string | null;
}

const terms = setting('withdrawals', z.strictObject({ enabled: z.boolean(), disabledReason: z.string().nullable() }), {
  enabled: true,
  disabledReason: null,
});

const state = keep('withdrawals', () => ({ withdrawals: [] as Withdrawal[] })); // newest first

const bankText = z.string().trim().min(2).max(255);
const wanted = z.strictObject({
  amount: vnd.positive(),
  bankName: bankText,
  bankAccount: z.string().regex(/^[0-9]{6,24}$/),
  bankAccountHolder: bankText.refine((holder) => holder === holder.toUpperCase()),
});

const decision = z.strictObject({
  as: z.literal('operator'),
  step: z.enum(['pay', 'reject']),
  reviewNote: z.string().optional(),
});

export const withdrawals: Resource = {
  routes({ signedIn, local }) {
    signedIn.get('/wallet/referral-wallet', {}, ({ account }) => walletView(account));

    const version = z.strictObject({ historyVersion: z.literal('2') });
    signedIn.get('/wallet/referral-transactions', { query: version }, ({ account }) => ({
      items: rewardWalletOf(account.id).rewards,
    }));

    signedIn.post('/wallet/referral-withdrawals', { body: wanted }, ({ account, body }) => {
      if (!terms.enabled) refuse(409, 'Tính năng rút tiền đang tạm khóa.');
      withdraw(account, body.amount, body.bankAccount);
      return walletView(account);
    });

    /** Decides the oldest open withdrawal of the person with this number. */
    local.post('/__local/withdrawals/:phone/play', { body: decision }, ({ params, body }) => {
      const number = phone.parse(params.phone);
      const withdrawal =
        state.withdrawals.findLast(
          ({ accountId, status }) => status === 'PENDING' && accountById(accountId)?.phone === number,
        ) ?? refuse(409, 'No withdrawal of this person waits for an answer.');
      decide(withdrawal, body);
      return withdrawal;
    });
  },
};

function walletView(account: Account) {
  const { totalBalance, heldBalance, entries } = rewardWalletOf(account.id);
  return {
    role: account.role,
    totalBalance,
    heldBalance,
    availableBalance: availableReward(account.id),
    withdrawalsEnabled: terms.enabled,
    withdrawalDisabledReason: terms.enabled ? null : terms.disabledReason,
    entries,
    withdrawals: state.withdrawals.filter(({ accountId }) => accountId === account.id).map(viewOf),
    withdrawalMonth: monthOf(account.id),
  };
}

const viewOf = ({ accountId, month, tax, bankAccount, ...withdrawal }: Withdrawal) => ({
  ...withdrawal,
  totalDebit: withdrawal.amount + tax,
  taxReserved: withdrawal.status === 'PENDING' ? tax : 0,
  bankAccountMasked: `•••• ${bankAccount.slice(-4)}`,
});

const thisMonth = () => vietnamDateKey(now()).slice(0, 7);

function monthOf(accountId: string, month = thisMonth()) {
  const { paid, pending } = withdrawalsOf(accountId, month);
  return {
    month,
    paidAmount: sum(paid.map(({ amount }) => amount)),
    pendingAmount: sum(pending.map(({ amount }) => amount)),
    taxPaid: sum(paid.map(({ tax }) => tax)),
    reservedTax: sum(pending.map(({ tax }) => tax)),
  };
}

function withdrawalsOf(accountId: string, month: string) {
  const own = state.withdrawals.filter(
    (withdrawal) => withdrawal.accountId === accountId && withdrawal.month === month,
  );
  const inState = (wanted: Withdrawal['status']) => own.filter(({ status }) => status === wanted);
  return { paid: inState('PAID'), pending: inState('PENDING') };
}

/** From 2 million dong a month on, the whole sum is taxed. */
const taxOn = (monthTotal: number) => (monthTotal < 2_000_000 ? 0 : Math.round(monthTotal / 10));

/** The tax that a further withdrawal of `amount` adds to the month. Negative if more is held or paid than is owed. */
function missingTax(accountId: string, month: string, amount: number) {
  const { paidAmount, pendingAmount, taxPaid, reservedTax } = monthOf(accountId, month);
  return taxOn(paidAmount + pendingAmount + amount) - taxPaid - reservedTax;
}

function withdraw({ id: accountId }: Account, amount: number, bankAccount: string) {
  const month = thisMonth();
  const missing = missingTax(accountId, month, amount);
  if (amount + missing > availableReward(accountId)) refuse(409, 'Số dư không đủ cho tiền rút và thuế TNCN.');
  giveBackTax(accountId, month, -missing);
  const tax = Math.max(0, missing);
  holdReward(accountId, amount + tax);
  state.withdrawals.unshift({
    id: randomUUID(),
    accountId,
    month,
    status: 'PENDING',
    amount,
    tax,
    bankAccount,
    createdAt: timeText(),
    reviewedAt: null,
    reviewNote: null,
  });
}

/** After a rejection, the month's other withdrawals may hold more tax than is owed. Pending ones get it back first. */
function giveBackTax(accountId: string, month: string, excess: number) {
  let rest = excess;
  const { pending, paid } = withdrawalsOf(accountId, month);
  for (const withdrawal of [...pending, ...paid]) {
    const part = Math.min(rest, withdrawal.tax);
    if (part <= 0) continue;
    rest -= part;
    withdrawal.tax -= part;
    if (withdrawal.status === 'PAID') payFromReward(accountId, -part, 'Hoàn thuế TNCN', 'TAX_REFUND');
    holdReward(accountId, -part);
  }
}

function decide(withdrawal: Withdrawal, { step, reviewNote }: z.infer<typeof decision>) {
  const { accountId, month, amount } = withdrawal;
  const account = accountById(accountId);
  const isPaid = step === 'pay';
  if (isPaid) giveBackTax(accountId, month, -missingTax(accountId, month, 0));
  const { tax } = withdrawal;
  Object.assign(withdrawal, {
    status: isPaid ? 'PAID' : 'REJECTED',
    reviewedAt: timeText(),
    reviewNote: reviewNote ?? null,
  });
  if (isPaid) payFromReward(accountId, amount + tax, tax > 0 ? `Thuế TNCN ${text(tax)}` : '', 'WITHDRAWAL');
  else holdReward(accountId, -amount - tax);
  if (!account) return;
  notify(account, {
    type: isPaid ? 'REFERRAL_WITHDRAWAL_PAID' : 'REFERRAL_WITHDRAWAL_REJECTED',
    title: isPaid ? 'Đã chuyển tiền thưởng' : 'Chưa rút được tiền thưởng',
    body: isPaid ? `${text(amount)} đã được chuyển vào tài khoản của bạn.` : (reviewNote ?? 'Lệnh rút bị từ chối.'),
  });
}

const text = (amount: number) => `${amount.toLocaleString('vi-VN')} ₫`;
const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
