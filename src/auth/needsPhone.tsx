import { type ReactElement, useEffect } from 'react';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import type { AuthNavigation } from './authNavigation';

interface RouteLayout {
  route: { params?: object };
  navigation: unknown;
  children: ReactElement;
}

/** Layout for a route that needs a phone number. Opened without one, the route is replaced by the phone entry. */
export const needsPhone = (route: RouteLayout) => <ForPhone {...route} />;

function ForPhone({ route, navigation, children }: RouteLayout) {
  const { phone } = (route.params ?? {}) as { phone?: unknown };
  const hasPhone = typeof phone === 'string' && isValidAuthPhone(phone.trim());

  useEffect(() => {
    if (!hasPhone) (navigation as AuthNavigation).replace('Login');
  }, [hasPhone, navigation]);

  return hasPhone ? children : null;
}
