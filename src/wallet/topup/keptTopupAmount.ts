import { storage } from '@/platform/storage';

interface KeptAmount {
  driverId: string;
  savedAt: number;
  /** Digits only. */
  amount: string;
}

const KEY = '@zuvo/topup-form/v1';
const LIFETIME_MS = 24 * 3_600_000;

let kept: KeptAmount | null = null; // there at once, and also when the phone's storage fails

/** What the driver chose within the last day and has not filed yet; null for nothing. Never fails. */
export async function readTopupAmount(driverId: string): Promise<string | null> {
  kept ??= parse(await storage.get(KEY).catch(() => null));
  // One from the future was kept before the clock was put right: it would stay until then.
  const isUsable = kept?.driverId === driverId && Math.abs(Date.now() - kept.savedAt) < LIFETIME_MS;
  return (isUsable && kept?.amount) || null;
}

export function keepTopupAmount(driverId: string, amount: string): void {
  kept = { driverId, savedAt: Date.now(), amount };
  storage.set(KEY, JSON.stringify(kept)).catch(() => {});
}

export function forgetTopupAmount(): void {
  kept = null;
  storage.remove(KEY).catch(() => {});
}

function parse(text: string | null): KeptAmount | null {
  try {
    const { driverId, savedAt, amount } = JSON.parse(text ?? 'null');
    return typeof amount === 'string' ? { driverId, savedAt, amount } : null;
  } catch {
    return null;
  }
}
