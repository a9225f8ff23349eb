import { allowSleep, keepAwake } from '@/platform/keepAwake';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';

interface Circumstances {
  authenticated: boolean;
  driverId: string | undefined;
  driverApp: boolean;
  ride: Ride | null;
}

/** Whether the signed-in driver is on a ride of their own. */
export function shouldKeepDriverRideScreenAwake({ authenticated, driverId, driverApp, ride }: Circumstances): boolean {
  if (!authenticated || !driverApp || !driverId) return false;
  return Boolean(ride?.id) && ride?.driverId === driverId && isDriverActiveStatus(ride.status);
}

let holds = 0;
/** Holds that have ended, but that the phone has not released yet. */
const unreleased = new Set<string>();

/**
 * Keeps the screen awake until the returned function is called. The phone may answer late and in any order, so each hold
 * has its own tag, and a late answer does not affect a newer hold.
 */
export function acquireDriverRideScreenAwake(): () => void {
  holds += 1;
  const tag = `zuvo:driver-active-ride:${holds}`;
  let isReleased = false;
  keepAwake(tag).then(
    () => (isReleased ? releaseNative(tag) : undefined), // the hold took effect after its end
    () => releaseNative(tag),
  );
  return () => {
    if (isReleased) return;
    isReleased = true;
    void releaseNative(tag);
  };
}

export function retryDriverRideScreenAwakeReleases(): void {
  for (const tag of [...unreleased]) void releaseNative(tag);
}

async function releaseNative(tag: string): Promise<void> {
  unreleased.add(tag);
  try {
    await allowSleep(tag);
    unreleased.delete(tag);
  } catch {
    // Tried again when the driver comes back to the app.
  }
}
