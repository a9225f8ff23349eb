import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import { followSocket } from '@/core/api/followSocket';
import type { DriverRoutes, RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { APP_TEXT } from '@/ui/theme/appTheme';

/** In local builds, until the trip pages of both apps exist: how rider and driver reach each other. */
export function RunningRideContact() {
  const navigation = useNavigation<NavigationProp<RiderRoutes & DriverRoutes>>();
  const isDriver = useAuthStore((state) => state.role === 'driver');
  const ride = useRunningRide();
  const peer = isDriver ? ride?.rider : ride?.driver;
  if (!ride || !peer) return null;
  const peerPhone = peer.phone ?? null;

  return (
    <View style={styles.contact}>
      <Text style={styles.peer}>{peer.name}</Text>
      <TripContactActions
        rideId={ride.id}
        peerLabel={peer.name ?? (isDriver ? 'Khách' : 'tài xế')}
        peerPhone={peerPhone}
        onOpenChat={() => navigation.navigate('ChatThread', { rideId: ride.id, peerPhone })}
        onDetailsPress={() =>
          navigation.navigate(isDriver ? 'DriverTripDetails' : 'RiderTripDetails', { rideId: ride.id })
        }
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
