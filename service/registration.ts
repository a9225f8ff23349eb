// Registration of riders and drivers: proof of the phone number, field checks, the application itself.
import { z } from 'zod';
import { DRIVER_REGISTRATION_AGE_CODE, driverRegistrationAgeError } from '../src/core/text/driverRegistrationRules.ts';
import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import {
  accept,
  accountById,
  createAccount,
  findAccount,
  inviterIdOf,
  isEmailTaken,
  lockedAccount,
  referrerOf,
  signIn,
} from './base/accounts.ts';
import { now } from './base/clock.ts';
import { checkCode, codeAnswer, codeState, isProven, openCode, otpDelivery, proofFor, sendCode } from './base/codes.ts';
import { day, displayName, phone, type Role, referralCode, role, sixDigits, uuid } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep, setting } from './base/state.ts';
import { openDossier } from './dossier/firstDossiers.ts';

/**
 * Takes a new rider or driver from a phone code to a signed-in account. The phone calls send a
 * code, report on it and exchange the right digits for a proof, and registration then demands that
 * proof for the same role and number. Whether the number already has an account is checked when a
 * code is requested, when it is verified and again at registration, because one may have appeared
 * in between. Accounts are created after all these checks, so a refused application leaves none
 * behind.
 */
const DAY_MS = 24 * 3600_000;

/**
 * Remembers which account a driver's registration key produced. An entry past `until` is ignored
 * when looked up, not removed, and a later registration with the same key overwrites it.
 */
const state = keep('registration', () => ({
  accountsByKey: new Map<string, { accountId: string; until: number }>(), // by registrationKey
}));

/**
 * The one place that builds the subject under which codes and proofs are kept. The role is part of
 * it, so a number verified for a rider is not thereby verified for a driver.
 */
const phoneSubject = (role: Role, phone: string) => `registration phone ${role} ${phone}`;

const email = z.email().max(255).toLowerCase();

/**
 * The version fields are literals, so an app that accepted another version fails the body check
 * before the handler runs. The driver's schemas below do the same.
 */
const riderApplication = z.strictObject({
  phone,
  applicantName: displayName,
  email: email.optional(),
  referralCode: referralCode.optional(),
  profilePhotoUrl: z.string().startsWith('/uploads/').optional(),
  privacyPolicyVersion: z.literal('8'),
  termsVersion: z.literal('8'),
});

const anyDriverApplication = {
  phone,
  phoneVerificationProof: z.string().min(1),
  email,
  referralCode: referralCode.optional(),
  privacyPolicyVersion: z.literal('8'),
  partnerAgreementVersion: z.literal('7'),
};
const basicDriverApplication = {
  ...anyDriverApplication,
  applicantInformation: z.strictObject({
    fullName: z.string().trim().min(1),
    idNumber: z.string().regex(/^[0-9]{12}$/),
    dateOfBirth: day,
    gender: z.enum(['MALE', 'FEMALE', 'OTHER']),
    operatingProvince: z.enum(['TP Hồ Chí Minh', 'Hà Nội']),
  }),
};
/**
 * One variant for bikes and four generated for cars, two fuels times two sizes: `CAR_GAS_4`,
 * `CAR_GAS_6`, `CAR_ELECTRIC_4` and `CAR_ELECTRIC_6`.
 */
const driverApplication = z.discriminatedUnion('vehicleType', [
  z.strictObject({
    ...basicDriverApplication,
    vehicleType: z.literal('BIKE'),
    bikeVehicleClass: z.enum(['MANUAL', 'ELECTRIC']),
    fuelType: z.enum(['GASOLINE', 'ELECTRIC']),
  }),
  ...(['GAS', 'ELECTRIC'] as const).flatMap((fuel) =>
    ([4, 6] as const).map((passengers) => {
      // The vehicle type says `GAS` where the fuel field says `GASOLINE`. For `CAR_GAS_4`, both
      // `fuelType` fields must be `GASOLINE` and `passengers` must be 4, so the three statements
      // cannot contradict each other.
      const fuelType = z.literal(fuel === 'GAS' ? 'GASOLINE' : 'ELECTRIC');
      return z.strictObject({
        ...basicDriverApplication,
        vehicleType: z.literal(`CAR_${fuel}_${passengers}`),
        fuelType,
        vehicleSelection: z.strictObject({ fuelType, passengers: z.literal(passengers) }),
      });
    }),
  ),
]);
/**
 * Asks only for what `registerDriver` reads, and its type is that function's parameter, so
 * applications of the stricter schema fit as well. Loose objects keep unknown keys, which
 * therefore reach the application stored with the account.
 */
