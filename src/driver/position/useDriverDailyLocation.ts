/*
 * Feeds location fixes and app state changes into one recorder for each pair of driver and token.
 * A fix or a return to the foreground captures, and a change to another app state pauses. The
 * cleanup stops the recorder first and then ends both subscriptions.
 */
import { useEffect } from 'react';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { subscribeLocationFix } from '@/maps/location/lastKnownLocation';
import { appState, onAppState } from '@/platform/appState';
import { createDriverDailyLocationRecorder } from './driverDailyLocation';

/** Reports the driver's first position of the day, online or not, while the screen that calls this is shown. */
export function useDriverDailyLocation(
  driverId: string | null | undefined,
  token: string | null | undefined,
  enabled: boolean,
): void {
  useEffect(() => {
    if (!enabled || !driverId || !token || isSimulatorRuntime()) return;
    const recorder = createDriverDailyLocationRecorder(driverId, token, () => {
      // Read from the store at each call, not taken from the closure, so a recorder left from an
      // earlier driver or token gets false once the session has changed.
      const session = useAuthStore.getState();
      const isSignedIn = session.role === 'driver' && session.profile?.id === driverId && session.token === token;
      return isSignedIn && appState() === 'active';
    });
    const stopFixes = subscribeLocationFix(recorder.capture);
    const stopApp = onAppState((state) => (state === 'active' ? recorder.capture() : recorder.pause()));
    recorder.capture();
    return () => {
      recorder.stop();
      stopFixes();
      stopApp();
    };
  }, [driverId, token, enabled]);
}
