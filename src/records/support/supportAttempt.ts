import { captureApiAuthSession } from '@/core/api/apiToken';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { isRecord } from '@/core/api/readFields';
import { useAuthStore } from '@/core/session/authStore';
import { sha256Hex } from '@/platform/crypto';
import { storage } from '@/platform/storage';

/** One question or answer on its way to the support team. Until it has arrived, each new try is sent as the same one. */
export interface SupportAttempt {
  requestId: string;
  /** Where the server keeps the photo that was already sent. */
  attachmentUrl?: string;
}

interface AttemptContext {
  save(attempt: SupportAttempt): Promise<void>;
  /** Whether whoever began the attempt is still signed in. */
  sameSession(): boolean;
}

const MEMORY_SIZE = 16;
/** The newest last. Null: it has arrived, whatever the phone still holds. */
const memory = new Map<string, SupportAttempt | null>();

/**
 * Runs one write of the support. The same content of the same account gets the same `requestId` until it has arrived, also
 * after a restart, so that the server takes it once.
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
    return storage.set(key, JSON.stringify(changed)).catch(() => {}); // it still lives in memory
  };
  // The memory once more: a second press may have been quicker.
  const attempt = memory.get(key) ?? stored ?? { requestId: createRideIdempotencyKey() };
  await save(attempt);

  const result = await step(attempt, { save, sameSession });
  const pending = memory.get(key) ?? (await readStored(key));
  if (pending?.requestId === attempt.requestId) {
    cacheAttempt(key, null);
    storage.remove(key).catch(() => {}); // nobody waits for it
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
