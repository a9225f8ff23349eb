// Cancelling a ride: by the rider, the driver, an operator, or because the search has failed.
import { timeText } from '../base/clock.ts';
import { returnVouchers } from '../vouchers.ts';
import { holdReward } from '../wallets.ts';
import { withdrawOffers } from './offers.ts';
import { type Ride, setStatus } from './ride.ts';
import { tellDriver, tellRider } from './rideNotices.ts';
import { announce } from './rideView.ts';

/**
 * Ends a ride before its completion and undoes what it had tied up: offers, vouchers and the held
 * reward. The record is filled in first, then others are told, so that they see who cancelled and
 * why. A running search is not stopped here, which is why `giveUp` in dispatch.ts does that before
 * it calls.
 */
export const SEARCH_FAILED = 'NO_DRIVER_FOUND';
export const SCHEDULE_FAILED = 'Đã qua giờ đón, chưa ghép được tài xế';

const SEARCH_FAILED_TEXT = 'Các bác tài đang bận. Mong bạn thử lại sau ít phút.';

export function cancelRide(
  ride: Ride,
  { by, reason }: { by: 'RIDER' | 'DRIVER' | 'OPERATOR' | 'SERVICE'; reason: string },
) {
  ride.cancelledBy = by === 'RIDER' || by === 'DRIVER' ? by : null;
  ride.cancelledByAdmin = by === 'OPERATOR';
  ride.cancelReason = reason;
  ride.cancelledAt = timeText();
  setStatus(ride, 'CANCELLED');
  withdrawOffers(ride);
  returnVouchers(ride.vouchers);
  // The negative amount releases the hold: a ride with 20,000 from the wallet passes -20,000.
  holdReward(ride.riderId, -ride.charges.walletVnd);
  announce(ride);
  // After a failed search only the rider has something to learn, so the driver's notice is
  // skipped.
  if (by === 'SERVICE') {
    const data = { type: 'RIDE_SEARCH_FAILED', status: ride.status };
    tellRider(ride, { type: 'RIDE_STATUS_UPDATED', title: 'Chưa tìm được tài xế', body: SEARCH_FAILED_TEXT, data });
    return;
  }
  const notice = { type: 'RIDE_CANCELLED', title: 'Chuyến đi đã bị huỷ', body: ride.dropoff.address };
  // Whoever cancelled gets no notice. An operator's cancellation reaches both sides.
  if (by !== 'RIDER') tellRider(ride, notice);
  if (by !== 'DRIVER') tellDriver(ride, notice);
}
