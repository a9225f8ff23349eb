import { useEffect } from 'react';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';
import { useDeliveryStore } from '../store/deliveryStore';

/** Reads the store again at each return to the screen, because the driver's run tells what comes next. */
export function useRefreshOnReturn(): void {
  const role = useAuthStore((state) => state.role);
  const begin = useFocusedRequestScope(role);
  useEffect(() => {
    if (role && begin()) void useDeliveryStore.getState().refresh(role);
  }, [begin, role]);
}
