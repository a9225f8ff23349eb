/*
 * Listens for the app's state changes as long as the hook is mounted. Leaving takes a driver's
 * socket down, and returning restores the connection and refreshes what may be out of date.
 * Without a token, a return only finishes the push removal.
 */
import { useEffect } from 'react';
import { forceReconnect, getSocket } from '@/core/api/socket';
import { steadyNow } from '@/core/clock/steadyNow';
import { accessAppState } from '@/core/diagnostics/accessDiagnostics';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { appState, onAppState } from '@/platform/appState';
import { registerPush } from './registerPush';

/** A driver who was away for longer is no longer waiting for rides. */
const DRIVER_ABSENCE_LIMIT_MS = 120_000;

/** What the app does when the user leaves it and comes back. */
export function useAppLifecycle(): void {
  useEffect(() => {
    let previous = appState();
    let driverLeftAt: number | null = null;

    return onAppState((next) => {
      accessAppState(next);
      // Coming back from `inactive` counts as a return too, not only from `background`.
      const returns = previous !== 'active' && next === 'active';
      previous = next;
      const { token, role } = useAuthStore.getState();
      if (!token) {
        if (returns) hooks.finishPushRemoval().catch(() => {});
        return;
      }

      if (role === 'driver' && next === 'background') {
        driverLeftAt = steadyNow();
        // A running call keeps the socket, so that leaving the app does not cut its connection.
        if (!hooks.isCallRunning()) getSocket()?.disconnect();
      }
      if (!returns) return;

      void registerPush();
      hooks.refreshMapStyle().catch(() => {});
      hooks.loadVehicleCatalog().catch(() => {});
      forceReconnect();
      if (role === 'driver') {
        // Null means no background stay was recorded, so the absence is 0 and the driver stays
        // online. From exactly 120,000 ms on, the driver is set offline.
        const absenceMs = driverLeftAt === null ? 0 : steadyNow() - driverLeftAt;
        driverLeftAt = null;
        welcomeDriverBack(absenceMs);
      } else {
        hooks.refreshRide().catch(() => {});
      }
    });
  }, []);
}

function welcomeDriverBack(absenceMs: number): void {
  if (absenceMs >= DRIVER_ABSENCE_LIMIT_MS) hooks.setDriverOffline().catch(() => {});
  hooks.syncOffers().catch(() => {});
}
