import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { isRouteThere } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { EMPTY_CONTENT_STYLE, FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { DeliverySupportCenter } from './DeliverySupportCenter';
import { TripSupportCenterScreen } from './TripSupportCenterScreen';

/**
 * Help with a ride or a parcel. Opened from the account, the page has neither, and says how to get help with a ride.
 */
export function SupportCenterScreen() {
  const params = useRoute<RouteProp<AppRoutes, 'RiderSupportCenter' | 'DriverSupportCenter'>>().params;
  const account = useAuthStore(signedInAccount);
  const { rideId, deliveryId } = params ?? {};
  if (deliveryId && isDeliveryTestApp()) {
    return <DeliverySupportCenter key={`${account}:${deliveryId}`} deliveryId={deliveryId} />;
  }
  return rideId ? <TripSupportCenterScreen key={`${account}:${rideId}`} rideId={rideId} /> : <WayToRides />;
}

function WayToRides() {
  const navigation = useNavigation<NavigationProp<AppRoutes>>();
  const isDriver = useAuthStore((state) => state.role) === 'driver';
  const history = { name: 'RiderTabs', params: { screen: 'RiderHistory' } } as const;
  const hasHistory = isRouteThere(isDriver ? { name: 'DriverHistory' } : history);

  return (
    <ScrollView contentContainerStyle={styles.content}>
      <View style={styles.card}>
        <Text style={styles.text}>Để gửi yêu cầu hỗ trợ, hãy mở chi tiết chuyến và chọn “Hỗ trợ chuyến này”.</Text>
        {hasHistory && (
          <Button
            variant="text"
            title="Mở lịch sử chuyến"
            onPress={() =>
              isDriver ? navigation.navigate('DriverHistory') : navigation.navigate(history.name, history.params)
            }
          />
        )}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { ...FORM_CONTENT_STYLE, ...EMPTY_CONTENT_STYLE },
  card: { ...APP_SURFACE.card, gap: SPACING.sm, padding: SPACING.lg },
  text: { ...APP_TEXT.body, textAlign: 'center' },
});
