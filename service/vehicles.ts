// The vehicles that can be booked, what they cost, and how far ahead.
import { z } from 'zod';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { setting } from './base/state.ts';

export const vehicleKey = z.string().regex(/^[A-Z0-9_]+$/);

const vehicle = z.strictObject({
  key: vehicleKey,
  label: z.string().min(1),
  seats: z.number().int().positive(),
  iconUrl: z.string().nullable(),
  sortOrder: z.number(),
  isActive: z.boolean(),
  category: z.enum(['bike', 'car']),
  capabilities: z.strictObject({ registrationEligible: z.boolean().optional(), isPet: z.boolean().optional() }),
});
export type Vehicle = z.infer<typeof vehicle>;

const offering = z.strictObject({
  vehicle,
  sortOrder: z.number().optional(),
  pricingPolicy: z.strictObject({ fareVehicleType: z.string().optional() }).optional(),
  matchingPolicy: z
    .strictObject({
      retired: z.boolean().optional(),
      requiresPro: z.boolean().optional(),
      requiresPet: z.boolean().optional(),
      baseVehicleTypes: z.array(z.string()).optional(),
    })
    .optional(),
});

const VEHICLES: Vehicle[] = [
  aVehicle('BIKE', 'Xe máy', 1),
  aVehicle('BIKE_PLUS', 'Xe máy điện', 1),
  aVehicle('CAR_GAS_4', 'Xăng 4 khách', 4),
  aVehicle('CAR_GAS_6', 'Xăng 6 khách', 6),
  aVehicle('CAR_ELECTRIC_4', 'Điện 4 khách', 4),
  aVehicle('CAR_ELECTRIC_6', 'Điện 6 khách', 6),
].map((one, index) => ({ ...one, sortOrder: (index + 1) * 10 }));

/** The vehicles that may take a booking, for bookings that more than one kind may take. */
const SERVED_BY: Record<string, string[]> = {
  BIKE: ['BIKE', 'BIKE_PLUS', 'BIKE_ELECTRIC'],
  BIKE_PLUS: ['BIKE_PLUS', 'BIKE_ELECTRIC'],
  CAR_GAS_4: ['CAR_GAS_4', 'CAR_GAS_6'],
  CAR_ELECTRIC_4: ['CAR_ELECTRIC_4', 'CAR_ELECTRIC_6'],
};

const serviceOfferings = setting('serviceOfferings', z.strictObject({ items: z.array(offering) }), {
  items: VEHICLES.map((one) => ({
    vehicle: one,
    sortOrder: one.sortOrder,
    pricingPolicy: { fareVehicleType: one.key },
    matchingPolicy: {
      retired: false,
      requiresPro: false,
      requiresPet: false,
      baseVehicleTypes: SERVED_BY[one.key] ?? [one.key],
    },
  })),
});

export const bookingPolicy = setting(
  'bookingPolicy',
  z.strictObject({
    scheduleMinLeadMinutes: z.number().min(0).max(10_000),
    scheduleMaxLeadDays: z.number().min(1).max(365),
  }),
  { scheduleMinLeadMinutes: 30, scheduleMaxLeadDays: 7 },
);

const amounts = z.record(z.string(), z.number().nonnegative());
export const farePricing = setting(
  'farePricing',
  z.strictObject({
    rates: z.strictObject({ base: amounts, perKm: amounts, timePerMinute: amounts, baseFareKm: amounts }),
    baseFareKm: z.number(),
    fareRoundingStage: z.literal('AFTER_DISCOUNT'),
    roundToVnd: z.number().int().positive(),
  }),
  {
    rates: {
      base: {
        BIKE: 13_000,
        BIKE_PLUS: 15_000,
        CAR_GAS_4: 29_000,
        CAR_GAS_6: 34_000,
        CAR_ELECTRIC_4: 28_000,
        CAR_ELECTRIC_6: 33_000,
      },
      perKm: {
        BIKE: 4_600,
        BIKE_PLUS: 5_000,
        CAR_GAS_4: 11_500,
        CAR_GAS_6: 13_500,
        CAR_ELECTRIC_4: 11_000,
        CAR_ELECTRIC_6: 13_000,
      },
      timePerMinute: {
        BIKE: 350,
        BIKE_PLUS: 350,
        CAR_GAS_4: 450,
        CAR_GAS_6: 500,
        CAR_ELECTRIC_4: 450,
        CAR_ELECTRIC_6: 500,
      },
      baseFareKm: {},
    },
    baseFareKm: 2,
    fareRoundingStage: 'AFTER_DISCOUNT',
    roundToVnd: 1_000,
  },
);

export const vehicles: Resource = {
  /** The apps load the catalog at their start, signed in or not. */
  routes({ guest }) {
    const ofRides = { query: z.strictObject({ serviceKey: z.literal('RIDE') }) };
    guest.get('/platform/service-offerings', ofRides, () => serviceOfferings);
    guest.get('/platform/vehicle-types', {}, () => ({ items: VEHICLES }));
    guest.get('/platform/fare-pricing', {}, () => farePricing);
    guest.get('/platform/booking-policy', {}, () => bookingPolicy);
  },
};

/** Refuses vehicles that cannot be booked now, with the keys that the client has to drop. */
export function checkOffered(keys: string[]) {
  const unknown = keys.filter((key) => !VEHICLES.some((one) => one.key === key));
  if (unknown.length > 0) {
    refuse(409, 'Loại xe này đã ngưng hoạt động. Vui lòng chọn xe khác.', 'VEHICLE_TYPE_INACTIVE', {
      vehicleTypes: unknown,
    });
  }
  const notOffered = keys.filter((key) => !offeringOf(key)?.vehicle.isActive);
  if (notOffered.length > 0) {
    refuse(409, 'Dịch vụ này đang tạm ngưng. Vui lòng chọn xe khác.', 'SERVICE_OFFERING_INACTIVE', {
      vehicleTypes: notOffered,
    });
  }
}

export const vehicleOf = (key: string): Vehicle =>
  offeringOf(key)?.vehicle ?? VEHICLES.find((one) => one.key === key) ?? aVehicle(key, key, 4);

export const fareKeyOf = (key: string) => offeringOf(key)?.pricingPolicy?.fareVehicleType ?? key;

/** Whether a driver with one vehicle may take a ride that was booked for another. */
export function canServe(driverVehicle: string, bookedVehicle: string) {
  const served = offeringOf(bookedVehicle)?.matchingPolicy?.baseVehicleTypes ?? [bookedVehicle];
  return served.includes(driverVehicle);
}

export const isElectric = (vehicleKey: string) => /ELECTRIC|BIKE_PLUS/.test(vehicleKey);

const offeringOf = (key: string) => serviceOfferings.items.find((item) => item.vehicle.key === key);

function aVehicle(key: string, label: string, seats: number): Vehicle {
  const category = key.startsWith('BIKE') ? 'bike' : 'car';
  const picture = category === 'bike' ? null : `/uploads/vehicle-catalog/booking-car-${seats}.png`;
  const capabilities = { registrationEligible: true, isPet: false };
  return { key, label, seats, iconUrl: picture, sortOrder: 0, isActive: true, category, capabilities };
}
