import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { HomeBottomMenu } from '@/ui/rider/HomeBottomMenu';
import { RIDER_UI, RiderGlyph } from '@/ui/rider/RiderGlyph';

/** The height of the menu, without the phone's own lower edge. */
export const RIDE_BOTTOM_MENU_HEIGHT = 84;

/** Leads away from a ride that is over. */
export function RideBottomMenu() {
  const { navigate } = useNavigation<NavigationProp<DriverRoutes>>();
  const items = [
    {
      key: 'DriverDashboard',
      label: 'Trang chủ',
      iconNode: <RiderGlyph name="home-outline" size={18} color={RIDER_UI.muted} />,
      onPress: () => navigate('DriverDashboard'),
    },
    {
      key: 'DriverHistory',
      label: 'Chuyến',
      iconNode: <RiderGlyph name="time" size={18} />,
      active: true,
      onPress: () => navigate('DriverHistory'),
    },
    {
      key: 'DriverAccountSection',
      label: 'Tài khoản',
      iconNode: <RiderGlyph name="person-outline" size={18} color={RIDER_UI.muted} />,
      onPress: () => navigate('DriverAccountSection', { section: 'private' }),
    },
  ];
  return <HomeBottomMenu overlay items={items} />;
}
