import { resolveWithin, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { storage } from '@/platform/storage';

export interface TopupForm {
  /** Digits only. Null: the driver has not chosen yet. */
  amountInput: string | null;
  payForAnother: boolean;
  /** What the driver has typed to pay for another one. */
  customContent: string;
}

interface KeptForm {
  driverId: string;
  savedAt: number;
  form: TopupForm;
}

const KEY = '@zuvo/topup-form/v1';
const LIFETIME_MS = 24 * 3_600_000;

let kept: KeptForm | null = null; // there at once, and also when the phone's storage fails

/** What the driver chose within the last day and has not filed yet. Never fails. */
export async function readTopupForm(driverId: string): Promise<TopupForm | null> {
  kept ??= parse(await resolveWithin(storage.get(KEY), STORAGE_LIMIT_MS, null));
  // One from the future was kept before the clock was put right: it would stay until then, and may be for a colleague.
  const isUsable = kept?.driverId === driverId && Math.abs(Date.now() - kept.savedAt) < LIFETIME_MS;
  return isUsable && kept ? kept.form : null;
}

export function keepTopupForm(driverId: string, form: TopupForm): void {
  const amountInput = form.amountInput || null; // an emptied field is no choice
  kept = { driverId, savedAt: Date.now(), form: { ...form, amountInput } };
  storage.set(KEY, JSON.stringify(kept)).catch(() => {});
}

export function forgetTopupForm(): void {
  kept = null;
  storage.remove(KEY).catch(() => {});
}

function parse(text: string | null): KeptForm | null {
  try {
    const { driverId, savedAt, form } = JSON.parse(text ?? 'null');
    const { amountInput, payForAnother, customContent } = form;
    const isWhole = (amountInput === null || typeof amountInput === 'string') && typeof customContent === 'string';
    return isWhole
      ? { driverId, savedAt, form: { amountInput, payForAnother: payForAnother === true, customContent } }
      : null;
  } catch {
    return null;
  }
}
