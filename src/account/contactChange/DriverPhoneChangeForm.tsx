/*
 * Connects the shared phone change page to the driver's navigation: finishing or leaving goes back
 * one screen, and help opens the driver's help route.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { PhoneChangePage } from './PhoneChangePage';

/** Moves a driver's account to another phone number. */
export function DriverPhoneChangeForm() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  return (
    <PhoneChangePage
      role="driver"
      heading="Chỉnh sửa số điện thoại"
      onBack={navigation.goBack}
      onHelp={() => navigation.navigate('DriverProfileEditHelp')}
    />
  );
}
