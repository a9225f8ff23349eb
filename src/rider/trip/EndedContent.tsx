import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { formatCurrency } from '@/core/text/format';
import type { Ride } from '@/rides/record/ride';
import { cancelReasonLabel } from '@/rides/record/rideCancellation';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { SheetHeading } from './SheetHeading';
import { SheetScroll } from './SheetScroll';

interface Props {
  ride: Ride;
  onDetailsPress: () => void;
}

/** Says how a ride has ended. */
export const EndedContent = ({ ride, onDetailsPress }: Props) => (
  <SheetScroll>
    {ride.status === 'CANCELLED' ? (
      <Cancelled ride={ride} onDetailsPress={onDetailsPress} />
    ) : (
      <Completed ride={ride} onDetailsPress={onDetailsPress} />
    )}
  </SheetScroll>
);

function Completed({ ride, onDetailsPress }: Props) {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return (
    <>
      <SheetHeading title="Chuyến đi đã hoàn tất" onDetailsPress={onDetailsPress} />
      <View style={styles.line}>
        <AppIcon name="checkmark-circle" color={COLORS.success} />
        <Text style={styles.text}>Cảm ơn bạn đã đi cùng zuvo</Text>
      </View>
      <View>
        <View style={styles.fare}>
          <Text style={APP_TEXT.body}>Tổng thanh toán</Text>
          <Text style={APP_TEXT.heading}>{formatCurrency(rideCustomerPaysTotal(ride))}</Text>
        </View>
        <Text style={APP_TEXT.muted}>Phương thức: {ridePaymentMethodLabel(ride) || 'Tiền mặt'}</Text>
      </View>
      <Button
        title="Xem chuyến đã hoàn thành"
        onPress={() => navigation.navigate('RiderArrivalPayment', { rideId: ride.id })}
      />
    </>
  );
}

function Cancelled({ ride, onDetailsPress }: Props) {
  const reason = cancelReasonLabel(ride.cancelReason);
  const feeVnd = Number(ride.cancelFee);
  return (
    <>
      <SheetHeading
        title={ride.scheduledAt ? 'Lịch đặt trước đã huỷ' : 'Chuyến đã bị huỷ'}
        onDetailsPress={onDetailsPress}
      />
      <View style={[styles.line, styles.card]}>
        <AppIcon name="close-circle" color={COLORS.danger} />
        <View style={styles.texts}>
          <Text style={APP_TEXT.body}>{whoCancelled(ride)}</Text>
          {reason && <Text style={APP_TEXT.muted}>Lý do: {reason}</Text>}
          {feeVnd > 0 && <Text style={APP_TEXT.muted}>Phí huỷ: {formatCurrency(feeVnd)}</Text>}
        </View>
      </View>
    </>
  );
}

function whoCancelled({ cancelledBy, cancelledByAdmin }: Ride): string {
  if (cancelledByAdmin) return 'zuvo đã huỷ chuyến';
  if (cancelledBy === 'DRIVER') return 'Tài xế đã huỷ chuyến';
  return cancelledBy === 'RIDER' ? 'Bạn đã huỷ chuyến' : 'Chuyến không còn hoạt động';
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: SPACING.sm },
  text: { ...APP_TEXT.body, flex: 1 },
  fare: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  card: { ...APP_SURFACE.card, padding: SPACING.md },
  texts: { flex: 1 },
});
