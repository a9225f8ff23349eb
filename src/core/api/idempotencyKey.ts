import { randomUUID } from '@/platform/crypto';

/** A new idempotency key: the server carries out a write with it only once, however often it arrives. Not only for rides. */
export const createRideIdempotencyKey = (): string => randomUUID();
