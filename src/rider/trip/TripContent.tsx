import type { Ride } from '@/rides/record/ride';
import { currentRideDestinationAddress } from '@/rides/record/rideStops';
import { DriverTripCard } from './DriverTripCard';
import { SheetScroll } from './SheetScroll';

interface Props {
  ride: Ride;
  onDetailsPress: () => void;
  onOpenChat: () => void;
}

/** From the start of the trip until the driver publishes what it costs. */
export function TripContent({ ride, onDetailsPress, onOpenChat }: Props) {
  const isThere = ride.status === 'ARRIVED_DROPOFF';
  return (
    <SheetScroll>
      <DriverTripCard
        ride={ride}
        etaMin={null}
        focusAddress={isThere ? ride.dropoffAddress : currentRideDestinationAddress(ride)}
        onDetailsPress={onDetailsPress}
        onOpenChat={onOpenChat}
      />
    </SheetScroll>
  );
}
