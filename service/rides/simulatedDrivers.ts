// Drivers who exist only in the service, for rides that tests and the autopilot play.
import { type Account, createAccount } from '../base/accounts.ts';
import { keep } from '../base/state.ts';
import { bankAccount, driverOf } from '../drivers.ts';
import { openRidesOf, type Ride } from './ride.ts';

const NAMES = ['Phạm Đức Long', 'Võ Thành Nam', 'Đặng Quang Huy', 'Bùi Anh Tuấn', 'Hồ Minh Khôi'];

const state = keep('simulatedDrivers', () => ({
  drivers: [] as Account[],
  bank: null as ReturnType<typeof bankAccount> | null,
}));

/** One with the right vehicle who has nothing to do. */
export function simulatedDriverFor({ vehicleType }: Ride): Account {
  const idle = state.drivers.find(
    (driver) => driverOf(driver).vehicleType === vehicleType && openRidesOf(driver.id).length === 0,
  );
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
