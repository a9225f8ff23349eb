// Changing the phone number of an account: a request, a code to the new number, a new session.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, findAccount, renewSession } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { checkCode, closeCode, sendCode } from './base/codes.ts';
import { phone, sixDigits } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep, setting } from './base/state.ts';
import { receivePicture } from './base/uploads.ts';
import { contactChanged, dossierView } from './dossier/dossier.ts';
import { accountChanged } from './riderReview.ts';

/**
 * The time to finish a change, counted from the request. Sending another code does not extend it.
 */
const OPEN_FOR_MS = 30 * 60_000;
/**
 * The furthest end of a code that `viewOf` reports, counted from the moment of the answer.
 */
const LONGEST_CODE_MS = 5 * 60_000;

interface PhoneChange {
  id: string;
  accountId: string;
  /**
   * The wanted number. The account keeps its old one until the code has been confirmed.
   */
  phone: string;
  /** PENDING: an operator has yet to check the photo. The code is sent after that. */
  status: 'PENDING' | 'ACTIVE' | 'REJECTED' | 'APPLIED';
  expiresAt: number;
  /**
   * Null until a code has been sent, which for a PENDING request means until an operator approves.
   */
  codeExpiresAt: number | null;
  rejectionReason: string | null;
  proofUrl: string | null;
  session: unknown; // the new session, once the change is applied
}

const state = keep('phoneChanges', () => ({ changes: new Map<string, PhoneChange>() }));

/**
 * Read when a request is started: on makes it PENDING, off makes it ACTIVE at once. Switching it
 * later does not alter requests that already exist.
 */
const review = setting('phoneChangeReview', z.strictObject({ on: z.boolean() }), { on: false });

const decision = z.union([
  z.strictObject({ as: z.literal('operator'), step: z.literal('approve') }),
  z.strictObject({ as: z.literal('operator'), step: z.literal('reject'), reason: z.string() }),
]);

export const phoneChange: Resource = {
  routes({ rider, driver, local }) {
    // Riders and drivers get the same routes under different addresses. The signed-in account's
    // role makes the few differences further down.
    for (const [app, base] of [
      [rider, '/me/rider-phone-change'],
      [driver, '/drivers/me/phone-change'],
    ] as const) {
      app.get(base, {}, ({ account }) => {
        const change = unappliedChange(account);
        // A rejected request is still shown, with its reason, until the app acknowledges it or
        // starts a new one. An open one whose time is up is reported as null, although it is still
        // stored.
        return change && (isOpen(change) || change.status === 'REJECTED') ? viewOf(change) : null;
      });

      app.post(`${base}/uploads`, {}, ({ request }) => receivePicture(request, 'phone-change'));

      app.post(
        `${base}/request`,
        { body: z.strictObject({ phone, subscriberInfoProofUrl: z.string().startsWith('/uploads/').optional() }) },
        ({ account, body }) => {
          refuseTaken(account, body.phone);
          const earlier = unappliedChange(account);
          // Asking again for the same number continues the open request: it keeps its id and its
          // end, and an ACTIVE one gets a new code. Another number, a rejection or an expired
          // request leads to a new one.
          const isSame = earlier && isOpen(earlier) && earlier.phone === body.phone;
          const change = isSame ? earlier : startChange(account, body.phone);
          // A repeated request without a photo keeps the one that was sent before.
          change.proofUrl = body.subscriberInfoProofUrl ?? change.proofUrl;
          if (change.status === 'ACTIVE') sendCodeFor(change);
          return viewOf(change);
        },
      );

      app.post(
        `${base}/verify`,
        { body: z.strictObject({ requestId: z.string(), code: sixDigits }) },
        ({ account, body, token }) => {
          const change = changeOf(account, body.requestId);
          // Must come before the other checks. If the first answer was lost, the app can send the
          // same request again and gets the stored session, not a refusal because the change has
          // ended.
          if (change?.status === 'APPLIED') return resultOf(account, change);
          if (change?.status === 'PENDING') refuse(409, 'Yêu cầu đổi số đang chờ duyệt.');
          if (!change || !isOpen(change)) refuse(409, 'Yêu cầu đổi số đã kết thúc.');
          const refusal = account.role === 'rider' ? 'RIDER_PHONE_OTP_INVALID' : 'DRIVER_PHONE_OTP_INVALID';
          checkCode(subjectOf(change), body.code, { refusal });
          // Checked a second time, because somebody else may have opened an account with this
          // number since the request was made.
          refuseTaken(account, change.phone);

          // From here on nothing is refused by this handler itself: all its checks come before the
          // first change, so a refusal by them leaves the account as it was.
          closeCode(subjectOf(change));
          account.phone = change.phone;
          change.status = 'APPLIED';
          // The session is kept with the change, so that a repeated `verify` and the `result`
          // route can return it again.
          change.session = renewSession(account, token);
          accountChanged(account);
          contactChanged(account);
          return resultOf(account, change);
        },
      );

      app.get(`${base}/result/:requestId`, {}, ({ account, params }) => {
        const change = changeOf(account, params.requestId);
        return change?.status === 'APPLIED' ? resultOf(account, change) : refuse(409, 'Số điện thoại chưa được đổi.');
      });

      // Both steps do the same: they remove a request that was not applied. An applied one stays,
      // because its result may still be asked for. An unknown id is answered with ok as well, so
      // the call can be repeated.
      for (const step of ['acknowledge', 'cancel']) {
        app.post(`${base}/${step}`, { body: z.strictObject({ requestId: z.string() }) }, ({ account, body }) => {
          const change = changeOf(account, body.requestId);
          if (change && change.status !== 'APPLIED') state.changes.delete(change.id);
          return { ok: true };
        });
      }
    }

    local.post('/__local/phone-changes/:requestId/play', { body: decision }, ({ params, body }) => {
      const change = state.changes.get(params.requestId);
      if (!change || !isOpen(change)) refuse(404, 'There is no such open request.');
      // An operator can reject an ACTIVE request too, even after its code was sent; `verify` then
      // refuses it as ended. Approving an ACTIVE request changes nothing and sends no second code.
      if (body.step === 'reject') Object.assign(change, { status: 'REJECTED', rejectionReason: body.reason });
      else if (change.status === 'PENDING') {
        change.status = 'ACTIVE';
        sendCodeFor(change);
      }
      return { ok: true };
    });
  },
};

