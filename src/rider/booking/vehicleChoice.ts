import type { BookingDraft } from '@/rides/store/bookingDraft';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';

type Item = Pick<VehicleCatalogItem, 'category'> & Partial<Pick<VehicleCatalogItem, 'seats'>>;

/** Vehicles of the wanted kind come first; a stable sort keeps the catalog's order among them. */
export function preferenceRank(item: Item, preference: BookingDraft['vehicleListPreference']): 0 | 1 {
  return preference === 'bike' || preference === 'car' ? (item.category === preference ? 0 : 1) : 0;
}

export const isCarBooking = (vehicle: Item | null, vehicleType: VehicleType): boolean =>
  vehicle?.category === 'car' || vehicleType.startsWith('CAR_');

export function maxPassengers(vehicle: Item | null, vehicleType: VehicleType): number {
  if (!isCarBooking(vehicle, vehicleType)) return 1;
  return Math.max(1, Math.trunc(vehicle?.seats ?? 4));
}

/** Whether there are more people than the car takes. */
export const overCapacity = (vehicle: Item | null, vehicleType: VehicleType, passengerCount: number): boolean =>
  isCarBooking(vehicle, vehicleType) && passengerCount > maxPassengers(vehicle, vehicleType);
