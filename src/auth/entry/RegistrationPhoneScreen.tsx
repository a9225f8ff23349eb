import type { AuthScreenProps } from '../authNavigation';
import { AuthPhoneEntryScreen } from './AuthPhoneEntryScreen';

/** The phone entry of a registration, to go on with another number. */
export function RegistrationPhoneScreen({ navigation, route }: AuthScreenProps<'RegistrationPhone'>) {
  return <AuthPhoneEntryScreen navigation={navigation} initialPhone={route.params?.phone} registrationOnly />;
}