/** Deletes the account's earlier request, so that it cannot come back after the new one has ended. */
function startChange(account: Account, phone: string): PhoneChange {
  const earlier = unappliedChange(account);
  if (earlier) state.changes.delete(earlier.id);
  const change: PhoneChange = {
    id: randomUUID(),
    accountId: account.id,
    phone,
    status: review.on ? 'PENDING' : 'ACTIVE',
    expiresAt: now() + OPEN_FOR_MS,
    codeExpiresAt: null,
    rejectionReason: null,
    proofUrl: null,
    session: null,
  };
  state.changes.set(change.id, change);
  return change;
}

function sendCodeFor(change: PhoneChange) {
  change.codeExpiresAt = sendCode(subjectOf(change), { restart: true }).expiresAt;
}

/**
 * An account has at most one such request, because `startChange` deletes the earlier one before it
 * stores the next. Applied changes stay in the map, so they have to be skipped here.
 */
const unappliedChange = (account: Account) =>
  [...state.changes.values()].find(({ accountId, status }) => accountId === account.id && status !== 'APPLIED');

/**
 * Expiry is not a status of its own. A request can still say ACTIVE after its time is up, so
 * callers must ask this function and not the status alone.
 */
const isOpen = ({ status, expiresAt }: PhoneChange) =>
  (status === 'PENDING' || status === 'ACTIVE') && expiresAt > now();

/**
 * A request of another account is treated like an unknown id, so the answer does not reveal that
 * it exists.
 */
function changeOf(account: Account, requestId: string): PhoneChange | null {
  const change = state.changes.get(requestId);
  return change?.accountId === account.id ? change : null;
}

function refuseTaken(account: Account, phone: string) {
  // Looks only among accounts of the same role: a driver may take a number that a rider uses. The
  // account's own present number counts as taken too.
  if (findAccount(account.role, phone)) refuse(409, 'Số điện thoại này đã có tài khoản.');
}

/**
 * Number and id are both part of the subject, so a code belongs to one request and cannot confirm
 * a later one for the same number. Sending, checking and closing must all use this text.
 */
const subjectOf = (change: PhoneChange) => `phone change to ${change.phone} ${change.id}`;

function viewOf(change: PhoneChange) {
  // The reported end of the code is the earliest of three. At 12:00, with a request that ends at
  // 12:30 and a code that ends at 12:10, the limit is 12:05 and that is reported. If the request
  // ends at 12:03, the answer is 12:03.
  const latestEnd = Math.min(change.expiresAt, now() + LONGEST_CODE_MS);
  return {
    requestId: change.id,
    phone: change.phone,
    status: change.status,
    serverTime: timeText(),
    requestExpiresAt: timeText(change.expiresAt),
    otpExpiresAt: change.codeExpiresAt === null ? '' : timeText(Math.min(change.codeExpiresAt, latestEnd)),
    retryAfterSec: 0,
    rejectionReason: change.rejectionReason,
    subscriberInfoProofUrl: change.proofUrl,
  };
}

/**
 * A driver also gets the dossier, which is read anew for each answer. For a rider the condition is
 * false, and spreading false adds nothing.
 */
const resultOf = (account: Account, change: PhoneChange) => ({
  request: viewOf(change),
  session: change.session,
  ...(account.role === 'driver' && { onboarding: dossierView(account) }),
});
