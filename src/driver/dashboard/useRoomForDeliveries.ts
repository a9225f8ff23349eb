import { useCallback, useEffect, useState } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { storage } from '@/platform/storage';

const DRIVER_WITHOUT = 'driver_home_without_deliveries';

/**
 * Whether the sheet keeps room for the way to the parcels before the service says whether this driver carries any. The
 * online switch stands on the sheet and must not move under a finger. `onKnown` stores the answer for the next start.
 */
export function useRoomForDeliveries() {
  const driverId = useAuthStore((state) => state.profile?.id);
  const [driverWithout, setDriverWithout] = useState<string | null>(null);
  const [isShown, setShown] = useState<boolean>();

  useEffect(() => {
    storage.get(DRIVER_WITHOUT).then(setDriverWithout, () => {});
  }, []);

  const onKnown = useCallback(
    (carriesParcels: boolean) => {
      setShown(carriesParcels);
      if (!driverId) return;
      (carriesParcels ? storage.remove(DRIVER_WITHOUT) : storage.set(DRIVER_WITHOUT, driverId)).catch(() => {});
    },
    [driverId],
  );
  return { hasRoom: isShown ?? driverWithout !== driverId, onKnown };
}
