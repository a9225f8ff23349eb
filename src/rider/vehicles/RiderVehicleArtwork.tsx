import { type ImageStyle, type StyleProp, StyleSheet } from 'react-native';
import { BundledPicture } from '@/platform/BundledPicture';
import { type PicturedVehicle, RIDER_BIKE_ART, RIDER_CAR_ART, riderBookingArtwork } from './vehiclePictures';

interface RiderVehicleArtworkProps {
  vehicle: PicturedVehicle;
  style?: StyleProp<ImageStyle>;
}

/** The drawing of a vehicle. It has no label, because the text beside it names the vehicle. */
export function RiderVehicleArtwork({ vehicle, style }: RiderVehicleArtworkProps) {
  const fallbackIcon = vehicle.category === 'bike' ? RIDER_BIKE_ART : RIDER_CAR_ART;
  const source = riderBookingArtwork({ ...vehicle, fallbackIcon });
  return <BundledPicture source={source} style={[styles.picture, style]} />;
}

const styles = StyleSheet.create({ picture: { width: 76, height: 48 } });
