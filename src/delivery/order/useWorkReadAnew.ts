import { useEffect } from 'react';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';
import { useDeliveryStore } from '../store/deliveryStore';

/** Reads what is under way at each return to the screen: a driver's run tells what comes next. */
export function useWorkReadAnew(): void {
  const role = useAuthStore((state) => state.role);
  const begin = useFocusedRequestScope(role);
  useEffect(() => {
    if (role && begin()) void useDeliveryStore.getState().refresh(role);
  }, [begin, role]);
}
