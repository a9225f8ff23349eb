import { RIDE_QUALITY_LABELS } from '@/core/config/constants';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';

/** What a service is called for a driver of this vehicle. */
export function driverServiceTitle(serviceCode: string, vehicleType: VehicleType | null | undefined): string {
  if (serviceCode === 'BIKE_PLUS') return RIDE_QUALITY_LABELS.BIKE_PLUS;
  if (serviceCode === 'STANDARD' && vehicleType?.startsWith('BIKE')) return 'Xe máy';
  const isOwnSize = serviceCode === 'STANDARD' && vehicleType?.split('_').includes('6');
  return isOwnSize ? 'Phổ thông 6 chỗ' : 'Phổ thông 4 chỗ';
}