const olderDriverApplication = z.looseObject({
  ...anyDriverApplication,
  applicantInformation: z.looseObject({ fullName: z.string(), dateOfBirth: day }),
  vehicleType: z.string(),
});

const onboardingCapabilities = setting(
  'onboardingCapabilities',
  z.strictObject({
    version: z.number(),
    directRegistrationEnabled: z.boolean(),
    basicRegistrationEnabled: z.boolean(),
  }),
  { version: 2, directRegistrationEnabled: true, basicRegistrationEnabled: true },
);

export const registration: Resource = {
  routes({ anyone }) {
    const ownPhone = { role, phone };

    anyone.post(
      '/auth/registration-phone/request',
      {
        body: z.strictObject({
          ...ownPhone,
          restart: z.literal(true).optional(),
          failedChallenge: z.string().min(1).optional(),
        }),
      },
      ({ body }) => {
        refuseExistingAccount(body.role, body.phone);
        const subject = phoneSubject(body.role, body.phone);
        // A failed challenge forces a restart only while it is still the open code for this
        // number. A late report about an earlier code does not replace the newer one.
        const hasFailed = body.failedChallenge !== undefined && openCode(subject)?.id === body.failedChallenge;
        return phoneCodeAnswer(sendCode(subject, { restart: body.restart || hasFailed }));
      },
    );
    // Gives back the open code's answer without sending anything, for an app that has lost it.
    // With no open code the answer is empty.
    anyone.post('/auth/registration-phone/recover', { body: z.strictObject(ownPhone) }, ({ body }) => {
      const open = openCode(phoneSubject(body.role, body.phone));
      return open ? phoneCodeAnswer(open) : undefined;
    });
    anyone.post(
      '/auth/registration-phone/status',
      { body: z.strictObject({ ...ownPhone, challenge: z.string() }) },
      ({ body }) => {
        const { gatewayOutcome } = otpDelivery;
        const subject = phoneSubject(body.role, body.phone);
        // Hides the module's `state` inside this handler. The status is that of the challenge the
        // app names, whereas `code` is whatever is open for the number now.
        const state = codeState(subject, body.challenge);
        const code = openCode(subject);
        return {
          ...state,
          // This call has no status PENDING: a code that staff have yet to tell the user is ACTIVE here.
          ...(state.status === 'PENDING' && code ? { status: 'ACTIVE', expiresAt: codeAnswer(code).expiresAt } : {}),
          ...(gatewayOutcome ? { gatewayOutcome } : {}),
        };
      },
    );
    anyone.post(
      '/auth/registration-phone/verify',
      { body: z.strictObject({ ...ownPhone, challenge: z.string(), code: sixDigits }) },
      ({ body }) => {
        refuseExistingAccount(body.role, body.phone);
        const challenge = checkCode(phoneSubject(body.role, body.phone), body.code, {
          challengeId: body.challenge,
          refusal: 'REGISTRATION_PHONE_OTP_INVALID',
        });
        // The proof is requested for `DAY_MS`, 24 × 3,600,000 = 86,400,000 milliseconds, which
        // leaves time to fill in the rest of the application.
        return { role: body.role, phone: body.phone, ...proofFor(challenge, DAY_MS) };
      },
    );

    // Only a hint for the form, since nothing is reserved: registration checks the address again.
    anyone.post('/auth/registration-email/check', { body: z.strictObject({ ...ownPhone, email }) }, ({ body }) => ({
      available: !isEmailTaken(body.role, body.email),
    }));
    anyone.get('/invite/validate/:code', {}, ({ params }) => ({ code: referrerOf(params.code).referralCode }));

    anyone.post(
      '/auth/rider/register-direct',
      {
        body: z.strictObject({
          application: riderApplication,
          phoneVerificationProof: z.string(),
          emailVerificationProof: z.string().optional(),
          phoneVerificationCode: sixDigits.optional(),
          password: sixDigits.optional(),
        }),
      },
      ({ body: { application, ...body } }) => {
        const { phone, email } = application;
        refuseExistingAccount('rider', phone);
        requirePhoneProof('rider', phone, body.phoneVerificationProof);
        // The e-mail is optional for riders, so the check is skipped without one. Drivers must
        // give one.
        if (email && isEmailTaken('rider', email)) refuseTakenEmail();
        // Looked up before the account is created, so that a failure here leaves no account
        // behind.
        const referrerId = inviterIdOf(application.referralCode);

        const account = createAccount('rider', phone, {
          pin: body.password ?? null,
          name: application.applicantName,
          email: email ?? null,
          avatar: application.profilePhotoUrl ?? null,
          referrerId,
        });
        accept(account, 'RIDER_PRIVACY', application.privacyPolicyVersion);
        accept(account, 'RIDER_TERMS', application.termsVersion);
        return signIn(account);
      },
    );

    anyone.get('/auth/driver/onboarding-capabilities', {}, () => onboardingCapabilities);
    anyone.post(
      '/auth/driver/register-basic',
      { body: z.strictObject({ application: driverApplication, registrationKey: uuid }) },
      ({ body }) => registerDriver(body.application, body.registrationKey),
    );
    // Shares `registerDriver` and its keys with the call above, so a key used on one path is
    // recognised on the other.
    anyone.post(
      '/auth/driver/register-direct',
      { body: z.strictObject({ application: olderDriverApplication, registrationKey: uuid }) },
      ({ body }) => registerDriver(body.application, body.registrationKey),
    );
  },
};

