/*
 * Turns a ride into the contact actions for its rider, with ways to open the chat thread and the
 * trip details. Both destinations receive the ride's id.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';

/** On the trip map of local builds: how the driver reaches their rider. */
export function RunningRideContact({ ride }: { ride: Ride }) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { id: rideId, rider } = ride;
  // A ride without a rider yields an empty object, so the label becomes 'Khách' and the phone
  // null. The default also turns an undefined phone into null.
  const { name, phone: peerPhone = null } = rider ?? {};
  return (
    <TripContactActions
      rideId={rideId}
      peerLabel={name ?? 'Khách'}
      peerPhone={peerPhone}
      onOpenChat={() => navigation.navigate('ChatThread', { rideId, peerPhone })}
      onDetailsPress={() => navigation.navigate('DriverTripDetails', { rideId })}
      presentation="modern"
    />
  );
}
