import { GoongDriverMarker } from '@/maps/markers/GoongDriverMarker';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/** The driver's vehicle where it is now. A component of its own: a new position redraws nothing else of the map. */
export function DriverVehicle({ ride }: { ride: Ride }) {
  const position = useRideStore((state) => state.driverLocation);
  if (!position || !isDriverActiveStatus(ride.status)) return null;
  return (
    <GoongDriverMarker
      id={`driver-${ride.id}`}
      coordinate={position}
      heading={position.heading}
      title="Tài xế"
      vehicleType={ride.vehicleType}
      fuelType={ride.driver?.fuelType}
    />
  );
}
