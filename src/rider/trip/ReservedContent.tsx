import { StyleSheet, Text } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { RiderDriverIdentity } from '@/rides/display/RiderDriverIdentity';
import { TripEtaInfo } from '@/rides/display/TripEtaInfo';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { canRiderCancelRide } from '@/rides/record/rideStatus';
import { getScheduledRiderStatusCopy } from '@/rides/schedule/rideStatusTexts';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT } from '@/ui/theme/tokens';
import { SheetHeading } from './SheetHeading';
import { SheetScroll } from './SheetScroll';
import type { useTripCancellation } from './useTripCancellation';

interface Props {
  ride: Ride;
  cancellation: ReturnType<typeof useTripCancellation>;
  onDetailsPress: () => void;
}

/** A reservation: when it is, who comes, what it costs, and the button that cancels it. */
export function ReservedContent({ ride, cancellation, onDetailsPress }: Props) {
  const { scheduledAt } = ride;
  const token = useAuthStore((state) => state.token);
  const summary = [
    resolveRideVehicleLabel(ride),
    formatCurrency(rideCustomerPaysTotal(ride)),
    ridePaymentMethodLabel(ride) || 'Tiền mặt',
  ];
  return (
    <SheetScroll>
      <SheetHeading
        title={getScheduledRiderStatusCopy(ride)?.title ?? 'Đã đặt trước'}
        onDetailsPress={onDetailsPress}
      />
      {scheduledAt && <TripEtaInfo variant="scheduled" scheduledAt={scheduledAt} />}
      {scheduledAt && ride.scheduledContractWaiting && (
        <Text style={styles.note}>
          Zuvo đang kiểm tra hợp đồng. Bạn có thể chờ kết quả hoặc hủy lịch theo chính sách hiện hành.
        </Text>
      )}
      {ride.driver && <RiderDriverIdentity compact driver={ride.driver} token={token} />}
      <Text style={styles.summary}>{summary.join(' · ')}</Text>
      <TripRouteAddresses ride={ride} showIcons={false} numberOfLines={2} />
      {canRiderCancelRide(ride) && (
        <Button title="Huỷ chuyến" variant="neutral" loading={cancellation.busy} onPress={cancellation.onCancel} />
      )}
    </SheetScroll>
  );
}

const styles = StyleSheet.create({
  note: APP_TEXT.muted,
  summary: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, color: COLORS.textStrong },
});
