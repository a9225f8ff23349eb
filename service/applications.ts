// Applications that staff must approve. After that, the applicant enters a sign-up code and has an account.
import { z } from 'zod';
import { accept, createAccount, inviterIdOf, signIn } from './base/accounts.ts';
import { checkCode, codeState, sendCode } from './base/codes.ts';
import { phone, type Role, referralCode, role, sixDigits } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource, Routes } from './base/routes.ts';
import { keep } from './base/state.ts';

/**
 * The play route below may set PENDING_REVIEW, AWAITING_OTP or EXPIRED whatever the status was
 * before. COMPLETED is set only when registration succeeds.
 */
interface Application {
  status: 'PENDING_REVIEW' | 'AWAITING_OTP' | 'COMPLETED' | 'EXPIRED';
}

const state = keep('applications', () => ({ applications: new Map<string, Application>() })); // by role and phone

export const applicationOf = (role: Role, phone: string) => state.applications.get(`${role} ${phone}`) ?? null;

/** The sign-up code of an application under review. */
export const signUpSubject = (role: Role, phone: string) => `sign-up ${role} ${phone}`;

export const applications: Resource = {
  routes({ anyone, local }) {
    for (const role of ['rider', 'driver'] as const) finishingRoutes(role, anyone);

    local.post(
      '/__local/applications/:phone/play',
      { body: z.strictObject({ as: z.literal('operator'), role, step: z.enum(['receive', 'approve', 'expire']) }) },
      ({ params, body }) => {
        const status = { receive: 'PENDING_REVIEW', approve: 'AWAITING_OTP', expire: 'EXPIRED' } as const;
        state.applications.set(`${body.role} ${params.phone}`, { status: status[body.step] });
        // Approval has to send a code too: without an open one, the applicant could not pass
        // checkCode, and `/auth/phone/check` would report the registration code as expired.
        if (body.step === 'approve') sendCode(signUpSubject(body.role, params.phone), { restart: true });
        return { ok: true };
      },
    );
  },
};

/** What an applicant does once staff have approved the application. */
function finishingRoutes(role: Role, anyone: Routes['anyone']) {
  // Returns the entry held in the map, not a copy, so a status written to it is kept. A missing
  // application and one in another status get the same answer as an expired code.
  const awaiting = (phone: string) => {
    const application = applicationOf(role, phone);
    if (application?.status !== 'AWAITING_OTP') refuse(400, 'Mã xác minh đã hết hạn.', 'OTP_EXPIRED');
    return application;
  };

  anyone.post(`/${role}-applications/resend-otp`, { body: z.strictObject({ phone }) }, ({ body }) => {
    awaiting(body.phone);
    const subject = signUpSubject(role, body.phone);
    // Replaces a code that is still valid, so the applicant gets the full five minutes again.
    sendCode(subject, { restart: true });
    return { otpState: codeState(subject) };
  });
  anyone.post(
    `/auth/${role}/verify-registration-otp`,
    { body: z.strictObject({ phone, otp: sixDigits }) },
    ({ body }) => {
      awaiting(body.phone);
      // The code stays open after this check, because complete-registration checks the same code
      // once more. If it expires in between, that second check refuses it.
      checkCode(signUpSubject(role, body.phone), body.otp);
      return { ok: true };
    },
  );
  anyone.post(
    `/auth/${role}/complete-registration`,
    {
      body: z.strictObject({
        phone,
        otp: sixDigits,
        password: sixDigits,
        referralCode: referralCode.optional(),
        ...(role === 'driver' ? { privacyPolicyVersion: z.literal('8') } : {}),
      }),
    },
    ({ body }) => {
      const application = awaiting(body.phone);
      checkCode(signUpSubject(role, body.phone), body.otp);
      // An unknown or inactive invite code is refused here, before anything changes. If the status
      // were set first, the application would stay COMPLETED without an account, and `awaiting`
      // would refuse another try.
      const referrerId = inviterIdOf(body.referralCode);
      application.status = 'COMPLETED';
      const account = createAccount(role, body.phone, { pin: body.password, referrerId });
      // A driver has sent revision 8 in the body. A rider's strict body has no such field, so the
      // acceptance follows from registering.
      accept(account, role === 'driver' ? 'DRIVER_PRIVACY' : 'RIDER_PRIVACY', '8');
      return { ...signIn(account), ...(referrerId ? { referralBinding: { ok: true, code: body.referralCode } } : {}) };
    },
  );
}
