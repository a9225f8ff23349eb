// Proving an e-mail address by a code, before it is saved.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, accountField, findAccount, isEmailTaken } from './base/accounts.ts';
import { checkCode, closeCode, codeAnswer, isProven, openCode, proofFor, sendCode } from './base/codes.ts';
import { phone, role, sixDigits } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';

/**
 * Fifteen minutes, 900,000 ms, in which a checked code can still be turned into a saved address.
 */
const PROOF_MS = 15 * 60_000;

interface Verification {
  requestId: string;
  email: string;
  /**
   * There is no state for success: saveProvenEmail deletes the whole record once the address is
   * saved.
   */
  status: 'PENDING' | 'REJECTED';
  rejectionReason: string | null;
}

/**
 * One request for each account; a new one replaces the old, along with any rejection.
 */
const state = keep('emailVerifications', () => ({ verifications: new Map<string, Verification>() })); // by account id

/**
 * Lowercases the address, so that requests, code subjects and saved addresses compare equal
 * whatever case the user typed.
 */
const email = z.email().max(255).toLowerCase();

accountField('email', email.nullable(), (account, address) => {
  account.email = address;
});
accountField('emailVerified', z.boolean(), (account, isVerified) => {
  account.emailVerified = isVerified;
});

export const emailVerification: Resource = {
  routes({ signedIn, local }) {
    signedIn.get('/me/email-verification', {}, ({ account }) => {
      const verification = state.verifications.get(account.id);
      if (!verification) return null;
      // Looks for the code of the latest requested address, since the address is part of the
      // subject.
      const code = openCode(subjectOf(account, verification.email));
      if (code) return { ...verification, ...codeAnswer(code) };
      // A rejection stays until the user has read it, so it outlives the code. The answer still has the code's fields.
      const ended = { id: verification.requestId, expiresAt: Number.POSITIVE_INFINITY };
      // A pending request whose code is no longer open answers null, just as if none had been
      // made.
      return verification.status === 'REJECTED' ? { ...verification, ...codeAnswer(ended) } : null;
    });

    signedIn.post('/me/email-verification/request', { body: z.strictObject({ email }) }, ({ account, body }) => {
      // Comes before sendCode, so no code is sent for an address that is refused.
      refuseTaken(account, body.email);
      const code = sendCode(subjectOf(account, body.email), { restart: true });
      // A fresh id for each request keeps a late acknowledgement of the previous one from deleting
      // this one.
      const requestId = randomUUID();
      state.verifications.set(account.id, { requestId, email: body.email, status: 'PENDING', rejectionReason: null });
      return { requestId, ...codeAnswer(code) };
    });

    signedIn.post(
      '/me/email-verification/verify',
      { body: z.strictObject({ email, challenge: z.string(), code: sixDigits }) },
      ({ account, body }) => {
        // Checked again because another account may have taken the address since the code was
        // sent.
        refuseTaken(account, body.email);
        const challenge = checkCode(subjectOf(account, body.email), body.code, {
          challengeId: body.challenge,
          refusal: 'EMAIL_VERIFICATION_INVALID',
        });
        // Hands out a proof and saves nothing; the address changes when saveProvenEmail receives
        // that proof.
        return { email: body.email, ...proofFor(challenge, PROOF_MS) };
      },
    );

    signedIn.post(
      '/me/email-verification/acknowledge',
      { body: z.strictObject({ requestId: z.string() }) },
      ({ account, body }) => {
        // An id that no longer matches deletes nothing and still gets ok, so acknowledging twice
        // does no harm.
        if (state.verifications.get(account.id)?.requestId === body.requestId) state.verifications.delete(account.id);
        return { ok: true };
      },
    );

    local.post(
      '/__local/email-verifications/:phone/play',
      { body: z.strictObject({ as: z.literal('operator'), role, step: z.literal('reject'), reason: z.string() }) },
      ({ params, body }) => {
        const account = findAccount(body.role, phone.parse(params.phone));
        const verification = account && state.verifications.get(account.id);
        if (!verification) refuse(404, 'There is no such request.');
        // Changes the stored record in place, so the next GET shows the rejection. The code itself
        // is not closed here.
        Object.assign(verification, { status: 'REJECTED', rejectionReason: body.reason });
        return { ok: true };
      },
    );
  },
};

/** Saves a proven address. If a driver has asked for another address since, the proof of the first is refused. */
export function saveProvenEmail(account: Account, newEmail: string, proof: string | undefined) {
  const address = email.parse(newEmail);
  // Must come before the proof check, because the first save has already closed the code.
  if (account.email === address && account.emailVerified) return; // sent again after a lost answer
  refuseTaken(account, address);
  const latest = state.verifications.get(account.id);
  // Applies to drivers with a request on record. A rider, or a driver without one, goes straight
  // on to the proof check.
  if (account.role === 'driver' && latest && latest.email !== address) {
    refuse(409, 'Yêu cầu đổi email này đã được thay bằng yêu cầu mới.', 'DRIVER_EMAIL_CHANGE_STALE');
  }
  if (!isProven(subjectOf(account, address), proof)) {
    refuse(400, 'Vui lòng xác minh lại email.', 'EMAIL_VERIFICATION_INVALID');
  }
  // Reached after every refusal has been passed, so a failed attempt leaves the code and the
  // request in place for another try.
  closeCode(subjectOf(account, address));
  state.verifications.delete(account.id);
  account.email = address;
  account.emailVerified = true;
}

/**
 * Joins address and account, so a code sent for one address cannot prove another, nor serve a
 * different account. Sending, checking, proving and closing must all build the subject here.
 */
const subjectOf = (account: Account, email: string) => `e-mail ${email} of ${account.id}`;

/**
 * Shared by request, verify and save, so a conflict gives the same 409 at each step.
 */
function refuseTaken(account: Account, email: string) {
  if (isEmailTaken(account.role, email, account)) {
    refuse(409, 'Email này đã được dùng cho tài khoản khác.', 'EMAIL_ALREADY_REGISTERED');
  }
}
