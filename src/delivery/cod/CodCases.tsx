/*
 * Draws a paged list of delivery orders with their COD amounts and hands the id of a tapped order
 * to `open`. The object from `usePagedList` is the one source of state: the rows, the pull
 * spinner, the error text and the footer buttons all follow it. Pulling down and the reload button
 * share one refresh, while the button for more rows appears only if the list says that there are
 * more.
 */
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';
import { usePagedList } from '@/core/screen/usePagedList';
import { formatCurrency } from '@/core/text/format';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { COLORS } from '@/ui/theme/tokens';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStatusLabel } from '../model/deliveryStatus';
import { deliveryCode } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { OrderCard } from '../parts/OrderCard';
import { deliveryCodService } from '../store/codService';

/** The orders whose money is not settled. */
export function CodCases({ open }: { open: (orderId: string) => void }) {
  const list = usePagedList<DeliveryOrder>({
    subject: 'delivery-cod-cases',
    // The cursor and the abort signal both come from the list hook, so this function keeps no
    // position of its own.
    readPage: (cursor, { signal }) => deliveryCodService.cases(cursor, signal),
    failureText: 'Chưa tải được hồ sơ COD.',
  });
  // `reading` is null when idle. The value 'refresh' turns the pull spinner, and any other read
  // shows the indicator in the footer, so the two never show together. The text for an empty list
  // needs a finished read without a failure; otherwise a failed first read would look like
  // "nothing to follow up".
  const { items, wasRead, reading, failure } = list;
  const refresh = () => void list.refresh();

  return (
    <FlatList
      style={deliveryStyles.root}
      contentContainerStyle={deliveryStyles.content}
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <Case order={item} onPress={() => open(item.id)} />}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={refresh} />}
      ListHeaderComponent={
        <View style={styles.blocks}>
          <Text role="heading" aria-level={2} style={deliveryStyles.title}>
            Tiền COD cần theo dõi
          </Text>
          <ErrorText text={failure} />
        </View>
      }
      ListFooterComponent={
        <View style={styles.blocks}>
          {reading && reading !== 'refresh' && <ActivityIndicator color={COLORS.primary} />}
          {wasRead && !reading && !failure && items.length === 0 && (
            <Text style={deliveryStyles.empty}>Không có khoản COD cần theo dõi.</Text>
          )}
          <Button variant="outline" title="Tải lại" disabled={reading !== null} onPress={refresh} />
          {list.hasMore && (
            <Button
              variant="outline"
              title="Xem thêm"
              disabled={reading !== null}
              onPress={() => void list.loadMore()}
            />
          )}
        </View>
      }
    />
  );
}

/**
 * An order without `cod` still gets a card: both amounts then fall back to 0.
 */
function Case({ order: { id, status, cod }, onPress }: { order: DeliveryOrder; onPress: () => void }) {
  return (
    <OrderCard onPress={onPress}>
      <Text style={deliveryStyles.subtitle}>{`${deliveryCode(id)} · ${deliveryStatusLabel(status)}`}</Text>
      <Text style={deliveryStyles.body}>
        {`COD ${formatCurrency(cod?.amountVnd ?? 0)} · Gốc chưa thu hồi ${formatCurrency(cod?.outstandingVnd ?? 0)}`}
      </Text>
      <Text style={deliveryStyles.muted}>{whatIsOpen(cod)}</Text>
      <Text style={deliveryStyles.link}>Xem đơn ›</Text>
    </OrderCard>
  );
}

/**
 * The first match wins. A pending step hides an open issue, because its text warns the driver not
 * to hand over money again.
 */
function whatIsOpen(cod: DeliveryOrder['cod']): string {
  if (cod?.pending) return 'Chờ đối soát · Không trao tiền lại';
  if (cod?.issueOpen) return 'Cần đối soát';
  // Owed principal goes before a refund: with 0 outstanding and 50,000 to refund the text is about
  // the recipient, but with 20,000 outstanding it is about the principal. Without `cod` the left
  // side compares undefined with 0, so `cod.instructions` is not reached.
  const isForRecipient = cod?.outstandingVnd === 0 && cod.instructions.return.refundRecipientVnd > 0;
  return isForRecipient ? 'Còn tiền chưa hoàn cho người nhận' : 'Còn tiền gốc chưa thu hồi';
}

const styles = StyleSheet.create({ blocks: { gap: 12 } });
