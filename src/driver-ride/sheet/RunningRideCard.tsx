import { StyleSheet, Text } from 'react-native';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import { withWholeNames } from '@/core/text/lineBreaks';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import type { Ride } from '@/rides/record/ride';
import {
  currentRideDestinationAddress,
  currentRideDestinationNumber,
  isPickupRouteStatus,
} from '@/rides/record/rideStops';
import { formatScheduledPickupLabel } from '@/rides/schedule/scheduleTexts';
import { TripPaymentRow } from '@/rides/tripSheet/TripPaymentRow';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FONT_SIZE, FONT_WEIGHT } from '@/ui/theme/tokens';
import type { OpenedRide } from '../screen/openedRide';
import { LongDistanceBadge, RiderNote } from './OfferCard';

/** The address is already large. Larger still, the street would not fit. */
const MAX_ADDRESS_SCALE = 1.5;

interface Props {
  opened: OpenedRide;
  ride: Ride;
}

/**
 * Shown on the way to the rider, and with them. Drivers read it at a red light, so the next point comes first, and large.
 */
export function RunningRideCard({ opened, ride }: Props) {
  useCountdownTick(Boolean(ride.scheduledAt));
  return (
    <>
      {ride.scheduledAt && <Text style={APP_TEXT.muted}>{formatScheduledPickupLabel(new Date(ride.scheduledAt))}</Text>}
      {isPickupRouteStatus(ride.status) ? <Pickup ride={ride} /> : <Destination ride={ride} />}
      {ride.rider && <RiderContact opened={opened} ride={ride} />}
    </>
  );
}

const Pickup = ({ ride }: { ride: Ride }) => (
  <>
    <Text numberOfLines={2} maxFontSizeMultiplier={MAX_ADDRESS_SCALE} style={styles.address}>
      {withWholeNames(ride.pickupAddress)}
    </Text>
    <RiderNote ride={ride} numberOfLines={3} />
    {ride.status === 'ACCEPTED' && ride.longDistance && <LongDistanceBadge label="Chuyến đường dài" />}
  </>
);

function Destination({ ride }: { ride: Ride }) {
  const number = currentRideDestinationNumber(ride);
  return (
    <>
      <Text maxFontSizeMultiplier={MAX_ADDRESS_SCALE} style={styles.address}>
        <Text style={styles.label}>{number ? `Điểm đến ${number}: ` : 'Điểm đến: '}</Text>
        {withWholeNames(currentRideDestinationAddress(ride))}
      </Text>
      <TripPaymentRow ride={ride} showAmount={ride.paymentMethod === 'CASH'} />
    </>
  );
}

function RiderContact({ opened, ride }: Props) {
  const { id: rideId, status, rider } = ride;
  const peerPhone = rider?.phone ?? null;
  return (
    <TripContactActions
      rideId={rideId}
      peerLabel={rider?.name || 'khách'}
      peerPhone={peerPhone}
      onOpenChat={() => opened.navigation.navigate('ChatThread', { rideId, peerPhone })}
      compact
      labeled={status !== 'ON_RIDE'}
      dense={status === 'ARRIVED'}
    />
  );
}

const styles = StyleSheet.create({
  address: { ...APP_TEXT.heading, fontSize: FONT_SIZE.headline, lineHeight: 28 },
  label: { fontWeight: FONT_WEIGHT.regular, color: APP_UI.muted },
});
