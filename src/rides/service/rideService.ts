import { acceptAndConfirm } from './acceptRide';
import {
  accept,
  acceptOffer,
  arrived,
  arrivedDropoff,
  arrivedIntermediateDestination,
  cancellationPolicy,
  complete,
  requestRiderLocation,
  skip,
  start,
} from './driverRideOperations';
import { passThroughFeeOptions, previewPassThroughFees, updatePassThroughFees } from './passThroughFees';
import {
  bankTransferDetails,
  changeDropoff,
  changePickup,
  claimBankTransfer,
  confirmRiderPayment,
  createResult,
  createRide,
  dropoffChangePolicy,
  estimateMulti,
  nearbyAvailability,
  nearbyDriverMap,
  patchRiderLocation,
  previewLocationChange,
  rateDriver,
} from './riderRideOperations';
import {
  cancel,
  driverHistory,
  getRide,
  history,
  inProgressRides,
  lookupByCode,
  openRide,
  riderHistory,
  riderLocationState,
  transportContract,
} from './sharedRideOperations';
import { driverTodayEarnings } from './todayEarnings';

/** The rides and offers of the server, for both apps. Holds no state but the earnings of the day. */
export const rideService = {
  // the rider: prices, booking
  estimateMulti,
  createRide,
  createResult,
  nearbyAvailability,

  // the rider: a running ride
  nearbyDriverMap,
  patchRiderLocation,
  dropoffChangePolicy,
  previewLocationChange,
  changePickup,
  changeDropoff,
  bankTransferDetails,
  claimBankTransfer,
  confirmRiderPayment,
  rateDriver,

  // both roles
  getRide,
  openRide,
  history,
  inProgressRides,
  riderHistory,
  driverHistory,
  lookupByCode,
  transportContract,
  riderLocationState,
  cancel,

  // the driver: from the offer to the payment
  accept,
  acceptOffer,
  acceptAndConfirm,
  skip,
  arrived,
  start,
  arrivedIntermediateDestination,
  arrivedDropoff,
  passThroughFeeOptions,
  previewPassThroughFees,
  updatePassThroughFees,
  complete,
  cancellationPolicy,
  requestRiderLocation,
  driverTodayEarnings,
};
