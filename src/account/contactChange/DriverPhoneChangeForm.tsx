import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { PhoneChangePage } from './PhoneChangePage';

/** Moves a driver's account to another phone number, without a proof of who owns it. */
export function DriverPhoneChangeForm() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const leave = () => navigation.goBack();
  return (
    <PhoneChangePage
      role="driver"
      heading="Chỉnh sửa số điện thoại"
      onChanged={leave}
      onBack={leave}
      onHelp={() => navigation.navigate('DriverProfileEditHelp')}
    />
  );
}
