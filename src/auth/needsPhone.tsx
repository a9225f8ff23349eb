import { type ReactElement, useEffect } from 'react';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import type { AuthNavigation } from './authNavigation';

interface Visit {
  route: { params?: object };
  navigation: unknown;
  children: ReactElement;
}

/** Layout of a route that is about one phone number: opened without it, the route leads to the phone entry. */
export const needsPhone = (visit: Visit) => <ForPhone {...visit} />;

function ForPhone({ route, navigation, children }: Visit) {
  const { phone } = (route.params ?? {}) as { phone?: unknown };
  const hasPhone = typeof phone === 'string' && isValidAuthPhone(phone.trim());

  useEffect(() => {
    if (!hasPhone) (navigation as AuthNavigation).replace('Login');
  }, [hasPhone, navigation]);

  return hasPhone ? children : null;
}
