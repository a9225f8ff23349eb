import { failAfter } from './resolveWithin';

export const STORAGE_LIMIT_MS = 3_500;

/**
 * On some phones the storage hangs. Its calls then fail rather than return null, because null means that nothing is
 * stored. A write that failed in this way may still be carried out, but before any later one.
 */
export const withinStorageLimit = <T>(call: Promise<T>): Promise<T> => failAfter(STORAGE_LIMIT_MS, call);
