import type { ImageSourcePropType } from 'react-native';

/** The home is shown once these pictures are loaded. */
export const HOME_PICTURES: Record<'bike' | 'car' | 'scheduled' | 'banner', ImageSourcePropType> = {
  bike: require('../../../assets/home/bike.webp'),
  car: require('../../../assets/home/car.webp'),
  scheduled: require('../../../assets/home/scheduled.webp'),
  banner: require('../../../assets/home/banner.webp'),
};
