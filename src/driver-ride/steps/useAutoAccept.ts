import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { driverService } from '@/rides/service/driverService';
import { knownAutoAccept } from '@/rides/service/knownAutoAccept';

/** Whether the service accepts rides for this driver. Read anew whenever the screen is in front. */
export function useAutoAccept(): boolean {
  const [enabled, setEnabled] = useState(knownAutoAccept); // so that no button changes under the driver's thumb
  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      const show = () => isWanted && setEnabled(knownAutoAccept());
      driverService.getMe({ silent: true }).then(show, show);
      return () => {
        isWanted = false;
      };
    }, []),
  );
  return enabled;
}
