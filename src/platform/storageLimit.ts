import { failAfter } from './resolveWithin';

export const STORAGE_LIMIT_MS = 3_500;

/**
 * The storage of some phones hangs. Each of its calls fails then: null would mean that nothing is stored. A write that has
 * failed in this way may still be carried out, before any later one.
 */
export const withinStorageLimit = <T>(call: Promise<T>): Promise<T> => failAfter(STORAGE_LIMIT_MS, call);
