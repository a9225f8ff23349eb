import { useEffect } from 'react';
import type { AuthScreenProps } from '../authNavigation';

/** An older way into the registration: leads on to its phone entry. */
export function RegisterScreen({ navigation, route }: AuthScreenProps<'Register'>) {
  const { phone } = route.params;
  useEffect(() => navigation.replace('RegistrationPhone', { phone }), [navigation, phone]);
  return null;
}