/**
 * Both driver calls end here. The steps run from recognising a repeat, through the checks, to
 * creating the account and everything that hangs on it.
 */
function registerDriver(application: z.infer<typeof olderDriverApplication>, registrationKey: string) {
  const earlier = state.accountsByKey.get(registrationKey);
  const existing = earlier && earlier.until > now() ? accountById(earlier.accountId) : null;
  // A repeat with the same key within a day signs in to the account made the first time. Without
  // this, an app that lost the first answer would be refused below, because the number now has an
  // account.
  if (existing) return signIn(existing);

  const { phone, email, applicantInformation } = application;
  refuseExistingAccount('driver', phone);
  requirePhoneProof('driver', phone, application.phoneVerificationProof);
  const ageError = driverRegistrationAgeError(applicantInformation.dateOfBirth, vietnamDateKey(now()));
  // `ageError` is itself the message for the user, and a falsy one means that the age is accepted.
  if (ageError) refuse(422, ageError, DRIVER_REGISTRATION_AGE_CODE);
  if (isEmailTaken('driver', email)) refuseTakenEmail();
  const referrerId = inviterIdOf(application.referralCode);

  const account = createAccount('driver', phone, {
    name: applicantInformation.fullName,
    email,
    referrerId,
    driverApplication: application,
  });
  // Needs the account, so it can only follow its creation.
  openDossier(account);
  accept(account, 'DRIVER_PRIVACY', application.privacyPolicyVersion);
  accept(account, 'DRIVER_PARTNER_AGREEMENT', application.partnerAgreementVersion);
  // Recorded once the dossier and both acceptances are in place, so a key never points to an
  // account for which one of these steps failed. The day counts from now, not from the phone's
  // verification.
  state.accountsByKey.set(registrationKey, { accountId: account.id, until: now() + DAY_MS });
  return signIn(account);
}

/**
 * Adds how codes are delivered to the plain code answer. Request and recover both use it, so the
 * app reads the same shape from either.
 */
const phoneCodeAnswer = (challenge: Parameters<typeof codeAnswer>[0]) => ({
  ...codeAnswer(challenge),
  delivery: otpDelivery.delivery,
  smsGateway: otpDelivery.smsGateway,
});

function refuseExistingAccount(role: Role, phone: string) {
  const account = findAccount(role, phone);
  // The locked case comes first, because the refusal below would match a locked account too.
  if (account?.locked) lockedAccount();
  if (account) refuse(409, 'Số điện thoại này đã có tài khoản.', 'REGISTRATION_PHONE_ACCOUNT_EXISTS');
}

/**
 * Callers need no result: when this returns, the proof holds, otherwise the request has ended with
 * a 400.
 */
function requirePhoneProof(role: Role, phone: string, proof: string) {
  if (isProven(phoneSubject(role, phone), proof)) return;
  refuse(400, 'Vui lòng xác minh lại số điện thoại.', 'REGISTRATION_PHONE_VERIFICATION_REQUIRED');
}

function refuseTakenEmail(): never {
  refuse(409, 'Email này đã được dùng cho tài khoản khác.', 'EMAIL_ALREADY_REGISTERED');
}
