import { storage } from '@/platform/storage';
import { isRecord } from '../api/readFields';
import type { UserRole } from '../config/appVariant';

const PHONE_KEYS = { rider: 'auth_last_phone_rider', driver: 'auth_last_phone_driver' };
const MOVE_KEYS = { rider: 'auth_phone_move_rider', driver: 'auth_phone_move_driver' };
const LAST_ROLE_KEY = 'auth_last_role';
const SHORTEST_PHONE = 8;

/** Stores the number of the last sign-in. It stays after a sign-out, because the next sign-in offers it. */
export async function setRememberedPhone(role: UserRole, phone: string): Promise<void> {
  const usable = usablePhone(phone);
  if (usable) await storage.setMany({ [PHONE_KEYS[role]]: usable, [LAST_ROLE_KEY]: role });
}

export async function getRememberedPhone(role: UserRole): Promise<string | null> {
  return usablePhone(await storage.get(PHONE_KEYS[role]).catch(() => null));
}

export function clearRememberedPhone(role: UserRole): Promise<void> {
  return storage.removeMany([PHONE_KEYS[role], MOVE_KEYS[role]]);
}

export function clearRememberedPhones(): Promise<void> {
  return storage.removeMany([...Object.values(PHONE_KEYS), ...Object.values(MOVE_KEYS), LAST_ROLE_KEY]);
}

/**
 * A change of an account's phone number whose outcome is unknown: the code was sent, but no answer has come. It stays
 * stored after a sign-out, because it tells which number may sign in.
 */
export interface PhoneMove {
  accountId: string;
  requestId: string;
  from: string;
  to: string;
  /** By the phone's clock. */
  sentAt: number;
}

export function notePhoneMove(role: UserRole, move: PhoneMove): Promise<void> {
  return storage.set(MOVE_KEYS[role], JSON.stringify(move));
}

export async function readPhoneMove(role: UserRole): Promise<PhoneMove | null> {
  const text = await storage.get(MOVE_KEYS[role]).catch(() => null);
  try {
    const move: unknown = JSON.parse(text ?? 'null');
    return isRecord(move) && usablePhone(String(move.to)) ? (move as unknown as PhoneMove) : null;
  } catch {
    return null;
  }
}

/** Never fails: if the change stays stored, its outcome is only looked up once more. */
export function forgetPhoneMove(role: UserRole): Promise<void> {
  return storage.remove(MOVE_KEYS[role]).catch(() => {});
}

export async function getLastAuthRole(): Promise<UserRole> {
  return (await storage.get(LAST_ROLE_KEY).catch(() => null)) === 'driver' ? 'driver' : 'rider';
}

export function setLastAuthRole(role: UserRole): Promise<void> {
  return storage.set(LAST_ROLE_KEY, role);
}

export async function hasAnyRememberedPhone(): Promise<boolean> {
  const phones = await Promise.all([getRememberedPhone('rider'), getRememberedPhone('driver')]);
  return phones.some(Boolean);
}

function usablePhone(text: string | null): string | null {
  const phone = text?.trim() ?? '';
  return phone.length >= SHORTEST_PHONE ? phone : null;
}
