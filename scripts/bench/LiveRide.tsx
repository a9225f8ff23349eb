import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { ActiveRideActivityCoordinator } from '@/app/hosts/ActiveRideActivityCoordinator';
import { LiveRide } from '@/app/hosts/LiveRide';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import type { LatLng } from '@/core/geo/geoMath';
import { GoongMap } from '@/maps/map/GoongMap';
import { GoongDriverMarker } from '@/maps/markers/GoongDriverMarker';
import { useRideStore } from '@/rides/store/rideStore';

const TRIP = {
  pickup: { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành' },
  dropoff: { lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' },
};
const REGION = { latitude: 10.7725, longitude: 106.698, latitudeDelta: 0.02, longitudeDelta: 0.02 };

const ROLE = 'rider';
const query = new URLSearchParams(window.location.search);
const token = query.get('token') ?? '';
setApiAuthToken(token);
const socket = connectSocket(token);
const Stack = createNativeStackNavigator();

/** The driver on the map: as in a live ride or, with `?bare`, with a marker that gets the events directly. */
export function App() {
  return (
    <SafeAreaProvider>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="Ride" component={query.has('bare') ? BarePage : RidePage} />
        </Stack.Navigator>
      </NavigationContainer>
    </SafeAreaProvider>
  );
}

function BarePage() {
  const [place, setPlace] = useState<LatLng>(TRIP.pickup);
  useEffect(() => void socket.on('ride:driverLocation', setPlace), []);
  return (
    <GoongMap initialRegion={REGION}>
      <GoongDriverMarker id="driver" vehicleType="BIKE" coordinate={place} />
    </GoongMap>
  );
}

function RidePage() {
  const isRiding = useRideStore((state) => state.activeRide !== null);
  return (
    <>
      <LiveRide />
      <ActiveRideActivityCoordinator authenticated role={ROLE} />
      {isRiding && (
        <GoongMap initialRegion={REGION}>
          <Driver />
        </GoongMap>
      )}
    </>
  );
}

function Driver() {
  const place = useRideStore((state) => state.driverLocation);
  return place && <GoongDriverMarker id="driver" vehicleType="BIKE" coordinate={place} heading={place.heading} />;
}

/** The functions of the page that the measurements call. */
const controls = {
  async connect() {
    if (!socket.connected) await new Promise<void>((connected) => void socket.once('connect', connected));
  },
  async book() {
    const { fetchEstimatesForAll, bookRide } = useRideStore.getState();
    await fetchEstimatesForAll(['BIKE'], TRIP);
    const price = useRideStore.getState().estimatesByVehicle.BIKE?.priceSummary;
    const trip = { ...TRIP, vehicleType: 'BIKE', paymentMethod: 'CASH', shareLiveLocation: true } as const;
    const ride = await bookRide({ ...trip, expectedTotalVnd: price?.customerPaysTotalVnd });
    if (!ride) throw new Error(useRideStore.getState().error ?? 'The ride was not booked.');
    return ride.id;
  },
  async cancel() {
    await useRideStore.getState().cancelActive('Khách huỷ');
    useRideStore.getState().clear();
  },
};
export type BenchControls = typeof controls;
Object.assign(window, { bench: controls });
