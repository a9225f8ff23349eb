import { create } from 'zustand';
import type { PaymentMethod } from '@/core/config/paymentMethods';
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

interface BookingStore extends BookingDraft {
  setPickup(point: PlacePoint | null): void;
  setDropoff(point: PlacePoint | null): void;
  setIntermediateDestination(point: PlacePoint | null): void;
  setVehicleType(key: VehicleType): void;
  /** The rider chooses this vehicle, or keeps the current one (null). The app then chooses no other. */
  settleVehicle(key: VehicleType | null): void;
  setVehicleListPreference(preference: BookingDraft['vehicleListPreference']): void;
  setPaymentMethod(method: PaymentMethod | 'WALLET'): void;
  setScheduledAt(date: Date | null): void;
  setRiderNote(note: string): void;
  setPassengers(count: number, companions: Companion[]): void;
  setPreferredFuelType(fuel: string | null): void;

  /** Applies codes that the voucher check has accepted. An empty list does not change `preferredVoucherCodes`. */
  setVouchers(
    vouchers: AppliedVoucher[],
    details?: {
      discountAmount?: number;
      priceSummary?: PriceSummary | null;
      /** Only given if the booking would use exactly this price. */
      estimate?: RideEstimate | null;
    },
  ): void;
  setPendingVoucherCode(code: string | null): void;
  /** The rider removes the codes and wants no others. */
  clearVoucher(): void;
  /** Removes codes that are no longer valid for this booking. The rider's choice (`preferredVoucherCodes`) stays. */
  releaseVoucher(): void;

  /** Begins a new booking. The vehicle stays, and so does a code from a link that has not been checked yet. */
  reset(): void;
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

/** Kept in memory only. */
export const useBookingStore = create<BookingStore>((set) => ({
  ...newBooking(),
  vehicleType: 'BIKE',

  setPickup: (pickup) => set({ pickup }),
  setDropoff: (dropoff) => set({ dropoff }),
  setIntermediateDestination: (intermediateDestination) => set({ intermediateDestination }),
  setVehicleType: (key) => set({ vehicleType: isAvailableVehicleKey(key) ? key : 'CAR_GAS_4' }),
  settleVehicle: (key) => set({ vehicleSettled: true, ...(key && { vehicleType: key }) }),
  setVehicleListPreference: (vehicleListPreference) => set({ vehicleListPreference, vehicleSettled: false }),
  setPaymentMethod: (method) => set({ paymentMethod: method === 'WALLET' ? 'CASH' : method, voucherEstimate: null }),
  setScheduledAt: (scheduledAt) => set({ scheduledAt }),
  setRiderNote: (riderNote) => set({ riderNote }),
  setPassengers: (passengerCount, passengerList) => set({ passengerCount, passengerList }),
  setPreferredFuelType: (preferredFuelType) => set({ preferredFuelType }),

  setVouchers(vouchers, details = {}) {
    const onlyVoucher = vouchers.length === 1 ? vouchers[0] : null;
    const hasVouchers = vouchers.length > 0;
    set({
      vouchers,
      voucherDiscount: details.discountAmount ?? onlyVoucher?.discountAmount ?? 0,
      voucherPriceSummary: (hasVouchers && details.priceSummary) || null,
      voucherEstimate: (hasVouchers && details.priceSummary && details.estimate) || null,
      pendingVoucherCode: null,
      ...(hasVouchers && { voucherOptOut: false, preferredVoucherCodes: vouchers.map(({ code }) => code) }),
    });
  },
  setPendingVoucherCode: (pendingVoucherCode) => set({ pendingVoucherCode }),
  clearVoucher: () => set({ ...NO_VOUCHERS, preferredVoucherCodes: [], voucherOptOut: true }),
  releaseVoucher: () => set(NO_VOUCHERS),

  reset: () => set(({ pendingVoucherCode }) => ({ ...newBooking(), pendingVoucherCode })),
}));
