/*
 * Loads one parcel by the id in the route and hands it to the driver's or the rider's page,
 * depending on the role of the signed-in account. The order, its setter, the refresh function and
 * the last error come from useDeliveryOrder and are passed on together. Until an order is there, a
 * fallback shows the progress, the error and a way to reload.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { ActivityIndicator, ScrollView, StyleSheet, Text } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { Button } from '@/ui/controls/Button';
import { EMPTY_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS } from '@/ui/theme/tokens';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryOrder } from '../store/useDeliveryOrder';
import { DriverOrderPage, type UseLocationSync } from './DriverOrderPage';
import { RiderOrderPage } from './RiderOrderPage';
import { useRefreshOnReturn } from './useRefreshOnReturn';

interface Props {
  /** Reports the driver's position. Only in the driver's app. */
  useLocationSync?: UseLocationSync;
}

/** One parcel, for the rider who has booked it and for the driver who carries it. */
export function DeliveryDetailsScreen({ useLocationSync }: Props) {
  const { deliveryId } = useRoute<RouteProp<AppRoutes, 'RiderDelivery' | 'DriverDelivery'>>().params;
  const account = useAuthStore(signedInAccount);
  const isDriver = useAuthStore((state) => state.role === 'driver');
  const { order, setOrder, refresh, error, loading } = useDeliveryOrder(deliveryId);
  useRefreshOnReturn();

  // The order is tested before the error, so a failed refresh does not take away a page that
  // already has an order; the page gets the error as a prop instead.
  if (order) {
    const page = { order, error, setOrder, refresh };
    const key = `${deliveryId}:${account}`; // another order or account resets what was typed and opened on the page
    return isDriver ? (
      <DriverOrderPage key={key} {...page} useLocationSync={useLocationSync} />
    ) : (
      <RiderOrderPage key={key} {...page} />
    );
  }
  // Reached only without an order, whether it is still loading or has failed.
  return <MissingOrder loading={loading} error={error} onReload={refresh} />;
}

interface MissingOrderProps {
  loading: boolean;
  error: string;
  onReload: () => void;
}

function MissingOrder({ loading, error, onReload }: MissingOrderProps) {
  // The reload button is hidden while loading, so a second request cannot be started from here. An
  // error text may stand beside the spinner.
  return (
    <ScrollView style={deliveryStyles.root} contentContainerStyle={[deliveryStyles.content, styles.alone]}>
      {loading && <ActivityIndicator color={COLORS.primary} />}
      {error ? <Text style={[deliveryStyles.error, styles.centered]}>{error}</Text> : null}
      {!loading && <Button title="Tải lại" variant="outline" onPress={onReload} />}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ alone: EMPTY_CONTENT_STYLE, centered: { textAlign: 'center' } });
