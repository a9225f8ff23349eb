// Who may carry parcels and advance money, and whether they want to.
import { z } from 'zod';
import { type Account, accountField } from '../base/accounts.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { driverOf } from '../drivers.ts';
import { vehicleOf } from '../vehicles.ts';

/** What differs from the beginning, by account. */
const state = keep('deliveryRights', () => ({
  carrying: new Map<string, boolean>(),
  cod: new Map<string, boolean>(),
  isOff: new Set<string>(),
}));

const followers: (() => void)[] = [];

/** `follow` hears when a driver may or wants to carry something else than before. */
export function followDriverStates(follow: () => void) {
  followers.push(follow);
}

/** Drivers of motorbikes whose papers are in order, unless an operator says otherwise. */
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

/** The driver may, wants to or can afford to carry something else than before. */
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
