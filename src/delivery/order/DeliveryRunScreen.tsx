import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { useDeliveryStore } from '../store/deliveryStore';
import { openWork } from '../store/openWork';
import { CurrentStopButton } from './CurrentStopButton';
import { DeliveryRunCard } from './DeliveryRunCard';
import { useRefreshOnReturn } from './useRefreshOnReturn';

/** The stops of the driver's run, in their order. */
export function DeliveryRunScreen() {
  const run = useDeliveryStore((state) => state.run);
  const error = useDeliveryStore((state) => state.error);
  const loaded = useDeliveryStore((state) => state.loaded);
  const refreshing = useDeliveryStore((state) => state.refreshing);
  useRefreshOnReturn();

  const refresh = () => void useDeliveryStore.getState().refresh('driver');
  return (
    <View style={deliveryStyles.root}>
      <ScrollView
        contentContainerStyle={deliveryStyles.content}
        refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
      >
        {run && (
          <DeliveryRunCard run={run} details openOrder={(deliveryId) => openWork('DriverDelivery', { deliveryId })} />
        )}
        {!run && !error && (
          <Text style={deliveryStyles.empty}>
            {loaded && !refreshing ? 'Chưa có chuyến giao.' : 'Đang tải chuyến giao…'}
          </Text>
        )}
        <ErrorText text={error} />
        <Button title="Đơn và lời mời giao hàng" variant="outline" onPress={() => openWork('DriverDeliveries')} />
      </ScrollView>
      {run && (
        <View style={styles.footer}>
          <CurrentStopButton run={run} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ footer: { ...FORM_CONTENT_STYLE, paddingTop: 8, paddingBottom: 12 } });
