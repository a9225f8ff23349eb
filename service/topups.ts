// The drivers' own wallets as their app sees them, and the top-ups by bank transfer that an operator approves.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, accountById, allAccounts, findAccount } from './base/accounts.ts';
import { timeText } from './base/clock.ts';
import { phone, vnd } from './base/fields.ts';
import { notify } from './base/notices.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep, setting } from './base/state.ts';
import { transferQr } from './base/transferQr.ts';
import { bookOnDriver, driverWalletOf } from './wallets.ts';

interface Topup {
  id: string;
  /** The driver who pays. */
  payerId: string;
  /** The driver whose wallet is credited. */
  actorId: string;
  status: 'PENDING' | 'APPROVED' | 'REJECTED';
  amount: number;
  note: string;
  createdAt: string;
  reviewedAt: string | null;
  reviewNote: string | null;
}

const MOST_VND = 2_000_000;
const RECEIVER = { bankName: 'Vietcombank', accountNumber: '1017000123456' };

const terms = setting(
  'topups',
  z.strictObject({
    available: z.boolean(),
    minTopupVnd: vnd.min(100_000),
    receiver: z.strictObject({ bankName: z.string(), accountNumber: z.string() }),
  }),
  { available: true, minTopupVnd: 100_000, receiver: RECEIVER },
);

/**
 * The order carries meaning: filing adds at the front, and the operator's route searches from the
 * back to find the oldest.
 */
const state = keep('topups', () => ({ topups: [] as Topup[] })); // newest first

/**
 * The note has the form that `contentOf` builds: a code, one space and a phone number of ten
 * digits starting with 0. Only the upper limit of the amount is fixed here; the lower one is a
 * setting and is checked in the route.
 */
const filedTopup = z.strictObject({
  amount: vnd.max(MOST_VND),
  note: z.string().regex(/^[A-Z0-9]{3,28} 0[0-9]{9}$/),
  payForAnother: z.boolean(),
  bankTransfer: z.literal(true),
  receivingAccount: z.strictObject({ bankName: z.string(), accountNumber: z.string() }),
});

const decision = z.strictObject({
  as: z.literal('operator'),
  step: z.enum(['approve', 'reject']),
  reviewNote: z.string().optional(),
});

