// Moves the phone of a driver who uses the app in a browser along the way of their ride.
import { z } from 'zod';
import { bearingDeg } from '../../src/core/geo/geoMath.ts';
import { allAccounts } from '../base/accounts.ts';
import type { Resource } from '../base/routes.ts';
import { isConnected } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { openRidesOf, type Ride } from './ride.ts';
import { waitingPlaceNear } from './simulatedDrivers.ts';
import { driveOn, nextStop, type Vehicle, vehicleAt } from './vehicle.ts';

const phone = keep('drivenPhone', () => ({ driverId: null as string | null, vehicle: null as Vehicle | null }));

export const drivenPhone: Resource = {
  routes({ local }) {
    /** Answers where the phone is after so many more seconds; null if the driver has nowhere to go. */
    local.post('/__local/drive', { body: z.strictObject({ seconds: z.number().positive() }) }, ({ body }) => {
      const ride = rideToDrive();
      return { position: ride && drive(ride, body.seconds) };
    });
  },
};

function rideToDrive(): Ride | null {
  const drivers = allAccounts().filter(({ id, role }) => role === 'driver' && isConnected(id));
  return drivers.flatMap(({ id }) => openRidesOf(id)).find(nextStop) ?? null;
}

function drive(ride: Ride, seconds: number) {
  const isSameDriver = phone.driverId === ride.driverId;
  const before = (isSameDriver && phone.vehicle) || vehicleAt(waitingPlaceNear(ride.pickup));
  const vehicle = driveOn(ride, before, seconds);
  Object.assign(phone, { driverId: ride.driverId, vehicle });
  const { lat, lng } = vehicle.position;
  const heading = vehicle === before ? undefined : bearingDeg(before.position, vehicle.position);
  return { latitude: lat, longitude: lng, heading, accuracy: 5 };
}
