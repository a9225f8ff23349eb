import { answerStatus } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, setRememberedPhone } from '@/core/session/rememberedPhones';
import type { UserProfile } from '@/core/session/sessionTypes';
import { driverService } from '@/rides/service/driverService';
import { profileService } from '@/wallet/profileService';
import { assertAppliedContactPhone, completeContactVerification } from '../contact/contactChangeRules';
import { type PhoneChangeRequest, type PhoneChangeResult, phoneChangeServiceOf } from '../contact/phoneChangeService';
import { sendPhoneCode } from '../contact/sendPhoneCode';
import { saveProfileUpdate } from '../review/profileUpdate';
import { type PhoneChangeDeadlines, phoneChangeDeadlines } from './phoneChangeDeadlines';

/** A request whose code may still be entered, or has yet to be sent. Its ends are on this phone's clock. */
export type OpenPhoneChange = Omit<PhoneChangeRequest, 'otpExpiresAt'> & PhoneChangeDeadlines;

type SentPhoneChange = Pick<PhoneChangeRequest, 'requestId' | 'phone'>;

/** Whose number is being changed. A step ends with its signal and with the session it began in. */
export interface PhoneChangeStep {
  role: UserRole;
  signal: AbortSignal;
}

const opened = (request: PhoneChangeRequest): OpenPhoneChange => ({ ...request, ...phoneChangeDeadlines(request) });

/** The number that the account has now, and the change that waits for its code. */
export async function readPhoneState({ role, signal }: PhoneChangeStep) {
  const account =
    role === 'driver'
      ? driverService.getMe({ signal, silent: true })
      : profileService.getMe({ force: true, skipNetworkNotice: true });
  const [{ phone }, open] = await Promise.all([account, readOpenChange({ role, signal })]);
  return { phone: phone ?? '', open };
}

/** null also for a request whose code has lapsed: the user is back at the number, and may have corrected it. */
export async function readOpenChange({ role, signal }: PhoneChangeStep): Promise<OpenPhoneChange | null> {
  const request = await phoneChangeServiceOf(role).getMine(signal, { skipNetworkNotice: true });
  if (request?.status !== 'PENDING' && request?.status !== 'ACTIVE') return null;
  const open = opened(request);
  return (open.otpExpiresAt ?? open.expiresAt) > steadyNow() ? open : null;
}

/** Has a code sent to the number. One that is out already still counts: `previous` then comes back with its newest times. */
export async function requestPhoneCode(
  phone: string,
  previous: OpenPhoneChange | null,
  { role, signal }: PhoneChangeStep,
): Promise<OpenPhoneChange> {
  if (previous) {
    const open = await readOpenChange({ role, signal });
    if (open?.otpExpiresAt && isSameChange(open, previous)) return open;
  }
  return saveProfileUpdate(
    async () => opened(await phoneChangeServiceOf(role).request(phone, signal)),
    async () => {
      const open = await readOpenChange({ role, signal });
      return open?.phone === phone ? open : null;
    },
    sameSession(signal),
  );
}

/** Sends the code. Answers the account with its new number, once the app goes on in the session that came with it. */
export function verifyPhoneCode(change: OpenPhoneChange, code: string, step: PhoneChangeStep): Promise<UserProfile> {
  const { role, signal } = step;
  return settle(change, step, (isCurrent) =>
    saveProfileUpdate(
      () => sendPhoneCode(role, change, code, signal),
      () => phoneChangeServiceOf(role).result(change.requestId, signal),
      isCurrent,
    ),
  );
}

/** What has become of a code that got no clear answer. Fails when it has changed nothing (`isNotChanged`). */
export function readPhoneResult(change: SentPhoneChange, step: PhoneChangeStep): Promise<UserProfile> {
  return settle(change, step, () => phoneChangeServiceOf(step.role).result(change.requestId, step.signal));
}

/** Refused, or no longer known: the number is the old one. */
export function isNotChanged(error: unknown): boolean {
  const status = answerStatus(error);
  return status === 409 || status === 404;
}

export const isSameChange = (one: OpenPhoneChange, other: OpenPhoneChange): boolean =>
  one.requestId === other.requestId && one.phone === other.phone;

const sameSession = (signal: AbortSignal, token = useAuthStore.getState().token) => {
  return () => !signal.aborted && useAuthStore.getState().token === token;
};

async function settle(
  change: SentPhoneChange,
  { role, signal }: PhoneChangeStep,
  send: (isCurrent: () => boolean) => Promise<PhoneChangeResult>,
): Promise<UserProfile> {
  const { token, profile, refreshDriverSession, refreshRiderSession } = useAuthStore.getState();
  const current = sameSession(signal);
  const result = await send(current);
  const { session } = result;
  assertAppliedContactPhone(result, { id: profile?.id ?? '', role }, change);
  const takeOver = role === 'driver' ? refreshDriverSession : refreshRiderSession;
  await completeContactVerification({
    current,
    sync: () => takeOver(session, token ?? '', signal),
    appliedCurrent: sameSession(signal, session.token),
  });
  await setRememberedPhone(role, session.profile.phone).catch(() => {}); // the next sign-in then offers the old one
  await forgetPhoneMove(role);
  return session.profile;
}
