import type { UserRole } from '@/core/config/appVariant';
import { formatCurrency } from '@/core/text/format';
import { STATUS_META } from '@/rides/display/StatusBadge';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { intermediateAddress } from '@/rides/record/rideStops';
import { rideActivityDateCaption, rideActivityLabel } from '@/rides/schedule/rideStatusTexts';

export const rideCardStatus = (ride: Ride, role: UserRole): string =>
  rideActivityLabel(ride, role) ?? STATUS_META[ride.status]?.label ?? '—';

/** What tells one ride of a list from the others, for those who hear it: the card's name holds nothing but a code. */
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
