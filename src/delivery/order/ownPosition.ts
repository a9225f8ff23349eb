import { createStore, type StoreApi, useStore } from 'zustand';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';

/** Where the driver's own phone is, for the few that draw it: the page around them is not drawn again. */
export type OwnPosition = StoreApi<{ fix: DriverLocationSample | null }>;

export const createOwnPosition = (): OwnPosition => createStore(() => ({ fix: null as DriverLocationSample | null }));

export const useOwnPosition = (own: OwnPosition): DriverLocationSample | null => useStore(own, ({ fix }) => fix);
