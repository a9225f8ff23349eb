import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import { useAuthStore } from '@/core/session/authStore';
import { RiderDriverIdentity } from '@/rides/display/RiderDriverIdentity';
import { TripAddressText } from '@/rides/display/TripAddressText';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import type { Ride, RideDriver } from '@/rides/record/ride';
import { currentRideDestinationNumber, destinationNumber, intermediateAddress } from '@/rides/record/rideStops';
import { formatEstimatedArrivalLabel } from '@/rides/schedule/scheduleTexts';
import { TripPaymentRow } from '@/rides/tripSheet/TripPaymentRow';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import { RiderVehicleArtwork } from '../vehicles/RiderVehicleArtwork';
import { SheetHeading } from './SheetHeading';
import { minutesWaited, serverTime } from './waitingTime';

interface Props {
  ride: Ride;
  /** The minutes until the driver reaches the pickup; null while they are not known. */
  etaMin: number | null;
  onDetailsPress?: () => void;
  onOpenChat?: () => void;
  /** Where the ride is heading for. */
  focusAddress?: string;
}

/** The driver and the trip, from acceptance until the rider pays. */
export function DriverTripCard({ ride, etaMin, onDetailsPress, onOpenChat, focusAddress }: Props) {
  const { status, driver } = ride;
  const isMoving = status === 'ON_RIDE' || status === 'ARRIVED_DROPOFF';

  return (
    <View style={[styles.card, isMoving && styles.movingCard]}>
      <View>
        <SheetHeading title={titleOf(status)} onDetailsPress={onDetailsPress} />
        {status === 'ACCEPTED' && <ArrivalLine etaMin={etaMin} />}
        {status === 'ARRIVED' && <WaitingLine ride={ride} />}
      </View>
      {!isMoving && driver && <DriverRow ride={ride} driver={driver} />}
      {isMoving && focusAddress && <TripAddressText label={destinationLabel(ride)} address={focusAddress} />}
      {isMoving && <TripPaymentRow ride={ride} presentation="rider" />}
      {status !== 'ARRIVED_DROPOFF' && driver && onOpenChat && (
        <TripContactActions
          rideId={ride.id}
          peerLabel={driver.name || 'tài xế'}
          peerPhone={driver.phone ?? null}
          onOpenChat={onOpenChat}
          compact
          labeled
          dense
          presentation={isMoving ? undefined : 'rider'}
        />
      )}
    </View>
  );
}

function titleOf(status: Ride['status']): string {
  if (status === 'ON_RIDE' || status === 'ARRIVED_DROPOFF') return 'Đang di chuyển';
  return status === 'ARRIVED' ? 'Tài xế đang chờ' : 'Tài xế đang đến';
}

function ArrivalLine({ etaMin }: { etaMin: number | null }) {
  const isKnown = etaMin !== null && etaMin > 0 && Number.isFinite(etaMin);
  useCountdownTick(isKnown);
  return isKnown && <Text style={styles.time}>{formatEstimatedArrivalLabel(etaMin, 'pickup')}</Text>;
}

function WaitingLine({ ride }: { ride: Ride }) {
  useCountdownTick(true);
  return <Text style={styles.time}>Đã chờ {minutesWaited(ride, serverTime(ride))} phút</Text>;
}

function DriverRow({ ride, driver }: { ride: Ride; driver: RideDriver }) {
  const token = useAuthStore((state) => state.token);
  const { fontScale = 1 } = useWindowDimensions();
  const vehicle = fontScale < 1.5 ? vehicleOf(ride, driver) : null; // large text needs the room of the picture
  return (
    <View style={styles.driver}>
      <View style={styles.identity}>
        <RiderDriverIdentity
          compact
          showLikes={false}
          driver={driver}
          token={token}
          vehicleLabel={resolveRideVehicleLabel(ride)}
        />
      </View>
      {vehicle && <RiderVehicleArtwork vehicle={vehicle} />}
    </View>
  );
}

/** The vehicle as it was when the ride was priced. */
function vehicleOf({ pricingSnapshot, vehicleType }: Ride, driver: RideDriver) {
  const { key, category, seats } = pricingSnapshot?.vehicleSnapshot ?? {};
  const knownKey = key || vehicleType || driver.vehicleType;
  if (!knownKey) return null;
  const usualCategory = driver.vehicleType?.startsWith('BIKE') ? 'bike' : 'car';
  return { key: knownKey, category: category ?? usualCategory, seats };
}

function destinationLabel(ride: Ride): string {
  const number =
    ride.status === 'ON_RIDE'
      ? currentRideDestinationNumber(ride)
      : destinationNumber(intermediateAddress(ride) !== '', 'dropoff');
  return number ? `Điểm đến ${number}` : 'Điểm đến';
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  movingCard: {
    padding: 12,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.borderSubtle,
    backgroundColor: COLORS.primarySoft,
  },
  time: { fontSize: FONT_SIZE.body, lineHeight: 20, fontWeight: FONT_WEIGHT.medium, color: COLORS.primaryPressed },
  driver: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  identity: { flex: 1 },
});
