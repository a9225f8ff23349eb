import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { compactMapAddress } from '@/core/text/format';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import type { Ride } from '@/rides/record/ride';
import { intermediateAddress } from '@/rides/record/rideStops';
import { getScheduledRiderStatusCopy } from '@/rides/schedule/rideStatusTexts';
import { tripSheetStyles } from '@/rides/tripSheet/tripSheetStyles';
import { resolveCachedVehicleCategory } from '@/rides/vehicles/vehicleCategories';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { MotorbikeIcon } from '@/ui/controls/MotorbikeIcon';
import { useLargeText } from '@/ui/forms/FormRow';
import { COLORS, FONT_SIZE, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { SheetGrabber } from '../booking/SlidingSheet';
import type { useTripCancellation } from './useTripCancellation';

interface Props {
  ride: Ride;
  cancellation: ReturnType<typeof useTripCancellation>;
  onDetailsPress: () => void;
}

/** Shown during the search for a driver: the trip, and the button that stops the search. */
export function SearchingContent({ ride, cancellation, onDetailsPress }: Props) {
  const stop = compactMapAddress(intermediateAddress(ride));

  return (
    <View style={styles.content}>
      <SheetGrabber />
      <View style={tripSheetStyles.heading}>
        <View style={styles.title}>
          <ActivityIndicator size="small" color={COLORS.primary} />
          <Text role="heading" style={tripSheetStyles.title}>
            {getScheduledRiderStatusCopy(ride)?.title ?? 'Đang tìm tài xế'}
          </Text>
        </View>
        <TripDetailsButton onPress={onDetailsPress} />
      </View>
      <ScrollView bounces={false} style={styles.area} contentContainerStyle={styles.rows}>
        <DetailRow
          icon={resolveCachedVehicleCategory(ride.vehicleType) === 'bike' ? 'motorbike' : 'car-outline'}
          label="Phương tiện"
          value={resolveRideVehicleLabel(ride)}
        />
        <DetailRow icon="locate" label="Điểm đón" value={compactMapAddress(ride.pickupAddress)} />
        {stop !== '' && <DetailRow icon="flag-outline" label="Điểm đến 1" value={stop} />}
        <DetailRow
          emphasised
          icon="location-outline"
          label={stop ? 'Điểm đến 2' : 'Điểm đến'}
          value={compactMapAddress(ride.dropoffAddress)}
        />
      </ScrollView>
      <Button title="Huỷ tìm" variant="neutral" loading={cancellation.busy} onPress={cancellation.onCancel} />
    </View>
  );
}

interface DetailRowProps {
  icon: IconName | 'motorbike';
  label: string;
  value: string;
  emphasised?: boolean;
}

const DetailRow = ({ icon, label, value, emphasised = false }: DetailRowProps) => (
  <View style={styles.row}>
    <View style={styles.icon}>
      {icon === 'motorbike' ? (
        <MotorbikeIcon size={18} color={COLORS.muted} />
      ) : (
        <AppIcon name={icon} size={18} color={COLORS.muted} />
      )}
    </View>
    <Text numberOfLines={useLargeText() ? 2 : 1} style={[styles.text, emphasised && styles.emphasised]}>
      <Text style={!emphasised && styles.label}>{label}: </Text>
      {value}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  content: { flex: 1, gap: SPACING.md, paddingHorizontal: SPACING.lg, paddingTop: 10, paddingBottom: SPACING.lg },
  title: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: SPACING.sm },
  area: { flex: 1 },
  rows: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  icon: { width: 20, alignItems: 'center' }, // as wide as the spinner above
  text: { flex: 1, fontSize: FONT_SIZE.body, lineHeight: 20, color: COLORS.text },
  label: { color: COLORS.muted },
  emphasised: { fontWeight: FONT_WEIGHT.semibold },
});
