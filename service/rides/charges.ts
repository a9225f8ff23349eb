// Changing the price of a running ride.
import { availableReward, holdReward } from '../wallets.ts';
import { type Charges, totalOf } from './prices.ts';
import type { Ride } from './ride.ts';

/** What the ride would cost after a change. The reward wallet covers as much of it as it can. */
export function chargesWith({ riderId, charges }: Ride, changes: Partial<Charges>): Charges {
  const changed = { ...charges, ...changes };
  if (charges.paymentMethod !== 'REFERRAL_WALLET') return changed;
  const walletVnd = Math.min(totalOf(changed), charges.walletVnd + availableReward(riderId));
  return { ...changed, walletVnd };
}

export function charge(ride: Ride, charges: Charges) {
  holdReward(ride.riderId, charges.walletVnd - ride.charges.walletVnd);
  ride.charges = charges;
}
