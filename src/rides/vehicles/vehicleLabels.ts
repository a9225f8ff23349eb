import { RIDE_QUALITY_LABELS } from '@/core/config/constants';
import type { Ride } from '../record/ride';
import { freshActiveCatalog } from './vehicleCatalogMemory';
import { isAvailableVehicleKey, type VehicleType } from './vehicleKeys';

/** The names of these vehicles, whatever the server sends. */
export const APP_VEHICLE_LABELS: Readonly<Record<VehicleType, string>> = {
  CAR_GAS_4: 'Xăng 4 khách',
  CAR_GAS_6: 'Xăng 6 khách',
  CAR_ELECTRIC_4: 'Điện 4 khách',
  CAR_ELECTRIC_6: 'Điện 6 khách',
};

const FALLBACK_LABELS: Readonly<Record<VehicleType, string>> = {
  ...APP_VEHICLE_LABELS,
  BIKE: 'Xe máy',
  CAR_4: 'KivCar 4 chỗ',
  CAR_6: 'KivCar 6 chỗ',
  CAR_7: 'KivCar 7 chỗ',
  CAR_SUV: 'KivCar SUV',
  CAR_ELECTRIC_PLUS: 'KivCar Điện Plus',
};

const RAW_CODE = /^[A-Z][A-Z0-9]*(_[A-Z0-9]+)*$/;
const OLD_BIKE_NAME = /^zuvo\s*bike$/i;

/** The name of a vehicle that came with this label. */
export function vehicleDisplayLabel(key: VehicleType, label: string): string {
  if (key === 'BIKE_PLUS') return RIDE_QUALITY_LABELS.BIKE_PLUS;
  if (key === 'BIKE' || OLD_BIKE_NAME.test(label.trim())) return 'Xe máy';
  return APP_VEHICLE_LABELS[key] ?? label;
}

/** The name of a vehicle that came without a label. */
export function fallbackVehicleLabel(key: VehicleType): string {
  if (key === 'BIKE_PLUS') return RIDE_QUALITY_LABELS.BIKE_PLUS;
  if (!isAvailableVehicleKey(key)) {
    return key.startsWith('BIKE') ? 'Xe máy' : `Ô tô ${key.includes('_6') ? 6 : 4} chỗ`;
  }
  return FALLBACK_LABELS[key] ?? composedLabel(key.toUpperCase());
}

function composedLabel(key: string): string {
  const seats = key.split('_').find((part) => ['4', '6', '7'].includes(part));
  const parts = [
    key.includes('BIKE') ? 'KivBike' : 'KivCar',
    key.includes('ELECTRIC') && 'Điện',
    seats && `${seats} chỗ`,
  ];
  return parts.filter(Boolean).join(' ');
}

/** The name of a vehicle that came with this label, which may be only a code. */
export const readVehicleLabel = (key: VehicleType, label: string): string =>
  RAW_CODE.test(label.trim()) ? fallbackVehicleLabel(key) : vehicleDisplayLabel(key, label);

export function resolveVehicleLabel(key: VehicleType | null | undefined): string {
  if (!key) return 'Xe 4 bánh';
  const item = freshActiveCatalog()?.find((vehicle) => vehicle.key === key);
  return item ? readVehicleLabel(key, item.label) : fallbackVehicleLabel(key);
}

/** The name that a ride's vehicle had when the ride was priced. */
export function resolveRideVehicleLabel(ride: Pick<Ride, 'vehicleType' | 'pricingSnapshot'>): string {
  const { vehicleType, pricingSnapshot } = ride;
  if (vehicleType && !isAvailableVehicleKey(vehicleType)) return fallbackVehicleLabel(vehicleType);
  const label = pricingSnapshot?.vehicleSnapshot?.label?.trim();
  return label && !RAW_CODE.test(label)
    ? vehicleDisplayLabel(vehicleType ?? '', label)
    : resolveVehicleLabel(vehicleType);
}
