import { captureApiAuthSession } from '@/core/api/apiToken';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { isRecord } from '@/core/api/readFields';
import { useAuthStore } from '@/core/session/authStore';
import { sha256Hex } from '@/platform/crypto';
import { storage } from '@/platform/storage';

/** One ticket or reply on its way to the support team. Until it has arrived, each new try has the same `requestId`. */
export interface SupportAttempt {
  requestId: string;
  /** Address of the photo on the server, once it was uploaded. */
  attachmentUrl?: string;
}

interface AttemptContext {
  save(attempt: SupportAttempt): Promise<void>;
  /** Whether the account that began the attempt is still signed in. */
  sameSession(): boolean;
}

const MEMORY_SIZE = 16;
/** The newest comes last. Null: the attempt has arrived, even if the phone's storage still has it. */
const memory = new Map<string, SupportAttempt | null>();

/**
 * Sends one ticket or reply. Until it has arrived, the same content of the same account has the same `requestId`, also
 * after a restart, so that the server accepts it only once.
 */
export async function withTripSupportAttempt<Result>(
  kind: 'create' | 'reply',
  payload: object,
  step: (attempt: SupportAttempt, context: AttemptContext) => Promise<Result>,
): Promise<Result> {
  const { profile, token } = useAuthStore.getState();
  if (!profile || !token) throw new Error('Vui lòng đăng nhập lại.');
  const sameSession = captureApiAuthSession();

  const key = `support-pending:${profile.role}:${profile.id}:${kind}:${await sha256Hex(JSON.stringify(payload))}`;
  const stored = memory.has(key) ? null : await readStored(key);
  if (!sameSession()) throw new Error('Phiên đăng nhập đã thay đổi.');

  const save = (changed: SupportAttempt) => {
    cacheAttempt(key, changed);
    return storage.set(key, JSON.stringify(changed)).catch(() => {}); // `memory` still has it
  };
  // Looks into `memory` again, because a second press may have begun the attempt while the storage was read.
  const attempt = memory.get(key) ?? stored ?? { requestId: createRideIdempotencyKey() };
  await save(attempt);

  const result = await step(attempt, { save, sameSession });
  const pending = memory.get(key) ?? (await readStored(key));
  if (pending?.requestId === attempt.requestId) {
    cacheAttempt(key, null);
    storage.remove(key).catch(() => {}); // not awaited: `memory` says already that it has arrived
  }
  return result;
}

function cacheAttempt(key: string, attempt: SupportAttempt | null) {
  memory.delete(key);
  memory.set(key, attempt);
  const [oldest] = memory.keys();
  if (memory.size > MEMORY_SIZE) memory.delete(oldest);
}

async function readStored(key: string): Promise<SupportAttempt | null> {
  const text = await storage.get(key).catch(() => null);
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    return isRecord(stored) && typeof stored.requestId === 'string' ? (stored as unknown as SupportAttempt) : null;
  } catch {
    return null;
  }
}
