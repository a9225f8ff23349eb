import type { Ride } from '@/rides/record/ride';
import { Button } from '@/ui/controls/Button';
import type { BookingToast } from '../booking/useBookingToast';
import { useDriverRoute } from '../tripMap/DriverRoute';
import { DriverTripCard } from './DriverTripCard';
import { SheetScroll } from './SheetScroll';
import { useRiderLiveLocation } from './useRiderLiveLocation';

interface Props {
  ride: Ride;
  toast: BookingToast;
  onDetailsPress: () => void;
  onOpenChat: () => void;
}

/** The driver is on the way to the rider, or waits for them. */
export function ApproachContent({ ride, toast, onDetailsPress, onOpenChat }: Props) {
  const { etaMin } = useDriverRoute();
  const location = useRiderLiveLocation(ride, toast);
  const isShared = location.state === 'sharing';
  return (
    <SheetScroll step={ride.status}>
      <DriverTripCard
        ride={ride}
        etaMin={etaMin}
        focusAddress={ride.pickupAddress}
        onDetailsPress={onDetailsPress}
        onOpenChat={onOpenChat}
      />
      <Button
        title={isShared ? 'Đã chia sẻ' : 'Chia sẻ vị trí'}
        icon={isShared ? 'checkmark' : 'navigate'}
        variant="outline"
        loading={location.busy}
        disabled={isShared}
        onPress={location.shareRiderLocation}
      />
    </SheetScroll>
  );
}
