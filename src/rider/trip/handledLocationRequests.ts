import { isRecord } from '@/core/api/readFields';
import { storage } from '@/platform/storage';

/** A driver's request for the rider's position that this phone has handled. */
interface HandledRequest {
  /** The ride's id and the time of the request. */
  key: string;
  handledAt: number;
}

const STORAGE_KEY = 'rider_location_request_prompts_v1';
const REMEMBERED_REQUESTS = 40;

let lastWrite: Promise<void> = Promise.resolve();

const keyOf = (rideId: string, requestedAt: string) => `${rideId}:${requestedAt}`;

export async function hasHandledRiderLocationRequest(rideId: string, requestedAt: string): Promise<boolean> {
  await lastWrite;
  const handled = await readHandledRequests();
  return handled.some(({ key }) => key === keyOf(rideId, requestedAt));
}

/** Writes one after the other, so that no write loses the request of the one before. */
export function rememberHandledRiderLocationRequest(rideId: string, requestedAt: string): Promise<void> {
  const write = lastWrite.then(async () => {
    const key = keyOf(rideId, requestedAt);
    const others = (await readHandledRequests()).filter((request) => request.key !== key);
    const handled = [{ key, handledAt: Date.now() }, ...others].slice(0, REMEMBERED_REQUESTS);
    await storage.set(STORAGE_KEY, JSON.stringify(handled));
  });
  lastWrite = write.catch(() => undefined);
  return write;
}

/** Newest first. */
async function readHandledRequests(): Promise<HandledRequest[]> {
  const text = await storage.get(STORAGE_KEY);
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? '');
  } catch {
    return [];
  }
  return Array.isArray(stored) ? stored.filter(isHandledRequest).map(({ key, handledAt }) => ({ key, handledAt })) : [];
}

const isHandledRequest = (value: unknown): value is HandledRequest =>
  isRecord(value) && typeof value.key === 'string' && typeof value.handledAt === 'number';
