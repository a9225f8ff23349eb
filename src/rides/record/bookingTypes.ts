import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { VehicleType } from '../vehicles/vehicleKeys';
import type { PlacePoint, Time } from './ride';

/** A promotion code on the booking in progress. */
export interface AppliedVoucher {
  code: string;
  discountType: 'PERCENT' | 'FIXED';
  /** Percent, or dong. */
  discountValue: number;
  /** The discount on the fare with which the code was checked; 0 if no fare was known yet. */
  discountAmount: number;
}

/** Somebody who rides along with the rider. */
export interface Companion {
  /** May be empty. */
  fullName: string;
  birthYear?: number;
}

/** The booking as it is sent. */
export interface RideCreateRequest {
  /** "RIDE" when absent. */
  serviceKey?: string;
  vehicleType: VehicleType;
  pickup: PlacePoint;
  intermediateDestination?: PlacePoint | null;
  dropoff: PlacePoint;
  paymentMethod?: PaymentMethod;
  /** 1 with a bank transfer: the driver publishes the total before the rider pays. */
  bankTransferFlowVersion?: number;
  voucherCodes?: string[];
  voucherCode?: string;
  scheduledAt?: Time;
  riderNote?: string;
  shareLiveLocation?: boolean;
  preferredFuelType?: string;
  /** Includes the rider. */
  passengerCount?: number;
  /** Does not include the rider. */
  passengerList?: Companion[];
  /** The total that the rider saw. */
  expectedTotalVnd?: number;
}

export interface BookingPoints {
  pickup: PlacePoint | null;
  intermediateDestination: PlacePoint | null;
  dropoff: PlacePoint | null;
}

export const bookingLocationPoint = (points: BookingPoints, field: keyof BookingPoints): PlacePoint | null =>
  points[field];
