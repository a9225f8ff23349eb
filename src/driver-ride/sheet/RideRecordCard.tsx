import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency, formatDistance } from '@/core/text/format';
import { TripEtaInfo } from '@/rides/display/TripEtaInfo';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { readNumber } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { cancelReasonLabel } from '@/rides/record/rideCancellation';
import { rideCustomerPaysTotal, rideDriverNet, ridePassThroughFeeTotal } from '@/rides/record/ridePrices';
import { formatScheduledPickupLabel } from '@/rides/schedule/scheduleTexts';
import { isAheadOfPickupTime } from '@/rides/schedule/tripTexts';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { AppIcon } from '@/ui/controls/AppIcon';
import { MotorbikeIcon } from '@/ui/controls/MotorbikeIcon';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { RidePhase } from '../screen/ridePhase';
import { LongDistanceBadge } from './OfferCard';

/** A ride for which the driver has nothing to do now: it is still ahead, or over. */
export function RideRecordCard({ ride, phase }: { ride: Ride; phase: RidePhase }) {
  const isHeldSchedule = phase === 'reserved';
  const passThroughVnd = ridePassThroughFeeTotal(ride);
  const compensation = readNumber(ride.driverCancelCompensation);
  const note = ride.riderNote?.trim();
  return (
    <>
      {!isHeldSchedule && <ScheduleAndVehicle ride={ride} />}
      {isHeldSchedule && ride.scheduledAt && <TripEtaInfo variant="scheduled" scheduledAt={ride.scheduledAt} />}
      {isHeldSchedule && ride.scheduledContractWaiting && (
        <Text style={APP_TEXT.body}>Lịch đang thiếu căn cứ hợp đồng. Chưa đi đón và liên hệ Hỗ trợ nếu cần.</Text>
      )}
      <View style={styles.figures}>
        <Text style={APP_TEXT.body}>{formatDistance(ride.distanceKm)}</Text>
        <Text style={APP_TEXT.heading}>{formatCurrency(rideCustomerPaysTotal(ride))}</Text>
      </View>
      {ride.longDistance && <LongDistanceBadge label="Đi xa" />}
      <Text style={APP_TEXT.body}>{paymentLine(ride)}</Text>
      {passThroughVnd > 0 && (
        <Text style={APP_TEXT.muted}>{`Trong đó phụ phí thu hộ: ${formatCurrency(passThroughVnd)}`}</Text>
      )}
      {compensation > 0 && <Text style={APP_TEXT.muted}>{`Khoản bù: +${formatCurrency(compensation)}`}</Text>}
      {note && (
        <View style={styles.note}>
          <Text style={APP_TEXT.muted}>{'Ghi chú khách'.toLocaleUpperCase('vi')}</Text>
          <Text style={APP_TEXT.body}>{note}</Text>
        </View>
      )}
      {ride.status === 'CANCELLED' && <Cancellation ride={ride} />}
    </>
  );
}

function ScheduleAndVehicle({ ride }: { ride: Ride }) {
  useCountdownTick(isAheadOfPickupTime(ride));
  const isBike = ride.pricingSnapshot?.vehicleSnapshot?.category === 'bike';
  return (
    <>
      {ride.scheduledAt && <Text style={APP_TEXT.body}>{formatScheduledPickupLabel(new Date(ride.scheduledAt))}</Text>}
      <View style={styles.vehicle}>
        {isBike ? (
          <MotorbikeIcon size={20} color={APP_UI.ink} />
        ) : (
          <AppIcon name="car-outline" size={20} color={APP_UI.ink} />
        )}
        <Text style={styles.vehicleName}>{resolveRideVehicleLabel(ride)}</Text>
      </View>
    </>
  );
}

function paymentLine(ride: Ride): string {
  const netVnd = ride.status === 'COMPLETED' ? rideDriverNet(ride) : null;
  return netVnd === null ? `Phương thức: ${ridePaymentMethodLabel(ride)}` : `Thực nhận: ${formatCurrency(netVnd)}`;
}

function Cancellation({ ride }: { ride: Ride }) {
  const reason = cancelReasonLabel(ride.cancelReason);
  const feeVnd = readNumber(ride.cancelFee);
  return (
    <View style={styles.note}>
      <Text style={APP_TEXT.heading}>{ride.scheduledAt ? 'Lịch đặt trước đã huỷ' : 'Chuyến đã bị huỷ'}</Text>
      <Text style={APP_TEXT.body}>{whoCancelled(ride)}</Text>
      {reason && <Text style={APP_TEXT.muted}>{`Lý do: ${reason}`}</Text>}
      {feeVnd > 0 && <Text style={APP_TEXT.muted}>{`Phí huỷ: ${formatCurrency(feeVnd)}`}</Text>}
    </View>
  );
}

function whoCancelled({ cancelledByAdmin, cancelledBy }: Ride): string {
  if (cancelledByAdmin) return 'zuvo đã huỷ chuyến';
  if (cancelledBy === 'RIDER') return 'Khách đã huỷ chuyến';
  return cancelledBy === 'DRIVER' ? 'Bạn đã huỷ chuyến' : 'Chuyến không còn hoạt động';
}

const styles = StyleSheet.create({
  vehicle: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  vehicleName: { ...APP_TEXT.body, flex: 1 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  note: { ...APP_SURFACE.softCard, gap: 2, padding: SPACING.md },
});
