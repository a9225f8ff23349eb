import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';

/** "seen" until a sign-out or a registration makes the introduction due again. */
export type PermissionIntroState = 'seen' | 'signed-out' | 'registration-pending';
type Role = 'rider' | 'driver';

const LIMIT_MS = 1_500; // the next screen waits for this
const storageKey = (role: Role) =>
  role === 'driver' ? '@zuvo/permission_introduction_v2/driver' : '@zuvo/permission_introduction_v1/rider';

const known = new Map<Role, PermissionIntroState>(); // what was read or written in this run
let lastWrite: Promise<void> = Promise.resolve();

/** Null if the introduction was never shown on this phone. */
export async function readPermissionIntroState(role: Role): Promise<PermissionIntroState | null> {
  if (!known.has(role)) {
    const stored = readState(await resolveWithin(storage.get(storageKey(role)), LIMIT_MS, null));
    if (stored && !known.has(role)) known.set(role, stored);
  }
  return known.get(role) ?? null;
}

export async function rememberPermissionIntroState(role: Role, state: PermissionIntroState): Promise<void> {
  if (known.get(role) === state) return;
  known.set(role, state);
  lastWrite = lastWrite.then(() => storage.set(storageKey(role), state)).catch(() => {});
  await resolveWithin(lastWrite, LIMIT_MS, undefined);
}

function readState(stored: string | null): PermissionIntroState | null {
  switch (stored) {
    case 'seen':
    case 'signed-out':
    case 'registration-pending':
      return stored;
    case 'granted': // written by older versions
    case 'dismissed':
      return 'seen';
    default:
      return null;
  }
}
