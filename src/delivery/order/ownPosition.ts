import { createStore, type StoreApi, useStore } from 'zustand';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';

/**
 * The position of the driver's own phone. In a store, so that a new position renders only the components that read it.
 */
export type OwnPosition = StoreApi<{ fix: DriverLocationSample | null }>;

export const createOwnPosition = (): OwnPosition => createStore(() => ({ fix: null as DriverLocationSample | null }));

export const useOwnPosition = (own: OwnPosition): DriverLocationSample | null => useStore(own, ({ fix }) => fix);
