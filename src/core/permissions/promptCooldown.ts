import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';

/** How long a dismissed prompt or reminder for a permission stays away. */
export const PERMISSION_RETRY_COOLDOWN_MS = 30_000;

const STORAGE_KEY = '@zuvo/permission_prompt_dismissals_v1';
const READ_LIMIT_MS = 1_500;

let dismissals: Promise<Map<string, number>> | undefined; // permission → epoch ms of its last dismissal
let lastWrite: Promise<void> = Promise.resolve();

export async function canPresentPermissionPrompt(permission: string): Promise<boolean> {
  const dismissedAt = (await loadDismissals()).get(permission);
  if (dismissedAt === undefined) return true;
  const passedMs = Date.now() - dismissedAt;
  return passedMs < 0 || passedMs >= PERMISSION_RETRY_COOLDOWN_MS; // negative: the clock was set back
}

export async function recordPermissionPromptDismissal(permission: string): Promise<void> {
  const records = await loadDismissals();
  records.set(permission, Date.now());
  persist(records);
}

/** For a granted permission: if the user takes it back later, the old dismissal does not count. */
export async function clearPermissionPromptDismissal(permission: string): Promise<void> {
  const records = await loadDismissals();
  if (records.delete(permission)) persist(records);
}

/** Reads the records once per run. If the phone does not answer in time, the run begins without records. */
function loadDismissals(): Promise<Map<string, number>> {
  dismissals ??= resolveWithin(storage.get(STORAGE_KEY), READ_LIMIT_MS, null).then(readRecords);
  return dismissals;
}

function readRecords(stored: string | null): Map<string, number> {
  try {
    const records: unknown = JSON.parse(stored ?? '');
    if (!records || typeof records !== 'object' || Array.isArray(records)) return new Map();
    return new Map(Object.entries(records).filter(([, time]) => Number.isFinite(time) && time > 0));
  } catch {
    return new Map();
  }
}

/** Writes in the order of the calls. No caller waits for it, because the records in memory count in this run. */
function persist(records: Map<string, number>) {
  const text = JSON.stringify(Object.fromEntries(records));
  lastWrite = lastWrite.then(() => storage.set(STORAGE_KEY, text)).catch(() => {});
}
