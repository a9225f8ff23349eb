import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { isRecord } from '@/core/api/readFields';
import { useAuthStore } from '@/core/session/authStore';
import { sha256Hex } from '@/platform/crypto';
import { storage } from '@/platform/storage';

interface HeldKey {
  identity: string;
  key: string;
}

/**
 * Keys for one kind of write. The server carries out each key only once. So the same request keeps its key until its
 * outcome is certain, even if the phone ends the app; another request gets a new key.
 */
export function createLastingKey(storageKey: string) {
  let held: HeldKey | null = null;

  return {
    async keyFor(request: unknown): Promise<string> {
      const { profile } = useAuthStore.getState();
      const identity = await sha256Hex(JSON.stringify([profile?.role, profile?.id, request]));
      held ??= readHeld(await storage.get(storageKey).catch(() => null));
      if (held?.identity !== identity) {
        held = { identity, key: createRideIdempotencyKey() };
        await storage.set(storageKey, JSON.stringify(held)).catch(() => {});
      }
      return held.key;
    },

    /** Call this once the outcome is certain. */
    clear(): void {
      held = null;
      storage.remove(storageKey).catch(() => {});
    },
  };
}

function readHeld(text: string | null): HeldKey | null {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    const isHeld = isRecord(stored) && typeof stored.identity === 'string' && typeof stored.key === 'string';
    return isHeld ? (stored as unknown as HeldKey) : null;
  } catch {
    return null;
  }
}
