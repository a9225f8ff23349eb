import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { driverService } from '@/rides/service/driverService';
import { knownAutoAccept } from '@/rides/service/knownAutoAccept';

/** Whether the service accepts rides for this driver. Read again whenever the screen comes to the front. */
export function useAutoAccept(): boolean {
  // The known value first, so that no button changes under the driver's thumb.
  const [enabled, setEnabled] = useState(knownAutoAccept);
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
