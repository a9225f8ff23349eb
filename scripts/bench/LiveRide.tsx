import { useEffect } from 'react';
import { Text } from 'react-native';
import { ActiveRideActivityCoordinator } from '@/app/hosts/ActiveRideActivityCoordinator';
import { connectSocket } from '@/core/api/connectSocket';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';

interface Position {
  lat: number;
  lng: number;
}

const ROLE = 'rider';
const query = new URLSearchParams(window.location.search);
const socket = connectSocket(query.get('token') ?? '');
const textOf = (position: Position | null) => (position ? `${position.lat}, ${position.lng}` : 'Đang chờ');

/** The driver's place as a text: on a live ride, or (`?bare`) written by the first line that hears of it. */
export function App() {
  return query.has('bare') ? <BarePage /> : <LiveRide />;
}

function BarePage() {
  useEffect(() => {
    socket.on('ride:driverLocation', (position: Position) => {
      const place = document.getElementById('place');
      if (place) place.textContent = textOf(position);
    });
  }, []);
  return <Text id="place">{textOf(null)}</Text>;
}

function LiveRide() {
  useEffect(() => {
    useRideStore.setState({ activeRide: aRide({ id: 'live', status: 'ON_RIDE', driverId: 'driver' }) });
    useRideStore.getState().subscribeRealtime();
  }, []);
  return (
    <>
      <ActiveRideActivityCoordinator authenticated role={ROLE} />
      <DriverPlace />
    </>
  );
}

function DriverPlace() {
  return <Text id="place">{textOf(useRideStore((state) => state.driverLocation))}</Text>;
}

/** Many events at once, as they come out of the socket; the page draws in between. */
Object.assign(window, {
  async receivePositions(count: number) {
    for (let event = 0; event < count; event++) {
      const position = { rideId: 'live', lat: 10.7 + (event % 1_000) / 10_000, lng: 106.7 };
      for (const listener of socket.listeners('ride:driverLocation')) listener(position);
      if (event % 100 === 0) await new Promise((resolve) => setTimeout(resolve));
    }
  },
});
