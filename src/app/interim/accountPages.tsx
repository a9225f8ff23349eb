// Loaded by the navigators alone, when one of these pages is opened.
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { ScrollView } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { ContentSection } from '@/ui/account/ContentSection';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';

/** Until the rider's personal information has its page: the ways to change how they are reached. */
export function RiderPersonalInfoPage() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <ContentSection modern>
        <AccountNavigationRow
          icon="call-outline"
          title="Số điện thoại"
          onPress={() => navigation.navigate('RiderContactEdit', { field: 'phone' })}
        />
        <AccountNavigationRow
          last
          icon="mail-outline"
          title="Gmail"
          onPress={() => navigation.navigate('RiderContactEdit', { field: 'email' })}
        />
      </ContentSection>
    </ScrollView>
  );
}
