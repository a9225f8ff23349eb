import { useEffect } from 'react';
import type { AuthScreenProps } from '../authNavigation';

/** An old route of the registration. It only opens the phone entry. */
export function RegisterScreen({ navigation, route }: AuthScreenProps<'Register'>) {
  const { phone } = route.params;
  useEffect(() => navigation.replace('RegistrationPhone', { phone }), [navigation, phone]);
  return null;
}
