import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { driverService } from '@/rides/service/driverService';

/** What the last offer found, so that the buttons of the next one do not change under the driver's thumb. */
let known = { token: '' as string | null, enabled: false };

/** Whether the service accepts rides for this driver. Read anew whenever the screen is in front. */
export function useAutoAccept(): boolean {
  const token = useAuthStore((state) => state.token);
  const [enabled, setEnabled] = useState(() => known.token === token && known.enabled);

  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      driverService.getMe({ silent: true }).then(
        ({ autoAcceptEnabled }) => {
          if (!isWanted) return;
          known = { token, enabled: autoAcceptEnabled === true };
          setEnabled(known.enabled);
        },
        () => {}, // what was known counts
      );
      return () => {
        isWanted = false;
      };
    }, [token]),
  );
  return enabled;
}
