import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { COLORS } from '@/ui/theme/tokens';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { DeliveryRunCard } from '../order/DeliveryRunCard';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryOffers } from './DeliveryOffers';
import { HistoryCard, OpenOrderCard } from './deliveryCards';
import { HubStart } from './HubStart';
import { useDeliveryHistory } from './useDeliveryHistory';
import { useHubAction } from './useHubAction';

interface Ways {
  open: (orderId: string) => void;
  openCod: () => void;
  /** A driver's run. */
  openRun?: () => void;
  /** A rider's booking. */
  create?: () => void;
}

/** Where parcels begin, for riders and drivers: what can be done now, what is under way, and what was. */
export function DeliveryHub({ driver = false, ...ways }: Ways & { driver?: boolean }) {
  const role = driver ? 'driver' : 'rider';
  const action = useHubAction(role);
  const history = useDeliveryHistory(role, () => action.explain(''));
  const { items, wasRead, reading, failure, hasMore, refresh, loadMore } = history;
  const storeError = useDeliveryStore((state) => state.error);
  const showWork = ({ id, status }: DeliveryOrder) => (deliveryIsOpen(status) ? ways.openRun?.() : ways.open(id));
  const error = action.error || failure?.message || storeError;

  return (
    <FlatList
      style={deliveryStyles.root}
      contentContainerStyle={deliveryStyles.content}
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <HistoryCard order={item} onPress={() => ways.open(item.id)} />}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={() => void refresh()} />}
      ListHeaderComponent={
        <View style={styles.blocks}>
          <HubStart action={action} create={ways.create} />
          <WorkUnderWay {...ways} />
          {driver && <DeliveryOffers action={action} showWork={showWork} />}
          <CodButton onPress={ways.openCod} />
          {error ? (
            <Text role="alert" style={deliveryStyles.error}>
              {error}
            </Text>
          ) : null}
          <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
            Lịch sử giao hàng
          </Text>
        </View>
      }
      ListFooterComponent={
        <View style={styles.blocks}>
          {wasRead && !reading && !error && items.length === 0 && (
            <Text style={deliveryStyles.empty}>Chưa có đơn giao hàng.</Text>
          )}
          {reading && reading !== 'refresh' && <ActivityIndicator color={COLORS.primary} />}
          {hasMore && (
            <Button title="Xem thêm" variant="outline" disabled={reading !== null} onPress={() => void loadMore()} />
          )}
        </View>
      }
    />
  );
}

function WorkUnderWay({ open, openRun }: Ways) {
  const run = useDeliveryStore((state) => state.run);
  const active = useDeliveryStore((state) => state.active);
  if (run && openRun) return <DeliveryRunCard run={run} open={openRun} />;
  return active && <OpenOrderCard order={active} onPress={() => open(active.id)} />;
}

function CodButton({ onPress }: { onPress: () => void }) {
  const hasCod = useDeliveryStore((state) => state.cod?.ready);
  return hasCod && <Button title="Theo dõi tiền COD" variant="outline" onPress={onPress} />;
}

const styles = StyleSheet.create({ blocks: { gap: 12 } });
