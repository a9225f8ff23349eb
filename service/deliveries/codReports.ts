// Unclear money: issues, reports of riders and drivers, and the orders that are not settled.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { CodException } from '@/delivery/model/codExceptionRecords';
import { addDeletionCheck } from '../account.ts';
import type { Account } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { uuid, vnd } from '../base/fields.ts';
import { onePage } from '../base/pages.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { deliveryCalls, typedText } from './calls.ts';
import { changeOrder, openMoneyCase } from './changing.ts';
import { type CodOrder, codOrderOf, hasCod } from './codChanging.ts';
import { isThere } from './codEvidence.ts';
import { needsFollowing } from './codLedger.ts';
import { goodsOf } from './codView.ts';
import { ordersOf } from './order.ts';
import { orderFor } from './orderView.ts';

const PAGE_SIZE = 10;

const amount = vnd.min(0).max(2_000_000_000).nullable();

const statement = z.strictObject({
  category: z.enum([
    'MONEY_UNCERTAIN',
    'PARTIAL_PAYMENT',
    'OVERPAYMENT',
    'GOODS_NOT_HANDED',
    'RETURN_REFUSED',
    'LOST_DAMAGED',
    'AFTER_DELIVERY_RETURN',
    'OTHER',
  ]),
  moneyStep: z.enum(['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND']).nullable(),
  counterparty: z.enum(['SENDER', 'RECIPIENT', 'REPRESENTATIVE', 'UNKNOWN']),
  handover: z.enum(['NOT_HANDED', 'HANDED', 'UNKNOWN']),
  principalVnd: amount,
  freightVnd: amount,
  extraVnd: amount,
  reason: typedText(3, 500),
  evidenceIds: z.array(uuid).max(5),
});

/** A report, with the account and key of its request. */
interface Filed {
  key: string;
  report: CodException;
}

const state = keep('codReports', () => ({
  reports: new Map<string, Filed[]>(), // by order, latest first
  issues: new Set<string>(), // by order, account and key
}));

const reportsOf = (orderId: string) => state.reports.get(orderId) ?? [];
const keyOf = (account: Account, key: string) => `${account.id} ${key}`;

/** The account's orders whose money is not settled. */
const casesOf = ({ id }: Account) =>
  ordersOf(id).filter((order) => hasCod(order) && needsFollowing(order.cod, goodsOf(order)));

addDeletionCheck((account) => (casesOf(account).length > 0 ? 'Bạn còn đơn có tiền thu hộ chưa xử lý xong.' : null));

const page = z.strictObject({ cursor: z.string().optional() });

export const codReports: Resource = {
  routes(routes) {
    const { signedIn } = deliveryCalls(routes);

    signedIn.post(
      '/deliveries/:id/cod/issues',
      { body: z.strictObject({ key: uuid, reason: typedText(3, 300) }) },
      ({ account, params, body }) => {
        const order = codOrderOf(account, params.id);
        const key = `${order.id} ${keyOf(account, body.key)}`;
        if (!state.issues.has(key)) {
          state.issues.add(key);
          openMoneyCase(order);
          changeOrder(order, {}, body.reason);
        }
        return orderFor(order);
      },
    );

    signedIn.get('/deliveries/cod/cases', { query: page }, ({ account, query: { cursor } }) => {
      const { items, nextCursor } = onePage(casesOf(account), { take: PAGE_SIZE, cursor });
      return { items: items.map(orderFor), nextCursor };
    });

    signedIn.get('/deliveries/:id/cod/exceptions', { query: page }, ({ account, params, query: { cursor } }) => {
      const reports = reportsOf(codOrderOf(account, params.id).id).map(({ report }) => report);
      return onePage(reports, { take: PAGE_SIZE, cursor });
    });

    signedIn.get('/deliveries/:id/cod/exceptions/by-key/:key', {}, ({ account, params }) => {
      const filed = findFiled(codOrderOf(account, params.id), keyOf(account, params.key));
      return filed?.report ?? refuse(404, 'Không tìm thấy báo cáo.');
    });

    signedIn.post(
      '/deliveries/:id/cod/exceptions',
      { body: statement.extend({ key: uuid }) },
      ({ account, params, body: { key, ...said }, request }) => {
        const order = codOrderOf(account, params.id);
        const known = findFiled(order, keyOf(account, key));
        if (known) {
          if (Object.entries(said).some(([name, value]) => !isSame(known.report[name as keyof CodException], value))) {
            refuseFaulty(request, 'A changed report needs a new key.');
          }
          return known.report;
        }
        if (!said.evidenceIds.every((id) => isThere(order.id, id)))
          refuse(409, 'Ảnh đã chọn không còn. Vui lòng chọn lại.');
        return file(order, account, key, said);
      },
    );
  },
};

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

const findFiled = ({ id }: CodOrder, key: string) => reportsOf(id).find((filed) => filed.key === key);

function file(order: CodOrder, account: Account, key: string, said: z.infer<typeof statement>) {
  const report: CodException = {
    ...said,
    id: randomUUID(),
    state: 'OPEN',
    createdAt: timeText(),
    actorRole: account.role,
    reviewNote: '',
    resolution: null,
    reviewEvidenceIds: [],
  };
  state.reports.set(order.id, [{ key: keyOf(account, key), report }, ...reportsOf(order.id)]);
  changeOrder(order, {}, 'Có báo cáo về tiền hàng'); // with the new version, the apps read the reports again
  return report;
}

/** The fields of an operator's decision on a report. */
export const reviewed = {
  state: z.enum(['OPEN', 'IN_REVIEW', 'CLOSED']),
  reviewNote: z.string().optional(),
  resolution: z.enum(['VERIFIED_RESOLVED', 'NO_MONEY_EXCHANGED', 'DUPLICATE']).optional(),
};

export function review(
  order: CodOrder,
  { reportId, state: reached, reviewNote, resolution }: { reportId: string } & z.infer<z.ZodObject<typeof reviewed>>,
) {
  const report = reportsOf(order.id).find((filed) => filed.report.id === reportId)?.report;
  if (!report) refuse(404, 'There is no such report.');
  report.state = reached;
  report.reviewNote = reviewNote ?? report.reviewNote;
  report.resolution = resolution ?? report.resolution;
  changeOrder(order, {}, 'Đã xem xét báo cáo về tiền hàng');
}
