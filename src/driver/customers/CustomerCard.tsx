import { StyleSheet, Text, View } from 'react-native';
import { StatusBadge } from '@/rides/display/StatusBadge';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { getDriverCustomerRideStatusCopy } from '@/rides/schedule/rideStatusTexts';
import type { DriverCustomer, DriverCustomerRide } from '@/rides/service/driverCustomer';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

interface Props {
  customer: DriverCustomer;
  driverId: string | undefined;
  /** This customer's ride is being opened. */
  isOpening: boolean;
  disabled: boolean;
  onOpen: (customer: DriverCustomer) => void;
}

/** A rider whom the driver knows, and the ride that they have open. */
export function CustomerCard({ customer, driverId, isOpening, disabled, onOpen }: Props) {
  const { rider, activeRide } = customer;
  useCountdownTick(Boolean(activeRide?.scheduledAt));
  const name = rider.name?.trim() ?? '';
  const action = activeRide?.scheduledAt ? 'Xem lịch' : 'Xem chuyến';
  return (
    <View style={styles.card}>
      <View style={styles.person}>
        <View aria-hidden style={styles.avatar}>
          <Text style={styles.initial}>{[...(name || 'K')][0].toLocaleUpperCase('vi')}</Text>
        </View>
        <View style={styles.texts}>
          {name !== '' && (
            <Text numberOfLines={1} style={APP_TEXT.heading}>
              {name}
            </Text>
          )}
          <Text style={APP_TEXT.muted}>{rider.phone || 'Chưa bổ sung SĐT'}</Text>
          {!activeRide && <Text style={APP_TEXT.muted}>Chưa có chuyến</Text>}
        </View>
      </View>
      {activeRide && (
        <View style={styles.ride}>
          <StatusBadge status={activeRide.status} />
          <Text style={APP_TEXT.body}>{rideText(activeRide, driverId)}</Text>
        </View>
      )}
      {activeRide?.tapMode && (
        <Button
          title={isOpening ? 'Đang mở…' : action}
          accessibilityLabel={`${action} của ${name || rider.phone || 'khách'}`}
          variant="outline"
          disabled={disabled}
          onPress={() => onOpen(customer)}
        />
      )}
    </View>
  );
}

function rideText(ride: DriverCustomerRide, driverId: string | undefined): string {
  const copy = driverId ? getDriverCustomerRideStatusCopy(ride, driverId) : null;
  return (ride.scheduledAt ? copy?.meta : copy?.title) ?? 'Đang có chuyến';
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  person: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  avatar: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.primaryLight,
  },
  initial: { ...APP_TEXT.heading, color: COLORS.primary },
  texts: { flex: 1 },
  ride: { gap: SPACING.sm },
});
