// Changing the phone number of an account: a request, a code to the new number, a new session.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, findAccount, renewSession } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { checkCode, closeCode, openCode, sendCode } from './base/codes.ts';
import { phone, sixDigits } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';
import { receivePicture } from './base/uploads.ts';
import { accountChanged } from './riderReview.ts';

const OPEN_FOR_MS = 30 * 60_000;

interface PhoneChange {
  id: string;
  accountId: string;
  phone: string;
  status: 'ACTIVE' | 'REJECTED' | 'APPLIED';
  expiresAt: number;
  rejectionReason: string | null;
  proofUrl: string | null;
  session: unknown; // of the applied change
}

const state = keep('phoneChanges', () => ({ changes: new Map<string, PhoneChange>() }));

export const phoneChange: Resource = {
  routes({ rider, driver, local }) {
    for (const [app, base] of [
      [rider, '/me/rider-phone-change'],
      [driver, '/drivers/me/phone-change'],
    ] as const) {
      app.get(base, {}, ({ account }) => {
        const change = latestChange(account);
        return change && isShown(change) ? viewOf(change) : null;
      });

      app.post(`${base}/uploads`, {}, ({ request }) => receivePicture(request, 'phone-change'));

      app.post(
        `${base}/request`,
        { body: z.strictObject({ phone, subscriberInfoProofUrl: z.string().startsWith('/uploads/').optional() }) },
        ({ account, body }) => {
          if (findAccount(account.role, body.phone)) refuse(409, 'Số điện thoại này đã có tài khoản.');
          const change = openChange(account, body.phone) ?? startChange(account, body.phone);
          change.proofUrl = body.subscriberInfoProofUrl ?? change.proofUrl;
          sendCode(subjectOf(change), { restart: true });
          return viewOf(change);
        },
      );

      app.post(
        `${base}/verify`,
        { body: z.strictObject({ requestId: z.string(), code: sixDigits }) },
        ({ account, body, token }) => {
          const change = changeOf(account, body.requestId);
          if (change.status === 'APPLIED') return resultOf(change);
          if (change.status !== 'ACTIVE' || change.expiresAt <= now()) refuse(409, 'Yêu cầu đổi số đã kết thúc.');
          const refusal = account.role === 'rider' ? 'RIDER_PHONE_OTP_INVALID' : 'DRIVER_PHONE_OTP_INVALID';
          checkCode(subjectOf(change), body.code, { refusal });
          if (findAccount(account.role, change.phone)) refuse(409, 'Số điện thoại này đã có tài khoản.');

          closeCode(subjectOf(change));
          account.phone = change.phone;
          change.status = 'APPLIED';
          change.session = renewSession(account, token);
          accountChanged(account);
          return resultOf(change);
        },
      );

      app.get(`${base}/result/:requestId`, {}, ({ account, params }) => {
        const change = changeOf(account, params.requestId);
        return change.status === 'APPLIED' ? resultOf(change) : refuse(409, 'Số điện thoại chưa được đổi.');
      });

      for (const step of ['acknowledge', 'cancel']) {
        app.post(`${base}/${step}`, { body: z.strictObject({ requestId: z.string() }) }, ({ account, body }) => {
          const change = changeOf(account, body.requestId);
          if (change.status !== 'APPLIED') state.changes.delete(change.id);
          return { ok: true };
        });
      }
    }

    local.post(
      '/__local/phone-changes/:requestId/play',
      { body: z.strictObject({ as: z.literal('operator'), step: z.literal('reject'), reason: z.string() }) },
      ({ params, body }) => {
        const change = state.changes.get(params.requestId) ?? refuse(404, 'There is no such request.');
        Object.assign(change, { status: 'REJECTED', rejectionReason: body.reason });
        return { ok: true };
      },
    );
  },
};

function startChange(account: Account, phone: string): PhoneChange {
  const change: PhoneChange = {
    id: randomUUID(),
    accountId: account.id,
    phone,
    status: 'ACTIVE',
    expiresAt: now() + OPEN_FOR_MS,
    rejectionReason: null,
    proofUrl: null,
    session: null,
  };
  state.changes.set(change.id, change);
  return change;
}

const latestChange = (account: Account) =>
  [...state.changes.values()].findLast((change) => change.accountId === account.id);

const isShown = ({ status, expiresAt }: PhoneChange) =>
  status === 'REJECTED' || (status === 'ACTIVE' && expiresAt > now());

function openChange(account: Account, phone: string) {
  const latest = latestChange(account);
  return latest?.status === 'ACTIVE' && latest.expiresAt > now() && latest.phone === phone ? latest : null;
}

function changeOf(account: Account, requestId: string): PhoneChange {
  const change = state.changes.get(requestId);
  return change?.accountId === account.id ? change : refuse(404, 'Không tìm thấy yêu cầu đổi số.');
}

const subjectOf = (change: PhoneChange) => `phone change to ${change.phone} ${change.id}`;

function viewOf(change: PhoneChange) {
  const code = openCode(subjectOf(change));
  return {
    requestId: change.id,
    phone: change.phone,
    status: change.status,
    serverTime: timeText(),
    requestExpiresAt: timeText(change.expiresAt),
    otpExpiresAt: code ? timeText(Math.min(code.expiresAt, change.expiresAt)) : '',
    retryAfterSec: 0,
    rejectionReason: change.rejectionReason,
    subscriberInfoProofUrl: change.proofUrl,
  };
}

const resultOf = (change: PhoneChange) => ({ request: viewOf(change), session: change.session });
