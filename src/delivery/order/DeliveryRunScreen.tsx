import { ScrollView, Text } from 'react-native';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { currentDeliveryRunOrder, DELIVERY_STOP_LABELS, deliveryCode } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import { openWork } from '../store/openWork';
import { DeliveryRunCard } from './DeliveryRunCard';
import { useWorkReadAnew } from './useWorkReadAnew';

/** Everything that the driver has to pick up and to deliver, in its order. */
export function DeliveryRunScreen() {
  const run = useDeliveryStore((state) => state.run);
  const error = useDeliveryStore((state) => state.error);
  const loaded = useDeliveryStore((state) => state.loaded);
  const refreshing = useDeliveryStore((state) => state.refreshing);
  const order = currentDeliveryRunOrder(run);
  useWorkReadAnew();

  const openOrder = (deliveryId: string) => openWork('DriverDelivery', { deliveryId });
  const refresh = () => void useDeliveryStore.getState().refresh('driver');
  return (
    <ScrollView
      style={deliveryStyles.root}
      contentContainerStyle={deliveryStyles.content}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
    >
      {run && <DeliveryRunCard run={run} details openOrder={openOrder} />}
      {run?.currentStop && order && (
        <Button
          modern
          title={`${DELIVERY_STOP_LABELS[run.currentStop.kind]} · ${deliveryCode(order.id)}`}
          onPress={() => openOrder(order.id)}
        />
      )}
      {!run && !error && (
        <Text style={deliveryStyles.empty}>
          {loaded && !refreshing ? 'Chưa có chuyến giao.' : 'Đang tải chuyến giao…'}
        </Text>
      )}
      {error ? (
        <Text role="alert" style={deliveryStyles.error}>
          {error}
        </Text>
      ) : null}
      <Button title="Đơn và lời mời giao hàng" variant="outline" onPress={() => openWork('DriverDeliveries')} />
    </ScrollView>
  );
}
