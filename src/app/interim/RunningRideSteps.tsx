/*
 * Takes a ride through its remaining stages with a single button, whose title and request both
 * follow from the ride's status. Each press sends one step to the ride service through nextStep,
 * and the returned ride replaces the active one in the driver store, which brings up the next
 * step. A completed ride goes to finishRide instead, which either moves on to a held ride or
 * clears the store.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, Text, View } from 'react-native';
import { extractFormError } from '@/core/api/apiErrors';
import { serverNow } from '@/core/api/serverClock';
import type { LatLng } from '@/core/geo/geoMath';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { DriverRoutes } from '@/core/screen/routes';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { currentRideDestinationAddress, currentRideDestinationCoordinates } from '@/rides/record/rideStops';
import { rideService } from '@/rides/service/rideService';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

/**
 * Every status outside these two counts as after pickup, so both the target and the address shown
 * switch to the current destination.
 */
const isBeforePickup = ({ status }: Ride) => status === 'ACCEPTED' || status === 'ARRIVED';

/** Where the driver has to go now. */
export const rideTarget = (ride: Ride): LatLng =>
  isBeforePickup(ride) ? { lat: ride.pickupLat, lng: ride.pickupLng } : currentRideDestinationCoordinates(ride);

/** On the trip map of local builds: takes the driver's ride to its end, one press for each step. */
export function RunningRideSteps({ ride, position }: { ride: Ride; position: LatLng | null }) {
  const navigation = useNavigation<NativeStackNavigationProp<DriverRoutes>>();
  const action = useScreenAction(ride.id, false, true);

  const takeStep = () =>
    action.run(async ({ isCurrent }) => {
      try {
        // With no known position, the target itself is sent as the place of the step, so the
        // button also works before the first fix.
        const next = await nextStep(ride, position ?? rideTarget(ride));
        // Storing the returned ride is what advances the page. Nothing after this line runs for an
        // unfinished ride.
        if (next.status !== 'COMPLETED') return useDriverStore.getState().setActiveRide(next);
        // This must come before the check below, because it may put a held ride in place of the
        // finished one.
        finishRide(next);
        // The store is read afresh: a promoted ride keeps the driver on the map, and only an empty
        // slot leads home. isCurrent() prevents navigation on behalf of an action that no longer
        // applies.
        if (isCurrent() && !useDriverStore.getState().activeRide) navigation.popToTop();
      } catch (error) {
        // An empty text means there is nothing to tell, so no alert is queued.
        const text = extractFormError(error, 'Thử lại sau.');
        if (text) await showQueuedAlert('Không thực hiện được', text, { isCurrent });
      }
    });

  return (
    <View style={styles.steps}>
      <Text style={APP_TEXT.body}>
        {isBeforePickup(ride) ? ride.pickupAddress : currentRideDestinationAddress(ride)}
      </Text>
      <Button title={TITLES[ride.status] ?? ''} loading={action.busy} onPress={takeStep} />
    </View>
  );
}

/**
 * Keys must match the statuses handled by nextStep. A status missing here leaves the button with
 * an empty title.
 */
const TITLES: Partial<Record<Ride['status'], string>> = {
  ACCEPTED: 'Đã tới điểm đón',
  ARRIVED: 'Chở khách',
  ON_RIDE: 'Đến nơi',
  ARRIVED_DROPOFF: 'Đã nhận đủ tiền',
};

function nextStep(ride: Ride, at: LatLng): Promise<Ride> {
  const { id, status, pickupChangedAt = null } = ride;
  // The sample is built at the press, with a fixed accuracy and the server clock's time rather
  // than the device's.
  const position = { ...at, accuracy: 10, sampledAt: serverNow() };
  const destination = currentRideDestinationCoordinates(ride);
  if (status === 'ACCEPTED') return rideService.arrived(id, position, { confirmFarAway: true, pickupChangedAt });
  if (status === 'ARRIVED') return rideService.start(id, position, { pickupChangedAt });
  if (status === 'ARRIVED_DROPOFF') return takePayment(ride);
  // A ride with a stop needs two arrivals under the same title. While the stop has an address and
  // no arrival time, the press reports the stop; once the returned ride carries that time, the
  // next press falls through to the drop-off.
  if (ride.intermediateDestinationAddress && !ride.intermediateDestinationArrivedAt) {
    const at = { confirmFarAway: true, expectedDestination: destination };
    return rideService.arrivedIntermediateDestination(id, position, at);
  }
  // A drop-off that was never changed may carry no count, which is sent as 0.
  const expectedDestination = { ...destination, changeCount: ride.dropoffChangeCount ?? 0 };
  return rideService.arrivedDropoff(id, position, { confirmFarAway: true, expectedDestination });
}

/**
 * Payment takes two requests in a fixed order: the summary is published first, then the ride is
 * completed with figures from the published answer. If the first fails, the second is not sent and
 * the error reaches takeStep.
 */
async function takePayment(ride: Ride): Promise<Ride> {
  const isTransfer = ride.paymentMethod === 'BANK_TRANSFER';
  const published = await rideService.updatePassThroughFees(ride.id, [], {
    publishPaymentSummary: true,
    publishBankTransferTotal: isTransfer,
    allowPublishedFeeEdit: !isTransfer,
    expectedTotalVnd: rideCustomerPaysTotal(ride),
  });
  // The total is computed again from published, not from the ride passed in, so completion refers
  // to the amounts just returned. Cash counts as collected only if the published summary asks for
  // that confirmation; without a summary it is false.
  return rideService.complete(ride.id, {
    cashCollected: published.priceSummary?.requiresCashConfirmation ?? false,
    bankTransferReceived: isTransfer,
    expectedTotalVnd: rideCustomerPaysTotal(published),
  });
}

function finishRide({ id }: Ride) {
  const { promoteHeldRelayAfterComplete, setActiveRide, syncOffers } = useDriverStore.getState();
  // A successful promotion has already dealt with the active ride, so clearing it here as well
  // would drop the ride just promoted.
  if (!promoteHeldRelayAfterComplete(id)) setActiveRide(null);
  // Offers are synced in the background, and takeStep does not wait for them.
  void syncOffers();
}

const styles = StyleSheet.create({ steps: { gap: SPACING.md } });
