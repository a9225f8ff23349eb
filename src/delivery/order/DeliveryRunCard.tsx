/*
 * Draws a delivery run as a card: a summary that can be pressed and, with details, its stops. Each
 * stop is first joined with its order into a row, then the rows are split into those still to do
 * and those handled, which go into an accordion. Only the current stop shows the contact and the
 * money to pay or collect.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { APP_SURFACE, PRESSED } from '@/ui/theme/appTheme';
import { deliveryDeadlineSummary } from '../model/deliveryDeadlines';
import type { DeliveryOrder, DeliveryRun, DeliveryStop } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { deliveryStopInfo, deliveryStopLabel } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';

interface Props {
  run: DeliveryRun;
  /** Called when the summary is pressed. */
  open?: () => void;
  /** Called when a stop is pressed. */
  openOrder?: (orderId: string) => void;
  /** Lists the stops, too. */
  details?: boolean;
}

/** What the driver has to do for one parcel, or for two on the same way. */
export function DeliveryRunCard({ run, open, openOrder, details = false }: Props) {
  // The number comes from the index in run.stops, before stops without a matching order are
  // dropped. If the second of four stops has no order, the rows are numbered 1, 3 and 4.
  const rows = run.stops.flatMap((stop, index) => {
    const order = run.orders.find(({ id }) => id === stop.orderId);
    // Without a current stop this compares with undefined, so no row is highlighted.
    const isCurrent = stop.id === run.currentStop?.id;
    return order ? [{ stop, order, number: index + 1, isCurrent }] : [];
  });
  // A cancelled stop counts as handled just like a completed one.
  const isHandled = ({ stop }: StopRowProps) => Boolean(stop.completedAt || stop.cancelledAt);
  const handled = rows.filter(isHandled);
  const show = (row: StopRowProps) => <StopRow key={row.stop.id} {...row} openOrder={openOrder} />;

  // Rows keep their number when they move to the accordion: once the first of four stops is done,
  // the open list starts at 2.
  return (
    <View style={deliveryStyles.card}>
      <Pressable role={open && 'button'} disabled={!open} onPress={open} style={pressedStyle}>
        <Text style={deliveryStyles.subtitle}>
          Chuyến giao · {run.orders.filter(({ status }) => deliveryIsOpen(status)).length} đơn đang thực hiện
        </Text>
        {run.orders.length > 1 && <Text style={deliveryStyles.muted}>Hai đơn 4H cùng tuyến</Text>}
        {open && <Text style={deliveryStyles.link}>Xem thứ tự lấy / giao ›</Text>}
      </Pressable>
      {details && rows.filter((row) => !isHandled(row)).map(show)}
      {details && handled.length > 0 && (
        <AccountDetailsAccordion title="Các điểm đã xử lý" icon="checkmark-done-outline">
          {handled.map(show)}
        </AccountDetailsAccordion>
      )}
    </View>
  );
}

interface StopRowProps {
  stop: DeliveryStop;
  order: DeliveryOrder;
  /** The position in the whole run, counting the stops that are done. */
  number: number;
  isCurrent: boolean;
}

function StopRow({ stop, order, number, isCurrent, openOrder }: StopRowProps & Pick<Props, 'openOrder'>) {
  const { code, address, parcel, name, phone } = deliveryStopInfo(order, stop.kind);
  const isOpen = !stop.completedAt && !stop.cancelledAt;
  // The first match wins, so a stop with both times reads as completed, and a handled stop is not
  // labelled as current.
  const state = stop.completedAt
    ? ' · Xong'
    : stop.cancelledAt
      ? ' · Không thực hiện'
      : isCurrent
        ? ' · Điểm hiện tại'
        : '';
  // Amounts are limited to the open current stop, so the driver does not see money for a later
  // stop as if it were due now.
  const money = isOpen && isCurrent && order.cod && moneyAt(stop, order.cod);
  return (
    <Pressable
      role={openOrder && 'button'}
      disabled={!openOrder}
      onPress={() => openOrder?.(order.id)}
      style={(press) => [styles.stop, isCurrent && styles.current, pressedStyle(press)]}
    >
      <Text style={isCurrent ? deliveryStyles.subtitle : deliveryStyles.body}>
        {number}. {deliveryStopLabel(stop.kind)} · {code}
        {state}
      </Text>
      <Text style={deliveryStyles.body}>{address}</Text>
      <Text style={deliveryStyles.muted}>{parcel}</Text>
      {isCurrent && <Text style={deliveryStyles.body}>{[name, phone].filter(Boolean).join(' · ')}</Text>}
      {isOpen && order.serviceLevel === 'FOUR_HOUR' && (
        <Text style={deliveryStyles.muted}>{deliveryDeadlineSummary(order)}</Text>
      )}
      {money && <Text style={deliveryStyles.body}>{money}</Text>}
      {order.issueOpen && <Text style={deliveryStyles.error}>Đơn cần hỗ trợ</Text>}
    </Pressable>
  );
}

/**
 * What the driver still has to pay or collect at the stop. Null if nothing is left, or if the app does not know this
 * kind of stop.
 */
function moneyAt({ kind }: DeliveryStop, { instructions, pending }: NonNullable<DeliveryOrder['cod']>): string | null {
  // Each kind of stop reads its own part of the instructions. The lookup gives undefined for a
  // kind that is not listed, which the next check turns into null.
  const money = {
    PICKUP: ['Còn ứng người gửi', instructions.pickup.paySenderVnd] as const,
    RETURN: ['Tiền ứng cần thu hồi từ người gửi', instructions.return.recoverFromSenderVnd] as const,
    DROPOFF: ['Còn thu tiền hàng', instructions.dropoff.collectCodVnd] as const,
  }[kind];
  if (!money) return null;
  const [label, amountVnd] = money;
  // An amount of 0 still gives a text while an operation is pending, because the driver must see
  // the warning not to hand over money again.
  if (amountVnd === 0 && !pending) return null;
  const due = `${label} ${formatCurrency(amountVnd)}`;
  // With paySenderVnd at 500,000 and nothing pending, a pickup gives the label and the formatted
  // amount; a pending operation adds the warning behind them.
  return pending ? `${due} · Có thao tác tiền chờ xác nhận; không trao tiền lại.` : due;
}

/**
 * Gives false while not pressed, which React Native ignores in a style, so the result can also
 * stand in the style array of a stop.
 */
const pressedStyle = ({ pressed }: { pressed: boolean }) => pressed && PRESSED;

const styles = StyleSheet.create({
  stop: { gap: 2 },
  current: { ...APP_SURFACE.softCard, marginHorizontal: -6, paddingHorizontal: 5, paddingVertical: 8 },
});
