import type { AuthScreenProps } from '../authNavigation';
import { AuthPhoneEntryScreen } from './AuthPhoneEntryScreen';

/** Another number for a registration that has begun. */
export function RegistrationPhoneScreen({ navigation, route }: AuthScreenProps<'RegistrationPhone'>) {
  return <AuthPhoneEntryScreen navigation={navigation} initialPhone={route.params?.phone} registrationOnly />;
}
