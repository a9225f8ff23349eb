import type { UserRole } from '@/core/config/appVariant';
import { formatCurrency } from '@/core/text/format';
import { STATUS_META } from '@/rides/display/StatusBadge';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { intermediateAddress } from '@/rides/record/rideStops';
import { rideActivityDateCaption, rideActivityLabel } from '@/rides/schedule/rideStatusTexts';

export const rideCardStatus = (ride: Ride, role: UserRole): string =>
  rideActivityLabel(ride, role) ?? STATUS_META[ride.status]?.label ?? '—';

/**
 * The text of a card for screen readers. The label of the card has only the code of the ride, which does not tell the
 * rides apart.
 */
export function spokenRideCard(ride: Ride, role: UserRole): string {
  const isRider = role === 'rider';
  return [
    rideCardStatus(ride, role),
    rideActivityDateCaption(ride),
    isRider && ride.pickupAddress,
    intermediateAddress(ride),
    ride.dropoffAddress,
    isRider && formatCurrency(rideCustomerPaysTotal(ride)),
  ]
    .filter(Boolean)
    .join('. ');
}
