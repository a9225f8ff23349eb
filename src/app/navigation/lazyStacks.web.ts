import { RiderAuthStack as riderAuth } from '@/auth/RiderAuthStack';
import { lazyScreens } from '@/core/screen/lazyScreen';
import { loadPicturesAhead } from '@/platform/picturesAhead';
import { HOME_PICTURES } from '@/rider/home/homePictures';
import { RiderStack as rider } from './RiderStack';

// Part of the first file that a browser loads. Files of their own would be asked for only once that one has run, and
// they would be nine.
export const { RiderAuthStack } = lazyScreens(async () => ({ RiderAuthStack: riderAuth }));
export const { RiderStack } = lazyScreens(async () => {
  loadPicturesAhead(HOME_PICTURES);
  return { RiderStack: rider };
});

export const { DriverAuthStack } = lazyScreens(() => import('@/auth/DriverAuthStack'));
export const { DriverStack } = lazyScreens(() => import('./DriverStack'));
