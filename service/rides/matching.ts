// Finds the drivers to whom a ride may be offered, the best first.
import { haversineKm, type LatLng } from '../../src/core/geo/geoMath.ts';
import { type Account, accountById } from '../base/accounts.ts';
import { allDrivers, type Driver, eligibilityOf } from '../drivers.ts';
import { canServe, isElectric, vehicleOf } from '../vehicles.ts';
import { openOffersTo } from './offers.ts';
import { isRunning, openRidesOf, type Ride } from './ride.ts';
import { autopilot, waitingPlaceNear } from './simulatedDrivers.ts';

const RADIUS_KM = 10;
const MOST_OFFERS_AT_ONCE = 3;

interface Candidate {
  account: Account;
  /** The driver is about to finish a ride, and this one would follow it. */
  isRelay: boolean;
  distanceKm: number;
}

export function candidatesFor(ride: Ride, isExcluded: (driverId: string) => boolean): Candidate[] {
  return allDrivers()
    .filter((driver) => driver.isOnline && !isExcluded(driver.accountId))
    .map((driver) => candidateFor(ride, driver))
    .filter((candidate) => candidate !== null)
    .sort((a, b) => Number(a.isRelay) - Number(b.isRelay) || a.distanceKm - b.distanceKm);
}

/** The driver as a candidate, or null if the ride cannot be offered to them now. */
export function candidateFor(ride: Ride, driver: Driver): Candidate | null {
  const account = accountById(driver.accountId);
  if (!account || !driver.isOnline || !hasRoomForOffer(account.id) || !canTake(driver, ride)) return null;

  const room = roomForRide(account.id);
  if (!room) return null;
  const from = room.after?.dropoff ?? driver.position;
  const distanceKm = from ? haversineKm(from, ride.pickup) : 0;
  return distanceKm <= RADIUS_KM ? { account, isRelay: room.after !== null, distanceKm } : null;
}

/** Null if the driver cannot take one more ride. Otherwise `after` is the ride that they finish first, if any. */
function roomForRide(driverId: string): { after: Ride | null } | null {
  const taken = openRidesOf(driverId).filter((ride) => isRunning(ride) || ride.scheduledPhase === 'OWNER_LOCKED');
  if (taken.length === 0) return { after: null };
  return taken.length === 1 && isFinishing(taken[0]) ? { after: taken[0] } : null;
}

/** Ends the driver's open offers if they can take no more rides, so that other drivers are asked at once. */
export function endOffersWithoutRoom(driverId: string) {
  if (roomForRide(driverId)) return;
  for (const offer of openOffersTo(driverId)) if (offer.ride.status === 'SEARCHING') offer.lapse();
}

export const hasRoomForOffer = (driverId: string) => openOffersTo(driverId).length < MOST_OFFERS_AT_ONCE;

const isFinishing = ({ status }: Ride) => status === 'ON_RIDE' || status === 'ARRIVED_DROPOFF';

/** The positions of the drivers who could take such a ride now. */
export function freeDriversNear(pickup: LatLng, vehicleType: string, fuelType: string | null): LatLng[] {
  const positions = allDrivers()
    .filter((driver) => driver.isOnline && fits(driver, vehicleType, fuelType))
    .filter((driver) => !openRidesOf(driver.accountId).some(isRunning))
    .map((driver) => driver.position)
    .filter((position) => position !== null)
    .filter((position) => haversineKm(position, pickup) <= RADIUS_KM)
    .map(({ lat, lng }) => ({ lat, lng }));
  return autopilot.on ? [...positions, waitingPlaceNear(pickup)] : positions;
}

/** Whether the driver's vehicle, chosen services and wanted destination allow the ride. */
export const canTake = (driver: Driver, ride: Ride) =>
  fits(driver, ride.vehicleType, ride.preferredFuelType) && leadsHome(driver, ride);

function fits(driver: Driver, vehicleType: string, fuelType: string | null) {
  if (!canServe(driver.vehicleType, vehicleType) || !eligibilityOf(driver).canReceiveRides) return false;
  if (fuelType !== null && (fuelType === 'ELECTRIC') !== isElectric(driver.vehicleType)) return false;
  const service = driver.servicePreferences.find(({ serviceCode }) => serviceCode === serviceOf(driver, vehicleType));
  return service?.enabled ?? true;
}

function serviceOf(driver: Driver, vehicleType: string) {
  if (vehicleType === 'BIKE_PLUS') return 'BIKE_PLUS';
  return vehicleOf(vehicleType).seats === 4 && vehicleOf(driver.vehicleType).seats === 6 ? 'CAR_4' : 'STANDARD';
}

function leadsHome({ destination }: Driver, { pickup, dropoff }: Ride) {
  return destination === null || haversineKm(dropoff, destination) < haversineKm(pickup, destination);
}
