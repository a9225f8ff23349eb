import { appInfo } from '@/platform/appInfo';
import { steadyNow } from '../clock/steadyNow';
import type { UserRole } from '../config/appVariant';

const MOST_PROOFS = 10;

/** Kept only in memory, because anybody with a proof can create an account. */
const proofs = new Map<string, { proof: string; expiresAt: number }>();

const proofKey = (role: UserRole, phone: string) => `${role}:${phone}`;

/** The proof that a registration sends for its phone number. Undefined if there is none, or if it has expired. */
export function readRegistrationPhoneProof(role: UserRole, phone: string): string | undefined {
  dropExpired();
  return proofs.get(proofKey(role, phone))?.proof;
}

export function clearRegistrationPhoneProof(role: UserRole, phone: string): void {
  proofs.delete(proofKey(role, phone));
}

export function keepRegistrationPhoneProof(role: UserRole, phone: string, proof: string, validMs: number): void {
  dropExpired();
  proofs.delete(proofKey(role, phone));
  const [oldest] = proofs.keys();
  if (proofs.size >= MOST_PROOFS && oldest) proofs.delete(oldest);
  proofs.set(proofKey(role, phone), { proof, expiresAt: steadyNow() + validMs });
}

function dropExpired(): void {
  for (const [key, { expiresAt }] of proofs) if (expiresAt <= steadyNow()) proofs.delete(key);
}

/** Whether the build names this number as one for testers, whose registration code is always the same. */
export function hasFixedRegistrationPhoneOtp(role: UserRole, phone: string): boolean {
  const numbers = appInfo.settings.fixedOtpPhones as Partial<Record<UserRole, string[]>> | undefined;
  return numbers?.[role]?.includes(phone) ?? false;
}
