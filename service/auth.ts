// Sign-in by PIN and by code, PIN reset, first PIN. Registration has its own file.
import { z } from 'zod';
import { isSupportedLegalRevision } from '../src/core/config/legalRevisions.ts';
import { applicationOf, signUpSubject } from './applications.ts';
import {
  type Account,
  accept,
  accountField,
  endSession,
  findAccount,
  lockedAccount,
  seedAccounts,
  signIn,
} from './base/accounts.ts';
import { forgetFailures, lockedForSec, noteFailure } from './base/attempts.ts';
import { checkCode, closeCode, codeAnswer, codeState, openCode, sendCode } from './base/codes.ts';
import { phone, type Role, role, sixDigits, uuid } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';

/**
 * Filled when a sign-in code is requested and read when it is verified, because the challenge
 * itself keeps neither the device nor the way of signing in.
 */
const state = keep('codeSignIns', () => ({
  /** By challenge: the device that asked, and whether the account had to sign in by code at that time. */
  requests: new Map<string, { clientId: string; byCode: boolean }>(),
}));

const driverPrivacyRevision = z.string().refine((revision) => isSupportedLegalRevision('DRIVER_PRIVACY', revision));
/**
 * The subject separates codes by purpose, role and phone. Wrong tries are counted by subject as
 * well, so a lock on reset codes does not block sign-in codes.
 */
const signInSubject = (role: Role, phone: string) => `sign-in ${role} ${phone}`;
const resetSubject = (role: Role, phone: string) => `PIN reset ${role} ${phone}`;
/**
 * An account without a PIN has nothing to compare a PIN with, so it needs a code even when
 * signsInByCode is false.
 */
const needsCode = (account: Account) => account.signsInByCode || account.pin === null;

export const auth: Resource = {
  seed: seedAccounts,

  routes({ anyone, signedIn, rider, driver }) {
    anyone.post(
      '/auth/phone/check',
      { body: z.strictObject({ phone, role, intent: z.literal('login').optional(), deviceId: uuid.optional() }) },
      ({ body }) => {
        const account = findAccount(body.role, body.phone);
        if (account?.locked) lockedAccount();
        // An account hides its application, so a completed registration reports no application
        // status.
        const application = account ? null : applicationOf(body.role, body.phone);
        // An EXPIRED application is reported as null, as if there were none. An application
        // approved six minutes ago, with no code sent since, gives AWAITING_OTP with
        // registrationOtpExpired true.
        return {
          exists: account !== null,
          hasPassword: Boolean(account?.pin),
          requiresLoginOtp: account?.signsInByCode ?? false,
          socialLoginOnly: account?.socialSignInOnly ?? false,
          applicationStatus: !application || application.status === 'EXPIRED' ? null : application.status,
          registrationOtpExpired:
            application?.status === 'AWAITING_OTP' && !openCode(signUpSubject(body.role, body.phone)),
        };
      },
    );

    anyone.post(
      '/auth/login',
      { body: z.strictObject({ phone, password: sixDigits, role, deviceId: uuid.optional() }) },
      ({ body }) => {
        const account = findAccount(body.role, body.phone);
        // Without an application the answer has the status and text of a wrong PIN. With one, even
        // an expired one, it is 403 and carries the application's status.
        if (!account) {
          const applicationStatus = applicationOf(body.role, body.phone)?.status;
          refuse(applicationStatus ? 403 : 400, 'Sai số điện thoại hoặc mã PIN.', undefined, { applicationStatus });
        }
        if (account.locked) lockedAccount();
        // Must come before checkPin: otherwise any PIN sent for an account that has none would
        // count as a wrong attempt.
        if (needsCode(account)) refuse(403, 'Vui lòng đăng nhập bằng mã xác minh.', 'LOGIN_OTP_REQUIRED');
        checkPin(account, body.password);
        return signIn(account, body.deviceId);
      },
    );

    signedIn.post('/auth/logout', { body: z.strictObject({ deviceId: uuid }).nullish() }, ({ token }) => {
      endSession(token);
      return { ok: true };
    });

    anyone.post('/auth/login-otp/request', { body: z.strictObject({ role, phone, clientId: uuid }) }, ({ body }) => {
      const account = accountOf(body.role, body.phone);
      // A code that is still valid is kept, so a second request within its five minutes gets the
      // same challenge id and overwrites the entry below with the newest device.
      const challenge = sendCode(signInSubject(body.role, body.phone));
      state.requests.set(challenge.id, { clientId: body.clientId, byCode: needsCode(account) });
      return codeAnswer(challenge);
    });

    anyone.post(
      '/auth/login-otp/verify',
      { body: z.strictObject({ role, phone, challenge: z.string().min(1), code: sixDigits }) },
      ({ body }) => {
        const account = accountOf(body.role, body.phone);
        const request = state.requests.get(body.challenge);
        // Read before checkCode, which sets `accepted` itself. It lets a client repeat a
        // verification whose answer was lost: if an account without a PIN signs in by code and
        // then sets one, needsCode turns from true to false, yet the repeat is not refused with
        // 409.
        const isRepeated = openCode(signInSubject(body.role, body.phone))?.accepted;
        // A challenge with no remembered request skips this test and is left to checkCode, which
        // compares its id with the open challenge.
        if (request && !isRepeated && request.byCode !== needsCode(account)) {
          refuse(409, 'Cách đăng nhập của tài khoản đã thay đổi. Vui lòng thử lại.', 'LOGIN_OTP_CHANGED');
        }
        checkCode(signInSubject(body.role, body.phone), body.code, { challengeId: body.challenge });
        // With a device id, signIn simply ends an earlier session of that device and marks those
        // of other devices as replaced. A rider passes null, so all earlier sessions are marked as
        // replaced.
        return signIn(account, body.role === 'driver' ? request?.clientId : null);
      },
    );

    anyone.post(
      '/auth/otp/request',
      { body: z.strictObject({ phone, purpose: z.literal('reset'), role }) },
      ({ body }) => {
        // Called only for its refusals, so that no code is sent for an unknown or locked account.
        accountOf(body.role, body.phone);
        const subject = resetSubject(body.role, body.phone);
        sendCode(subject);
        return { sent: true, otpState: codeState(subject) };
      },
    );

    // Does not look for an account: a number that was never sent a code gets the status
    // UNAVAILABLE.
    anyone.post(
      '/auth/otp/status',
      { body: z.strictObject({ phone, role, purpose: z.enum(['reset', 'register']) }) },
      ({ body }) => codeState((body.purpose === 'reset' ? resetSubject : signUpSubject)(body.role, body.phone)),
    );

    anyone.post(
      '/auth/password/reset/verify-otp',
      { body: z.strictObject({ phone, role, otp: sixDigits }) },
      ({ body }) => {
        // Leaves the code open, because the reset itself has to send it again.
        checkResetCode(body);
        return { verified: true };
      },
    );

    anyone.post(
      '/auth/password/reset',
      { body: z.strictObject({ phone, otp: sixDigits, password: sixDigits, role }) },
      ({ body }) => {
        const account = accountOf(body.role, body.phone);
        checkResetCode(body);
        // checkCode accepts the right code repeatedly, so closing it is what limits a code to one
        // reset.
        closeCode(resetSubject(body.role, body.phone));
        // Lifts a lock left by wrong PINs. Otherwise the new PIN would be refused until the five
        // minutes are over.
        forgetFailures(pinAttempts(account));
        account.pin = body.password;
        return { ok: true };
      },
    );

    const firstPin = { body: z.strictObject({ password: sixDigits }) };
    for (const [path, app] of [
      ['/auth/rider/pin', rider],
      ['/auth/driver/pin', driver],
    ] as const) {
      app.get(path, {}, ({ account }) => ({ hasPin: account.pin !== null }));
      app.post(path, firstPin, ({ account, body }) => {
        // This route sets a PIN only where there is none, for example after a sign-in by code.
        // Replacing a PIN goes through the reset, which asks for a code.
        if (account.pin !== null) refuse(409, 'Tài khoản đã có mã PIN.');
        account.pin = body.password;
        return { ok: true };
      });
    }

    driver.post(
      '/auth/driver/accept-privacy',
      { body: z.strictObject({ privacyPolicyVersion: driverPrivacyRevision }) },
      ({ account, body }) => {
        accept(account, 'DRIVER_PRIVACY', body.privacyPolicyVersion);
        return { ok: true };
      },
    );
  },
};

