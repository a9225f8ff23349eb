// How a ride ends before its time.

import { returnVouchers } from '../vouchers.ts';
import { holdReward } from '../wallets.ts';
import { withdrawOffers } from './offers.ts';
import { type Ride, setStatus } from './ride.ts';
import { announce } from './rideView.ts';

export const SEARCH_FAILED = 'NO_DRIVER_FOUND';
export const SCHEDULE_FAILED = 'Đã qua giờ đón, chưa ghép được tài xế';

export function cancelRide(
  ride: Ride,
  { by, reason }: { by: 'RIDER' | 'DRIVER' | 'OPERATOR' | 'SERVICE'; reason: string },
) {
  ride.cancelledBy = by === 'RIDER' || by === 'DRIVER' ? by : null;
  ride.cancelledByAdmin = by === 'OPERATOR';
  ride.cancelReason = reason;
  setStatus(ride, 'CANCELLED');
  withdrawOffers(ride);
  returnVouchers(ride.vouchers);
  holdReward(ride.riderId, -ride.charges.walletVnd);
  announce(ride);
}
