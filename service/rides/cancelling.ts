// Cancelling a ride, for both roles.
import { z } from 'zod';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { stopSearch } from './dispatch.ts';
import { cancelRide } from './endings.ts';
import { findRide, type Ride, rideOf } from './ride.ts';
import { rideFor } from './rideView.ts';
import { driverHasTime, releaseReservation } from './schedule.ts';
import { returnToSearch } from './taking.ts';
import { noShowPolicy } from './waiting.ts';

const cancellation = z.strictObject({
  reason: z.enum(['Khách huỷ', 'Khách hủy lịch đặt trước', 'Tài xế huỷ', 'NO_SHOW']),
  confirmedSearching: z.literal(true).optional(),
  confirmedHeld: z.literal(true).optional(),
});
type Cancellation = z.infer<typeof cancellation>;

export const rideCancelling: Resource = {
  routes({ signedIn }) {
    signedIn.post('/rides/:id/cancel', { body: cancellation }, ({ account, params, body }) => {
      // Checked before rideOf, so a driver who no longer holds the ride is told that the schedule
      // changed. An unknown ride gets the same answer.
      if (body.confirmedHeld && findRide(params.id)?.driverId !== account.id) refuseChangedSchedule();
      const ride = rideOf(account, params.id);
      // Cancelling a cancelled ride again changes nothing and answers with the ride as it is.
      if (ride.status !== 'CANCELLED') {
        if (account.role === 'rider') cancelAsRider(ride, body);
        else cancelAsDriver(ride, body);
      }
      return rideFor(account, ride);
    });
  },
};

export function cancelAsRider(ride: Ride, { reason, confirmedSearching }: Cancellation) {
  // A ride counts as taken once it has a driver, or once its status is past searching and
  // reserved. A rider who confirmed while still searching is then refused, and has to confirm
  // again knowing there is a driver.
  const isTaken = ride.driverId !== null || !['SEARCHING', 'RESERVED'].includes(ride.status);
  if (confirmedSearching && isTaken) {
    refuse(409, 'Chuyến đi đã có tài xế. Vui lòng kiểm tra lại trước khi huỷ.', 'RIDE_CANCEL_STATE_CHANGED');
  }
  checkCancellable(ride);
  stopSearch(ride);
  cancelRide(ride, { by: 'RIDER', reason });
  if (ride.driverId) driverHasTime(ride.driverId);
}

/**
 * Apart from a no-show, this does not end the ride: a reservation is released and any other ride
 * goes back to the search.
 */
export function cancelAsDriver(ride: Ride, { reason, confirmedHeld }: Cancellation) {
  if (reason === 'NO_SHOW') return reportNoShow(ride);
  if (confirmedHeld && ride.status !== 'RESERVED') refuseChangedSchedule();
  checkCancellable(ride);
  // Read before the ride is given up, so that driverHasTime gets this driver even if ride.driverId
  // changes in between.
  const { driverId } = ride;
  if (ride.status === 'RESERVED') releaseReservation(ride);
  else returnToSearch(ride);
  if (driverId) driverHasTime(driverId);
}

function refuseChangedSchedule(): never {
  refuse(409, 'Lịch đón vừa thay đổi. Vui lòng mở lại lịch để kiểm tra.', 'RIDE_HELD_CANCEL_STATE_CHANGED');
}

/**
 * Unlike other driver cancellations this ends the ride. The driver must have arrived and the
 * waiting policy must allow it.
 */
function reportNoShow(ride: Ride) {
  if (ride.status !== 'ARRIVED') {
    refuse(409, 'Chỉ báo khách không đến sau khi bạn đã tới điểm đón.', 'NO_SHOW_NOT_ARRIVED');
  }
  if (!noShowPolicy(ride).canReportNoShow) refuse(409, 'Chưa hết thời gian chờ khách.', 'NO_SHOW_TOO_EARLY');
  cancelRide(ride, { by: 'DRIVER', reason: 'NO_SHOW' });
  if (ride.driverId) driverHasTime(ride.driverId);
}

/**
 * Once the trip has started, neither role can cancel through here.
 */
function checkCancellable({ status }: Ride) {
  if (!['RESERVED', 'SEARCHING', 'ACCEPTED', 'ARRIVED'].includes(status)) {
    refuse(409, 'Chuyến đi đã bắt đầu nên không thể huỷ.');
  }
}
