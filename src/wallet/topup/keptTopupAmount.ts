import { storage } from '@/platform/storage';

interface KeptAmount {
  driverId: string;
  savedAt: number;
  /** Digits only. */
  amount: string;
}

const KEY = '@zuvo/topup-form/v1';
const LIFETIME_MS = 24 * 3_600_000;

// A copy in memory: it needs no waiting, and works even if the phone's storage fails.
let kept: KeptAmount | null = null;

/** The amount that the driver chose within the last day and has not filed yet, or null. Never fails. */
export async function readTopupAmount(driverId: string): Promise<string | null> {
  kept ??= parse(await storage.get(KEY).catch(() => null));
  // If the phone's clock was wrong and is corrected, `savedAt` lies in the future. Such an amount would stay too long.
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
