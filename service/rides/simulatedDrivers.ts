// Drivers without a phone: tests and the autopilot act for them.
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

/** Whether these drivers take rides by themselves, and how many times faster than real ones they drive. */
export const autopilot = keep('autopilot', () => ({ on: false, speed: 10 }));

/** Where such a driver is when the ride is booked. */
export const waitingPlaceNear = ({ lat, lng }: LatLng): LatLng => ({ lat: lat + 0.006, lng: lng - 0.004 });

/** An idle driver with the right vehicle. Makes a new one if there is none. */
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
