import { create } from 'zustand';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { StoreAccess } from '@/core/storeAccess';
import type { AppliedVoucher, BookingPoints, Companion } from '../record/bookingTypes';
import type { PriceSummary } from '../record/priceSummary';
import type { PlacePoint } from '../record/ride';
import { isAvailableVehicleKey, type VehicleType } from '../vehicles/vehicleKeys';
import type { RideEstimate } from './rideEstimate';

/** The booking that the rider is preparing. A changed field gets a new object, because screens compare by identity. */
export interface BookingDraft extends BookingPoints {
  vehicleType: VehicleType;
  /** Which vehicles the list shows first and chooses from. "supply" and null keep the order of the catalog. */
  vehicleListPreference: 'bike' | 'car' | 'supply' | null;
  /** The rider has chosen the vehicle, so the app does not choose another one. */
  vehicleSettled: boolean;
  paymentMethod: PaymentMethod;

  vouchers: AppliedVoucher[];
  /** The discount of all vouchers together on the price of the chosen vehicle. */
  voucherDiscount: number;
  /** The price after the discount, from the voucher check. */
  voucherPriceSummary: PriceSummary | null;
  /**
   * The price for which the codes were checked, with the current payment method. For any other price they must be
   * checked again.
   */
  voucherEstimate: RideEstimate | null;
  /** A code from a link. It is kept until there is a price to check it with, even if the rider must sign in first. */
  pendingVoucherCode: string | null;
  /** The codes that the rider applied last. They are checked again when the prices change. */
  preferredVoucherCodes: string[];
  /** The rider has removed the codes, so none is applied automatically. */
  voucherOptOut: boolean;

  /** Null for a ride now. */
  scheduledAt: Date | null;
  riderNote: string;
  passengerCount: number;
  passengerList: Companion[];
  preferredFuelType: string | null;
}

const NO_VOUCHERS = {
  vouchers: [],
  voucherDiscount: 0,
  voucherPriceSummary: null,
  voucherEstimate: null,
} satisfies Partial<BookingDraft>;

const newBooking = (): Omit<BookingDraft, 'vehicleType'> => ({
  pickup: null,
  dropoff: null,
  intermediateDestination: null,
  vehicleListPreference: null,
  vehicleSettled: false,
  paymentMethod: 'CASH',
  ...NO_VOUCHERS,
  pendingVoucherCode: null,
  preferredVoucherCodes: [],
  voucherOptOut: false,
  scheduledAt: null,
  riderNote: '',
  passengerCount: 1,
  passengerList: [],
  preferredFuelType: null,
});

interface VoucherDetails {
  discountAmount?: number;
  priceSummary?: PriceSummary | null;
  /** Only given if the booking would use exactly this price. */
  estimate?: RideEstimate | null;
}

const operationsOf = ({ set, get }: StoreAccess<BookingDraft>) => ({
  setPickup: (pickup: PlacePoint | null) => set({ pickup }),
  setDropoff: (dropoff: PlacePoint | null) => set({ dropoff }),
  setIntermediateDestination: (intermediateDestination: PlacePoint | null) => set({ intermediateDestination }),
  setVehicleType: (key: VehicleType) => set({ vehicleType: isAvailableVehicleKey(key) ? key : 'CAR_GAS_4' }),
  /** The rider chooses this vehicle, or keeps the current one (null). The app then chooses no other. */
  settleVehicle: (key: VehicleType | null) => set({ vehicleSettled: true, ...(key && { vehicleType: key }) }),
  setVehicleListPreference: (vehicleListPreference: BookingDraft['vehicleListPreference']) =>
    set({ vehicleListPreference, vehicleSettled: false }),
  setPaymentMethod: (method: PaymentMethod | 'WALLET') =>
    set({ paymentMethod: method === 'WALLET' ? 'CASH' : method, voucherEstimate: null }),
  setScheduledAt: (scheduledAt: Date | null) => set({ scheduledAt }),
  setRiderNote: (riderNote: string) => set({ riderNote }),
  setPassengers: (passengerCount: number, passengerList: Companion[]) => set({ passengerCount, passengerList }),
  setPreferredFuelType: (preferredFuelType: string | null) => set({ preferredFuelType }),

  /** Applies codes that the voucher check has accepted. An empty list does not change `preferredVoucherCodes`. */
  setVouchers(vouchers: AppliedVoucher[], { discountAmount, priceSummary, estimate }: VoucherDetails = {}) {
    const onlyVoucher = vouchers.length === 1 ? vouchers[0] : null;
    const hasVouchers = vouchers.length > 0;
    set({
      vouchers,
      voucherDiscount: discountAmount ?? onlyVoucher?.discountAmount ?? 0,
      voucherPriceSummary: (hasVouchers && priceSummary) || null,
      voucherEstimate: (hasVouchers && priceSummary && estimate) || null,
      pendingVoucherCode: null,
      ...(hasVouchers && { voucherOptOut: false, preferredVoucherCodes: vouchers.map(({ code }) => code) }),
    });
  },
  setPendingVoucherCode: (pendingVoucherCode: string | null) => set({ pendingVoucherCode }),
  /** The rider removes the codes and wants no others. */
  clearVoucher: () => set({ ...NO_VOUCHERS, preferredVoucherCodes: [], voucherOptOut: true }),
  /** Removes codes that are no longer valid for this booking. The rider's choice (`preferredVoucherCodes`) stays. */
  releaseVoucher: () => set(NO_VOUCHERS),

  /** Begins a new booking. The vehicle stays, and so does a code from a link that has not been checked yet. */
  reset: () => set({ ...newBooking(), pendingVoucherCode: get().pendingVoucherCode }),
});

/** Kept in memory only. */
export const useBookingStore = create<BookingDraft & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...newBooking(),
  vehicleType: 'BIKE',
  ...operationsOf({ set, get }),
}));