// Setting null takes the PIN away, after which needsCode holds and sign-in by PIN is refused.
accountField('pin', sixDigits.nullable(), (account, pin) => {
  account.pin = pin;
});
accountField('signsInByCode', z.boolean(), (account, signsInByCode) => {
  account.signsInByCode = signsInByCode;
});
accountField('socialSignInOnly', z.boolean(), (account, socialSignInOnly) => {
  account.socialSignInOnly = socialSignInOnly;
});

/**
 * Gives an account that may go on, or refuses: 403 when it is locked, 404 when there is none.
 */
function accountOf(role: Role, phone: string): Account {
  const account = findAccount(role, phone);
  if (account?.locked) lockedAccount();
  return account ?? refuse(404, 'Không tìm thấy tài khoản với số điện thoại này.');
}

/**
 * Wrong tries one to four are answered 400. The fifth starts the lock and is itself answered 429,
 * with about 300 seconds left. During the lock even the right PIN is refused, and tries are not
 * counted, so they do not prolong it.
 */
function checkPin(account: Account, pin: string) {
  const attempts = pinAttempts(account);
  if (lockedForSec(attempts) === 0 && account.pin !== pin) noteFailure(attempts);
  // Read again, because noteFailure may just have started the lock.
  const lockedFor = lockedForSec(attempts);
  if (lockedFor > 0) {
    const error = 'Bạn đã nhập sai mã PIN quá nhiều lần. Vui lòng thử lại sau 5 phút.';
    refuse(429, error, 'PIN_ATTEMPTS', { lockedForSec: lockedFor });
  }
  if (account.pin !== pin) refuse(400, 'Sai số điện thoại hoặc mã PIN.');
  // Only failures in a row count: after four wrong PINs and a right one, the next wrong PIN is the
  // first again.
  forgetFailures(attempts);
}

/**
 * Counted by account id, so the rider and driver accounts of one phone number are locked
 * separately.
 */
const pinAttempts = (account: Account) => `PIN of ${account.id}`;

function checkResetCode({ role, phone, otp }: { role: Role; phone: string; otp: string }) {
  checkCode(resetSubject(role, phone), otp, { refusal: 'PASSWORD_RESET_OTP_INVALID' });
}
