/*
 * Opens the phone entry for signing in, filled with the route's number if given.
 */
import type { AuthScreenProps } from '../authNavigation';
import { AuthPhoneEntryScreen } from './AuthPhoneEntryScreen';

export function LoginScreen({ navigation, route }: AuthScreenProps<'Login'>) {
  return <AuthPhoneEntryScreen navigation={navigation} initialPhone={route.params?.phone} />;
}
