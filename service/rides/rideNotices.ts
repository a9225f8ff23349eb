// The notifications that rider and driver get about a ride.
import { accountById } from '../base/accounts.ts';
import { notify } from '../base/notices.ts';
import type { Ride } from './ride.ts';

interface RideNotice {
  type: string;
  title: string;
  body: string;
  data?: Record<string, unknown>;
}

export const tellRider = (ride: Ride, notice: RideNotice) => tell(ride.riderId, ride, notice);
export const tellDriver = (ride: Ride, notice: RideNotice) => tell(ride.driverId, ride, notice);

const STEPS: Partial<Record<Ride['status'], { title: string; body: string }>> = {
  ACCEPTED: { title: 'Đã có tài xế', body: 'Tài xế đang đến điểm đón.' },
  ARRIVED: { title: 'Tài xế đã tới điểm đón', body: 'Tài xế đang chờ bạn.' },
  ON_RIDE: { title: 'Chuyến đi bắt đầu', body: 'Chúc bạn một chuyến đi an toàn.' },
  ARRIVED_DROPOFF: { title: 'Bạn đã tới nơi', body: 'Vui lòng kiểm tra và thanh toán cho tài xế.' },
  COMPLETED: { title: 'Chuyến đi hoàn tất', body: 'Cảm ơn bạn. Hãy đánh giá chuyến đi nhé.' },
};

/** Notifies the rider of the ride's new status. */
export function tellOfStep(ride: Ride) {
  // A status without an entry in `STEPS`, such as SEARCHING or CANCELLED, ends here without a
  // notification.
  const text = STEPS[ride.status];
  if (text) tellRider(ride, { type: 'RIDE_STATUS_UPDATED', ...text });
}

/**
 * A notice without `data` gets the ride's status as its data; one that brings its own replaces
 * that default whole. In both cases the ride's id goes in beside the title and inside `data`.
 * Nothing is sent while the ride has no driver (`accountId` is null) or if the account is not
 * found.
 */
function tell(accountId: string | null, ride: Ride, { data = { status: ride.status }, ...notice }: RideNotice) {
  const account = accountId === null ? null : accountById(accountId);
  if (account) notify(account, { ...notice, rideId: ride.id, data: { rideId: ride.id, ...data } });
}
