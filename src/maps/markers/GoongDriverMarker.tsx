/*
 * Draws a driver's vehicle as a bundled picture inside a marker that glides from fix to fix. The
 * map's zoom sets the size, the heading turns the picture, and the vehicle and fuel types choose
 * which picture is shown.
 */
import { type ImageSourcePropType, StyleSheet, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { BundledPicture } from '@/platform/BundledPicture';
import { usesScooterArtwork } from '@/rides/vehicles/vehicleArtwork';
import { resolveCachedVehicleCategory } from '@/rides/vehicles/vehicleCategories';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import { useMapZoom } from '../map/mapCameraContext';
import { FROM_FIX_TO_FIX, GlidingMarker } from './GlidingMarker';
import { driverMarkerSizeForZoom } from './markerLabels';

interface Props {
  id: string;
  coordinate: LatLng;
  /**
   * Degrees clockwise. 0 counts as a heading; null or undefined leaves the picture unturned.
   */
  heading?: number | null;
  vehicleType?: VehicleType | null;
  fuelType?: string | null;
  /** Not drawn. */
  title?: string;
}

const CAR: ImageSourcePropType = require('../../../assets/markers/driver-car.png');
const MOTORBIKE: ImageSourcePropType = require('../../../assets/markers/driver-bike.png');
const SCOOTER: ImageSourcePropType = require('../../../assets/markers/driver-bike-scooter.png');

/** A driver's vehicle, seen from above. */
export function GoongDriverMarker({ id, coordinate, heading, vehicleType, fuelType }: Props) {
  const size = driverMarkerSizeForZoom(useMapZoom());
  return (
    <GlidingMarker id={id} coordinate={coordinate} glide={FROM_FIX_TO_FIX}>
      <View style={[size, typeof heading === 'number' && { transform: [{ rotate: `${heading}deg` }] }]}>
        <BundledPicture source={picture(vehicleType, fuelType)} style={styles.picture} />
      </View>
    </GlidingMarker>
  );
}

/**
 * The car check comes first, so the fuel type matters only for other vehicles. Whatever is neither
 * a car nor drawn as a scooter gets the motorbike, so there is a picture for every input.
 */
function picture(vehicleType?: VehicleType | null, fuelType?: string | null): ImageSourcePropType {
  if (resolveCachedVehicleCategory(vehicleType) === 'car') return CAR;
  return usesScooterArtwork(vehicleType, fuelType) ? SCOOTER : MOTORBIKE;
}

/**
 * The picture fills the box around it, so the size for the zoom is set only there.
 */
const styles = StyleSheet.create({ picture: { width: '100%', height: '100%' } });
