/*
 * Draws the way into the parcels from what the delivery store holds, for riders and drivers alike.
 * Three selectors work out whether the entry shows, its line of news, and whether that decision is
 * final. An effect passes the final decision to the parent.
 */
import { useEffect } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { PRESSED } from '@/ui/theme/appTheme';
import { deliveryStatusLabel } from '../model/deliveryStatus';
import { openRunOrders } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';
import type { DeliveryState } from './deliveryState';
import { useDeliveryStore } from './deliveryStore';

interface Props {
  driver?: boolean;
  onPress: () => void;
  /** Called once the server has said whether this driver carries parcels. */
  onKnown?: (isShown: boolean) => void;
}

/** Opens the parcels, and shows their status. Hidden from drivers who may carry no parcels, and have none. */
export function DeliveryEntry({ driver = false, onPress, onKnown }: Props) {
  const isShown = useDeliveryStore((state) => !driver || carriesParcels(state));
  const news = useDeliveryStore((state) => (driver ? driverNews(state) : riderNews(state)));
  // A yes counts at once. A no has to wait until the store has loaded and no refresh is running,
  // as that refresh may still bring an order.
  const isKnown = useDeliveryStore((state) => carriesParcels(state) || (state.loaded && !state.refreshing));
  useEffect(() => {
    if (isKnown) onKnown?.(isShown);
  }, [isKnown, isShown, onKnown]);
  // Comes after the hooks, so that the parent also hears of an entry that stays hidden.
  if (!isDeliveryTestApp() || !isShown) return null;
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.card, pressed && PRESSED]}>
      <Text style={deliveryStyles.subtitle}>Giao hàng ›</Text>
      <Text style={deliveryStyles.muted}>{news}</Text>
    </Pressable>
  );
}

/**
 * An order or a run under way keeps the entry open for a driver who is no longer eligible.
 */
const carriesParcels = ({ driverState, active, run }: DeliveryState): boolean =>
  driverState?.eligible === true || active !== null || run !== null;

/**
 * The run goes first: with two open orders in it the text is "2 đơn đang giao", even if there is
 * an active order or an offer too.
 */
function driverNews({ run, active, driverState }: DeliveryState): string {
  const underWay = openRunOrders(run).length;
  if (underWay > 0) return `${underWay} đơn đang giao`;
  if (active) return deliveryStatusLabel(active.status);
  return driverState?.offers.length ? 'Có lời mời giao hàng' : 'Nhận đơn và theo dõi giao hàng';
}

const riderNews = ({ active }: DeliveryState): string =>
  active ? deliveryStatusLabel(active.status) : 'Đặt gửi hàng và theo dõi đơn';

const styles = StyleSheet.create({ card: { ...deliveryStyles.card, gap: 2 } });
