import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import { followSocket } from '@/core/api/followSocket';
import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { APP_TEXT } from '@/ui/theme/appTheme';

/** In local builds, until the driver's trip page exists: how they reach their rider. */
export function RunningRideContact() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const ride = useRunningRide();
  if (!ride?.rider) return null;
  const { name, phone: peerPhone = null } = ride.rider;

  return (
    <View style={styles.contact}>
      <Text style={styles.peer}>{name}</Text>
      <TripContactActions
        rideId={ride.id}
        peerLabel={name ?? 'Khách'}
        peerPhone={peerPhone}
        onOpenChat={() => navigation.navigate('ChatThread', { rideId: ride.id, peerPhone })}
        onDetailsPress={() => navigation.navigate('DriverTripDetails', { rideId: ride.id })}
        presentation="modern"
      />
    </View>
  );
}

function useRunningRide(): Ride | null {
  const [ride, setRide] = useState<Ride | null>(null);
  useFocusEffect(
    useCallback(() => {
      const read = () =>
        rideService.inProgressRides().then(
          (rides) => setRide(rides.find(({ driverId }) => driverId) ?? null),
          () => {}, // the next event or connection reads again
        );
      void read();
      return followSocket({ 'ride:updated': read }, read);
    }, []),
  );
  return ride;
}

const styles = StyleSheet.create({
  contact: { gap: 8 },
  peer: { ...APP_TEXT.heading, textAlign: 'center' },
});
