/*
 * Reduces the status of a ride to the few phases that its sheet distinguishes.
 */
import type { Ride } from '@/rides/record/ride';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';

type TripPhase = 'searching' | 'reserved' | 'approach' | 'trip' | 'payment' | 'over';

/** What the sheet of a ride is about. */
export function tripPhase(ride: Pick<Ride, 'status' | 'paymentSummaryReadyAt'>): TripPhase {
  switch (ride.status) {
    case 'SEARCHING':
      return 'searching';
    case 'RESERVED':
      return 'reserved';
    case 'ACCEPTED':
    case 'ARRIVED':
      return 'approach';
    case 'ON_RIDE':
      return 'trip';
    case 'ARRIVED_DROPOFF':
      // Reaching the destination is not enough: the phase stays 'trip' until the payment is ready.
      return isRiderPaymentReady(ride) ? 'payment' : 'trip';
    // Takes in COMPLETED, CANCELLED and whatever status has no case above.
    default:
      return 'over';
  }
}
