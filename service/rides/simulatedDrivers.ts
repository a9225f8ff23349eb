// Drivers who exist only in the service, for rides that tests and the autopilot play.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { type Account, createAccount } from '../base/accounts.ts';
import { keep } from '../base/state.ts';
import { bankAccount, driverOf } from '../drivers.ts';
import { openRidesOf, type Ride } from './ride.ts';

const NAMES = ['Phạm Đức Long', 'Võ Thành Nam', 'Đặng Quang Huy', 'Bùi Anh Tuấn', 'Hồ Minh Khôi'];

const state = keep('simulatedDrivers', () => ({
  drivers: [] as Account[],
  bank: null as ReturnType<typeof bankAccount> | null,
}));

/** Whether such drivers take rides by themselves, and how many times faster than in the real world. */
export const autopilot = keep('autopilot', () => ({ on: false, speed: 10 }));

/** Where one of them stands when somebody looks for a driver. */
export const waitingPlaceNear = ({ lat, lng }: LatLng): LatLng => ({ lat: lat + 0.006, lng: lng - 0.004 });

/** One with the right vehicle who has nothing to do. */
export function simulatedDriverFor(
  { vehicleType }: Pick<Ride, 'vehicleType'>,
  isIdle = (driver: Account) => openRidesOf(driver.id).length === 0,
): Account {
  const idle = state.drivers.find((driver) => driverOf(driver).vehicleType === vehicleType && isIdle(driver));
  return idle ?? hire(vehicleType);
}

function hire(vehicleType: string): Account {
  const number = state.drivers.length;
  const phone = `0999${String(number).padStart(6, '0')}`;
  const driver = createAccount('driver', phone, {
    name: NAMES[number % NAMES.length],
    driverApplication: { vehicleType },
  });
  state.bank ??= bankAccount('Vietcombank', '0071009999999', 'TAI XE MO PHONG');
  Object.assign(driverOf(driver), {
    licensePlate: `${vehicleType.startsWith('CAR') ? '51K' : '59X3'}-${String(10_000 + number).replace(/(..)$/, '.$1')}`,
    bank: state.bank,
  });
  state.drivers.push(driver);
  return driver;
}
