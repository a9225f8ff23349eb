import { randomUUID } from '@/platform/crypto';
import { secureStorage } from '@/platform/secureStorage';
import { steadyNow } from '../clock/steadyNow';
import { mutateAuthStorage } from '../session/authStorage';
import { UUID_RE } from '../text/fieldPatterns';
import type { DriverApplication, DriverRegistration } from './registrationRequests';

/** A driver's registration that was prepared and may not have reached the server. */
export interface DriverRegistrationAttempt extends DriverRegistration {
  phone: string;
  /** A time of `steadyNow`. */
  createdAt: number;
}

const ATTEMPT_KEY = 'driver_direct_registration_attempt';
const VALID_MS = 24 * 3_600_000;
const fail = () => {
  throw new Error('Chưa kiểm tra được đăng ký trên thiết bị. Vui lòng thử lại.');
};

/** The stored attempt of this number, if it can still be sent. An attempt that is expired or damaged is removed. */
export async function readDriverRegistrationAttempt(phone: string): Promise<DriverRegistrationAttempt | null> {
  const text = await secureStorage.get(ATTEMPT_KEY).catch(fail);
  if (text === null) return null;

  const attempt = parseAttempt(text);
  if (!attempt) {
    mutateAuthStorage(async () => {
      if ((await secureStorage.get(ATTEMPT_KEY)) === text) await secureStorage.remove(ATTEMPT_KEY);
    }).catch(() => {});
  }
  return attempt?.phone === phone ? attempt : null;
}

/**
 * Returns the attempt to send for an application. If one was stored within the last day, that is the one, with its own
 * key and application: the server may have created the account, and only the same key finds it again.
 */
export function saveDriverRegistrationAttempt(
  application: DriverApplication,
  kind: 'full' | 'basic' = 'full',
): Promise<DriverRegistrationAttempt> {
  return mutateAuthStorage(async () => {
    const { phone } = application;
    const known = await readDriverRegistrationAttempt(phone);
    if (known) return known;

    const attempt: DriverRegistrationAttempt = {
      phone,
      registrationKey: randomUUID(),
      createdAt: steadyNow(),
      ...(kind === 'basic' && { kind }),
      application,
    };
    await secureStorage.set(ATTEMPT_KEY, JSON.stringify(attempt)).catch(fail);
    return attempt;
  });
}

/** Forgets the attempt with this key, once its outcome is final. Never fails. */
export function clearDriverRegistrationAttempt(registrationKey: string): Promise<void> {
  return mutateAuthStorage(async () => {
    const stored = parseAttempt((await secureStorage.get(ATTEMPT_KEY)) ?? 'null');
    if (stored?.registrationKey === registrationKey) await secureStorage.remove(ATTEMPT_KEY);
  }).catch(() => {});
}

function parseAttempt(text: string): DriverRegistrationAttempt | null {
  try {
    const attempt: DriverRegistrationAttempt = JSON.parse(text);
    const ageMs = Math.abs(steadyNow() - attempt.createdAt); // if the clock was set back, `createdAt` is in the future
    const isValid =
      [undefined, 'full', 'basic'].includes(attempt.kind) &&
      UUID_RE.test(attempt.registrationKey) &&
      ageMs < VALID_MS &&
      typeof attempt.phone === 'string' &&
      attempt.application.phone === attempt.phone;
    return isValid ? attempt : null;
  } catch {
    return null;
  }
}
