import { create } from 'zustand';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import type { StoreAccess } from '@/core/storeAccess';
import type { Ride, RideStatus } from '../record/ride';
import { activeRideMovementPlan } from '../record/rideRoutePlans';

/** Where the vehicle of a ride is, and how far it still has to go on the current leg. */
export interface RideMovementSample {
  rideId: string;
  status: RideStatus;
  /** Identifies the leg, if the status has several. */
  phaseKeySuffix?: string | null;
  position: LatLng;
  remainingDistanceKm: number;
  /** The length of the leg. If missing, the first remaining distance is used. */
  plannedDistanceKm?: number | null;
}

export interface RideMovement {
  rideId: string;
  status: RideStatus;
  remainingDistanceKm: number;
  /** From 0 to 1; never falls within a leg. */
  progress: number;
  hasMoved: boolean;
}

interface Leg {
  key: string;
  start: LatLng;
  totalDistanceKm: number;
}

interface MovementState {
  movement: RideMovement | null;
  leg: Leg | null;
}

const NO_MOVEMENT: MovementState = { movement: null, leg: null };

const LEAST_MOVEMENT_M = 25;

const operationsOf = ({ set, get }: StoreAccess<MovementState>) => ({
  record(sample: RideMovementSample) {
    const { rideId, status, position, remainingDistanceKm } = sample;
    if (!isDistance(remainingDistanceKm) || !Number.isFinite(position.lat) || !Number.isFinite(position.lng)) return;

    const key = `${rideId}:${status}:${sample.phaseKeySuffix ?? ''}`;
    const { leg, movement } = get();
    if (!movement || leg?.key !== key) {
      const plannedKm = isDistance(sample.plannedDistanceKm) ? sample.plannedDistanceKm : 0;
      set({
        leg: { key, start: position, totalDistanceKm: Math.max(plannedKm, remainingDistanceKm) },
        movement: { rideId, status, remainingDistanceKm, progress: 0, hasMoved: false },
      });
      return;
    }

    const hasMoved = movement.hasMoved || distanceMeters(leg.start, position) >= LEAST_MOVEMENT_M;
    const progress = hasMoved ? Math.max(movement.progress, 1 - remainingDistanceKm / leg.totalDistanceKm) : 0;
    const isNew =
      hasMoved !== movement.hasMoved ||
      progress !== movement.progress ||
      remainingDistanceKm !== movement.remainingDistanceKm;
    if (isNew) set({ movement: { rideId, status, remainingDistanceKm, progress, hasMoved } });
  },

  /** With an id, only clears the movement of that ride. */
  clear(rideId?: string) {
    if (!rideId || get().movement?.rideId === rideId) set(NO_MOVEMENT);
  },
});

/** How far the vehicle has come on the current leg of one ride. Updated by screens that know position and route. */
export const useActiveRideActivityProgressStore = create<MovementState & ReturnType<typeof operationsOf>>()(
  (set, get) => ({ ...NO_MOVEMENT, ...operationsOf({ set, get }) }),
);

export const recordActiveRideMovement = (sample: RideMovementSample): void =>
  useActiveRideActivityProgressStore.getState().record(sample);

export const clearActiveRideMovement = (rideId?: string): void =>
  useActiveRideActivityProgressStore.getState().clear(rideId);

/**
 * Keeps the movement of the shown ride up to date. An estimated route (`isFallback`) is ignored: it does not say how
 * far the vehicle still has to go.
 */
export function feedRideMovement(
  ride: Ride | null,
  position: LatLng | null,
  route: { distanceKm: number; isFallback: boolean } | null,
): void {
  if (ride?.status !== 'ACCEPTED' && ride?.status !== 'ON_RIDE') clearActiveRideMovement(ride?.id);
  else if (position && route && !route.isFallback) {
    const { id: rideId, status } = ride;
    const plan = activeRideMovementPlan(ride);
    recordActiveRideMovement({ rideId, status, position, remainingDistanceKm: route.distanceKm, ...plan });
  }
}

const isDistance = (km: number | null | undefined): km is number => Number.isFinite(km) && Number(km) > 0;
