import { storage } from '@/platform/storage';
import type { UserRole } from '../config/appVariant';

const PHONE_KEYS = { rider: 'auth_last_phone_rider', driver: 'auth_last_phone_driver' };
const LAST_ROLE_KEY = 'auth_last_role';
const SHORTEST_PHONE = 8;

/** The number of the last sign-in, offered at the next one: it outlives the session. */
export async function setRememberedPhone(role: UserRole, phone: string): Promise<void> {
  const usable = usablePhone(phone);
  if (usable) await storage.setMany({ [PHONE_KEYS[role]]: usable, [LAST_ROLE_KEY]: role });
}

export async function getRememberedPhone(role: UserRole): Promise<string | null> {
  return usablePhone(await storage.get(PHONE_KEYS[role]).catch(() => null));
}

export function clearRememberedPhone(role: UserRole): Promise<void> {
  return storage.remove(PHONE_KEYS[role]);
}

export function clearRememberedPhones(): Promise<void> {
  return storage.removeMany([PHONE_KEYS.rider, PHONE_KEYS.driver, LAST_ROLE_KEY]);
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
