import type { ImageSourcePropType } from 'react-native';
import { usesScooterArtwork } from '@/rides/vehicles/vehicleArtwork';
import type { VehicleCategory, VehicleType } from '@/rides/vehicles/vehicleKeys';

export const RIDER_BIKE_ART: ImageSourcePropType = require('../../../assets/vehicles/booking-bike-manual.png');
export const RIDER_CAR_ART: ImageSourcePropType = require('../../../assets/vehicles/booking-car-4.png');
const SCOOTER: ImageSourcePropType = require('../../../assets/vehicles/booking-bike-scooter.png');
const LARGE_CAR: ImageSourcePropType = require('../../../assets/vehicles/booking-car-6.png');
const BIKE_MASCOT: ImageSourcePropType = require('../../../assets/home/bike.webp');
const CAR_MASCOT: ImageSourcePropType = require('../../../assets/home/car.webp');

/** The fields of a vehicle that decide on its picture. The server may have categories that the app does not know. */
export interface PicturedVehicle {
  key: VehicleType;
  category?: VehicleCategory | (string & {}) | null;
  seats?: number | null;
}

/** The drawing of a vehicle for lists; `fallbackIcon` if it is neither a motorbike nor a car. */
export function riderBookingArtwork<Fallback extends ImageSourcePropType | undefined>(
  vehicle: PicturedVehicle & { fallbackIcon?: Fallback },
): ImageSourcePropType | Fallback {
  const { key, seats, fallbackIcon } = vehicle;
  if (usesScooterArtwork(key)) return SCOOTER;
  if (isBike(vehicle)) return RIDER_BIKE_ART;
  if (!isCar(vehicle)) return fallbackIcon as Fallback;
  if (key.endsWith('_PLUS')) return RIDER_CAR_ART;
  return (seats ?? Number(key.split('_').at(-1))) >= 6 ? LARGE_CAR : RIDER_CAR_ART;
}

/** The picture that the home shows for this kind of vehicle. */
export function riderQuoteMascot(vehicle: Omit<PicturedVehicle, 'seats'>): ImageSourcePropType | undefined {
  if (isBike(vehicle)) return BIKE_MASCOT;
  return isCar(vehicle) ? CAR_MASCOT : undefined;
}

const isBike = ({ key, category }: PicturedVehicle) => category === 'bike' || key === 'BIKE' || key.startsWith('BIKE_');

const isCar = ({ key, category }: PicturedVehicle) => category === 'car' || key.startsWith('CAR_');
