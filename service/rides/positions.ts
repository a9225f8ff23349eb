// The positions of driver and rider, and when each may see the other's.
import { z } from 'zod';
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { position } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { sendEvent } from '../base/sockets.ts';
import { freeDriversNear } from './matching.ts';
import { isRunning, type Ride, rideOf, type TravelFix } from './ride.ts';
import { tellRider } from './rideNotices.ts';

export const ridePositions: Resource = {
  routes({ driver, rider, signedIn }) {
    rider.get('/rides/:id/nearby-map', {}, ({ account, params }) => {
      const { pickup, vehicleType, preferredFuelType } = rideOf(account, params.id);
      return { markers: freeDriversNear(pickup, vehicleType, preferredFuelType), scannedAt: timeText() };
    });

    driver.post('/rides/:id/request-rider-location', {}, ({ account, params }) => ({
      requestedAt: requestRiderPosition(rideOf(account, params.id)),
    }));

    signedIn.get('/rides/:id/rider-location', {}, ({ account, params }) => {
      const { riderLocation, locationRequestedAt } = rideOf(account, params.id);
      return { location: riderLocation, requestedAt: locationRequestedAt };
    });

    rider.patch(
      '/rides/:id/rider-location',
      {
        body: z.strictObject({
          ...position,
          heading: z.number().nullish(),
          accuracy: z.number().nonnegative().optional(),
          sampledAt: z.number().optional(),
        }),
      },
      ({ account, params, body }) => ({ shared: shareRiderPosition(rideOf(account, params.id), body) }),
    );
  },
};

/** Passes the driver's position on to the rider. */
export function reportDriverPosition(ride: Ride, driverLocation: NonNullable<Ride['driverLocation']>) {
  if (!isRunning(ride)) return;
  if (ride.driverLocation && ride.driverLocation.observedAt >= driverLocation.observedAt) return;
  ride.driverLocation = driverLocation;
  const rider = accountById(ride.riderId);
  if (rider) sendEvent(rider, 'ride:driverLocation', { rideId: ride.id, ...driverLocation });
}

/** Keeps the positions that the trip is measured by. A phone without an answer sends them again: each counts once. */
export function keepTravelFixes(ride: Ride, fixes: TravelFix[]) {
  const known = new Set(ride.travelFixes.map(({ sampledAt }) => sampledAt));
  ride.travelFixes.push(...fixes.filter(({ sampledAt }) => !known.has(sampledAt)));
}

/** Asks the rider for their position, because the driver cannot find them. */
export function requestRiderPosition(ride: Ride) {
  if (!awaitsRider(ride)) refuse(409, 'Chỉ hỏi được vị trí khách trước khi đón.');
  const requestedAt = timeText();
  ride.locationRequestedAt = requestedAt;
  tellRider(ride, {
    type: 'RIDE_STATUS_UPDATED',
    title: 'Tài xế cần vị trí của bạn',
    body: 'Tài xế đang tìm điểm đón.',
    data: { type: 'RIDER_LOCATION_REQUEST', requestedAt },
  });
  return requestedAt;
}

/** Passes the rider's position on to the driver, but only before the trip has started. */
export function shareRiderPosition(ride: Ride, { lat, lng }: LatLng) {
  if (!awaitsRider(ride) || ride.driverId === null) return false;
  ride.riderLocation = { lat, lng, observedAt: timeText() };
  const driver = accountById(ride.driverId);
  if (driver) sendEvent(driver, 'ride:riderLocation', { rideId: ride.id, lat, lng });
  return true;
}

const awaitsRider = ({ status }: Ride) => status === 'ACCEPTED' || status === 'ARRIVED';
