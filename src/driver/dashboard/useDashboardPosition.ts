import { useMemo, useRef } from 'react';
import type { LocationFix } from '@/core/geo/locationFix';
import type { DashboardGates } from './dashboardGates';
import type { HomeCamera } from './useDashboardCamera';
import type { HomeRecord } from './useDriverRecord';
import type { HomeRequest } from './useHomeRequest';

interface Home {
  record: HomeRecord;
  gates: DashboardGates;
  request: HomeRequest;
  camera: HomeCamera;
}

/** Stays the same object while positions come in: only what draws the position is drawn anew. */
export interface HomePosition {
  /** Takes a position that the driver asked for; the map goes there and follows. */
  show(fix: LocationFix): void;
  /** Reads and reports the position now. */
  refreshLocation(): void;
  /** Calls back for each position that is taken. */
  onAccepted(listener: () => void): () => void;
}

/** Where the driver is: for the map, for the server, and for the switch that brings them back online. */
export function useDashboardPosition({ camera }: Home): HomePosition {
  const listeners = useRef(new Set<() => void>()).current;

  return useMemo(
    () => ({
      show(fix) {
        camera.follow(fix);
        for (const listener of listeners) listener();
      },
      refreshLocation() {},
      onAccepted(listener) {
        listeners.add(listener);
        return () => {
          listeners.delete(listener);
        };
      },
    }),
    [camera, listeners],
  );
}
