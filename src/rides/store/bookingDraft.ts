import { create } from 'zustand';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { AppliedVoucher, BookingPoints, Companion } from '../record/bookingTypes';
import type { PriceSummary } from '../record/priceSummary';
import type { PlacePoint } from '../record/ride';
import { isAvailableVehicleKey, type VehicleType } from '../vehicles/vehicleKeys';
import type { RideEstimate } from './rideEstimate';

/** The booking that the rider puts together. A changed field is a new value: the screens compare by identity. */
export interface BookingDraft extends BookingPoints {
  vehicleType: VehicleType;
  /** Which vehicles the list shows first and chooses from; "supply" and none: the catalog's order. */
  vehicleListPreference: 'bike' | 'car' | 'supply' | null;
  /** The rider chose the vehicle themselves: no list chooses another one. */
  vehicleSettled: boolean;
  paymentMethod: PaymentMethod;

  vouchers: AppliedVoucher[];
  /** What they take off the chosen vehicle's price together. */
  voucherDiscount: number;
  /** The price after it, as the price check answered. */
  voucherPriceSummary: PriceSummary | null;
  /** The price that the codes were confirmed for, with this way to pay. On any other one they are unsettled. */
  voucherEstimate: RideEstimate | null;
  /** Opened by a link; waits for the next price to be tried on, across a sign-in. */
  pendingVoucherCode: string | null;
  /** What the rider applied last: tried again on new prices. */
  preferredVoucherCodes: string[];
  /** The rider took the codes off: none is applied by itself. */
  voucherOptOut: boolean;

  /** None: a ride now. */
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
  /** By the rider; null leaves the vehicle as it is, and no other one is chosen for them. */
  settleVehicle(key: VehicleType | null): void;
  setVehicleListPreference(preference: BookingDraft['vehicleListPreference']): void;
  setPaymentMethod(method: PaymentMethod | 'WALLET'): void;
  setScheduledAt(date: Date | null): void;
  setRiderNote(note: string): void;
  setPassengers(count: number, companions: Companion[]): void;
  setPreferredFuelType(fuel: string | null): void;

  /** Applies codes as the price check answered them. Only a list with codes is a choice that is remembered. */
  setVouchers(
    vouchers: AppliedVoucher[],
    details?: {
      discountAmount?: number;
      priceSummary?: PriceSummary | null;
      /** Given only when it is the very price that the booking would use. */
      estimate?: RideEstimate | null;
    },
  ): void;
  setPendingVoucherCode(code: string | null): void;
  /** The rider takes the codes off and wants no others. */
  clearVoucher(): void;
  /** The codes no longer hold for this booking; the rider's choice stays. */
  releaseVoucher(): void;

  /** A new booking. The vehicle stays the one chosen last, and a code that a link brought still waits for a price. */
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

/** Lives in memory only. */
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
