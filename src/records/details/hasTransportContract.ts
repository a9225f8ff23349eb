import type { UserRole } from '@/core/config/appVariant';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { isBikeVehicleKey } from '@/rides/vehicles/vehicleKeys';

/** Car rides have a contract once a driver has accepted them. The driver can read it only while the ride runs. */
export function hasTransportContract(ride: Ride, reader: UserRole): boolean {
  const wasAccepted = Boolean(ride.acceptedAt) || ride.statusHistory?.some(({ status }) => status === 'ACCEPTED');
  if (isBikeVehicleKey(ride.vehicleType) || !wasAccepted) return false;
  return reader === 'rider' || (Boolean(ride.driver) && isDriverActiveStatus(ride.status));
}
