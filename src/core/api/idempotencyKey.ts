import { randomUUID } from '@/platform/crypto';

/** A new key under which the server carries out a write once, however often it arrives. Not only for rides. */
export const createRideIdempotencyKey = (): string => randomUUID();
