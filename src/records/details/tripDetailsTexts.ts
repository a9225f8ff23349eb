import type { UserRole } from '@/core/config/appVariant';
import { paymentMethodLabel } from '@/core/config/paymentMethods';
import type { Ride, Time } from '@/rides/record/ride';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';

/** For example "1 giờ 30 phút". Empty if the duration is not known. */
export function formatRideDuration(start: Time | null | undefined, end: Time | null | undefined): string {
  const durationMs = start && end ? Date.parse(end) - Date.parse(start) : Number.NaN;
  if (!(durationMs >= 0)) return '';
  const minutes = Math.max(1, Math.round(durationMs / 60_000));
  if (minutes < 60) return `${minutes} phút`;
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return rest ? `${hours} giờ ${rest} phút` : `${hours} giờ`;
}

/** How a ride is paid. An offer that nobody has taken does not yet say what the reward wallet will cover. */
export const paymentLabel = (ride: Ride): string =>
  ride.activityStatus && !ride.driverId ? paymentMethodLabel(ride.paymentMethod) : ridePaymentMethodLabel(ride);

export function cancellationActorText({ cancelledByAdmin, cancelledBy }: Ride, reader: UserRole): string {
  if (cancelledByAdmin) return 'Chuyến được huỷ bởi zuvo.';
  if (cancelledBy === 'DRIVER') return reader === 'driver' ? 'Bạn đã huỷ chuyến.' : 'Tài xế đã huỷ chuyến.';
  if (cancelledBy === 'RIDER') return reader === 'rider' ? 'Bạn đã huỷ chuyến.' : 'Khách hàng đã huỷ chuyến.';
  return 'Chuyến đã bị huỷ.';
}
