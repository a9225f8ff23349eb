import type { ImageSourcePropType } from 'react-native';
import { mediaUrl } from '@/ui/images/mediaSources';
import type { VehicleCatalogItem } from './vehicleItem';
import type { VehicleCategory, VehicleType } from './vehicleKeys';

const MOTORBIKE: ImageSourcePropType = require('../../../assets/vehicles/booking-bike-manual.png');
const SCOOTER: ImageSourcePropType = require('../../../assets/vehicles/booking-bike-scooter.png');
const CAR: ImageSourcePropType = require('../../../assets/vehicles/car-pro-angled-blue-v3.png');

const SCOOTER_KEYS = ['BIKE_PLUS', 'BIKE_ELECTRIC'];

/** The app's own picture of a vehicle. */
export function vehicleArtwork(key: VehicleType, category: VehicleCategory): ImageSourcePropType {
  if (SCOOTER_KEYS.includes(key)) return SCOOTER;
  return category === 'bike' || key === 'BIKE' ? MOTORBIKE : CAR;
}

/**
 * The picture of a vehicle, for riders. All cars have the same one: a picture from the server would not match the
 * others in the row.
 */
export function riderVehicleIconSource(
  item: Pick<VehicleCatalogItem, 'key' | 'iconUrl' | 'fallbackIcon'>,
): ImageSourcePropType {
  if (isDrawnCar(item.key)) return CAR;
  return item.iconUrl ? { uri: mediaUrl(item.iconUrl) } : item.fallbackIcon;
}

/** Whether a motorbike is drawn as a scooter. Its fuel decides, if it is known; otherwise its key. */
export function usesScooterArtwork(key: VehicleType | null | undefined, fuelType?: string | null): boolean {
  if (fuelType === 'ELECTRIC') return true;
  return fuelType !== 'GASOLINE' && SCOOTER_KEYS.includes(key ?? '');
}

/** The picture of the car faces the other way than those of the motorbikes. */
export const shouldFlipVehicleIcon = (item: Pick<VehicleCatalogItem, 'key'>): boolean => isDrawnCar(item.key);

const isDrawnCar = (key: VehicleType) => key.startsWith('CAR_');