export const topups: Resource = {
  routes({ anyone, driver, local }) {
    driver.get('/wallet/me', {}, ({ account }) => ({
      actorType: 'DRIVER',
      balance: driverWalletOf(account.id).balance,
      requests: state.topups.filter(({ payerId }) => payerId === account.id).map(viewOf),
      payment: payment(),
      topupBankTransferVersion: 1,
      topupBankReconciliation: terms.available,
      topupTransferContent: contentOf(account),
      minTopupVnd: terms.minTopupVnd,
    }));

    const grouped = z.strictObject({ groupRideDeductions: z.literal('1') });
    // The app gets the field `kind` under the name `type`; the rest of a movement passes
    // unchanged.
    driver.get('/wallet/transactions', { query: grouped }, ({ account }) =>
      driverWalletOf(account.id).movements.map(({ kind, ...movement }) => ({ ...movement, type: kind })),
    );

    driver.post('/wallet/topup-requests', { body: filedTopup }, ({ account, body }) => {
      const { amount, note, payForAnother, receivingAccount } = body;
      if (!terms.available) refuse(409, 'Nạp tiền bằng chuyển khoản đang tạm ngừng.');
      if (amount < terms.minTopupVnd) refuse(400, 'Số tiền nạp quá nhỏ.');
      // The app sends back the account it showed to the driver. If the receiver has been changed
      // since, the request stops here, before a transfer to the old account is filed.
      if (receivingAccount.accountNumber !== terms.receiver.accountNumber) {
        refuse(409, 'Tài khoản nhận tiền đã thay đổi. Vui lòng kiểm tra lại trước khi chuyển khoản.');
      }
      // The note decides who is credited, so it is compared with the transfer text of every
      // driver.
      const credited = allAccounts().find((other) => other.role === 'driver' && contentOf(other) === note);
      // Without `payForAnother` the note must be the payer's own. With it, any driver's note will
      // do, the payer's own included.
      if (!credited || (!payForAnother && credited !== account)) {
        refuse(404, 'Không tìm thấy tài xế theo mã và số điện thoại này.');
      }
      const topup: Topup = {
        id: randomUUID(),
        payerId: account.id,
        actorId: credited.id,
        status: 'PENDING',
        amount,
        note,
        createdAt: timeText(),
        reviewedAt: null,
        reviewNote: null,
      };
      state.topups.unshift(topup);
      return { ...viewOf(topup), payment: payment() };
    });

    anyone.get('/payment-accounts/:accountNumber/qr.png', {}, ({ params, reply }) => {
      const { bankName, accountNumber } = terms.receiver;
      const picture = transferQr({ bankName, bankAccount: accountNumber });
      // Only the number of the present receiver has a picture; a former one gets a 404.
      if (!picture || params.accountNumber !== accountNumber) refuse(404, 'Không tìm thấy ảnh.');
      reply.type('image/png');
      return picture;
    });

    /** Decides the oldest open top-up that this driver has filed. */
    local.post('/__local/topups/:phone/play', { body: decision }, ({ params, body }) => {
      const payer = findAccount('driver', phone.parse(params.phone)) ?? refuse(404, 'There is no such driver.');
      // New top-ups stand at the front, so `findLast` gives the oldest. Decided ones are passed
      // over, which keeps a top-up from being credited twice.
      const topup =
        state.topups.findLast(({ payerId, status }) => payerId === payer.id && status === 'PENDING') ??
        refuse(409, 'No top-up of this driver waits for an answer.');
      decide(topup, payer, body);
      return viewOf(topup);
    });
  },
};

/**
 * Serves both as the text shown to the driver and as the key by which a note is matched. A change
 * of its form must be made in the pattern of `filedTopup` too.
 */
const contentOf = ({ referralCode, phone }: Account) => `${referralCode} ${phone}`;

/**
 * Leaves out `payerId`; `actorId` stays, so the app can tell who is credited.
 */
const viewOf = ({ payerId, ...topup }: Topup) => topup;

/**
 * The picture's path must agree with the route for `qr.png`, which accepts just this account
 * number.
 */
const payment = () => ({
  ...terms.receiver,
  accountName: 'CONG TY CO PHAN ZUVO',
  topupQrUrl: `/payment-accounts/${terms.receiver.accountNumber}/qr.png`,
});

function decide(topup: Topup, payer: Account, { step, reviewNote }: z.infer<typeof decision>) {
  const isApproved = step === 'approve';
  // Changes the stored object in place, so the next wallet request of the payer shows the
  // decision.
  Object.assign(topup, {
    status: isApproved ? 'APPROVED' : 'REJECTED',
    reviewedAt: timeText(),
    reviewNote: reviewNote ?? null,
  });
  // Vietnamese grouping uses dots: 100000 becomes "100.000 ₫".
  const amount = `${topup.amount.toLocaleString('vi-VN')} ₫`;
  const data = { screen: 'DriverWallet' };
  // A rejection moves no money: it tells the payer, with the operator's note if there is one, and
  // ends here.
  if (!isApproved) {
    const body = `Yêu cầu nạp ${amount} không được duyệt.${reviewNote ? ` ${reviewNote}` : ''}`;
    notify(payer, { type: 'WALLET_TOPUP', title: 'Chưa nạp được tiền', body, data });
    return;
  }
  // The money goes to `actorId`, and so does the notice below. A payer who paid for another driver
  // gets no notice and sees the approval in their list of requests.
  bookOnDriver(topup.actorId, 'TOPUP', topup.amount, `Chuyển khoản ${topup.note}`);
  const credited = accountById(topup.actorId) ?? payer;
  notify(credited, { type: 'WALLET_TOPUP', title: 'Nạp tiền thành công', body: `${amount} đã vào ví tài xế.`, data });
}
