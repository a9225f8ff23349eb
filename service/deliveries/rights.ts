// Which drivers may carry parcels and advance money, and who has switched parcels off.
import { z } from 'zod';
import { type Account, accountField } from '../base/accounts.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { driverOf } from '../drivers.ts';
import { vehicleOf } from '../vehicles.ts';

/** By account: only what differs from the default. */
const state = keep('deliveryRights', () => ({
  carrying: new Map<string, boolean>(),
  cod: new Map<string, boolean>(),
  isOff: new Set<string>(),
}));

const followers: (() => void)[] = [];

/** Calls `follow` when a driver may take other parcels than before, or wants to. */
export function followDriverStates(follow: () => void) {
  followers.push(follow);
}

/** Drivers of motorbikes with an approved dossier may carry parcels, unless an operator has decided otherwise. */
export const mayCarry = (driver: Account) =>
  vehicleOf(driverOf(driver).vehicleType).category === 'bike' &&
  (state.carrying.get(driver.id) ?? !driver.driverOnboardingPending);

export const mayUseCod = (account: Account) => state.cod.get(account.id) ?? true;

/** The driver's own switch. */
export const takesDeliveries = (driver: Account) => !state.isOff.has(driver.id);

export function switchDeliveries(driver: Account, enabled: boolean) {
  if (enabled) state.isOff.delete(driver.id);
  else state.isOff.add(driver.id);
  tellDriverState(driver);
}

/** Call this when the driver may take other parcels than before, or wants to, or can pay for others. */
export function tellDriverState(driver: Account) {
  sendEvent(driver, 'delivery:driverState');
  for (const follow of followers) follow();
}

accountField('deliveryEligible', z.boolean(), (account, eligible) => {
  state.carrying.set(account.id, eligible);
  if (account.role === 'driver') tellDriverState(account);
});
accountField('codEligible', z.boolean(), (account, eligible) => {
  state.cod.set(account.id, eligible);
  if (account.role === 'driver') tellDriverState(account);
});
