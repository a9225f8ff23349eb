// The browser build makes a file of its own for whatever the same lazy screens share. Small things that many of them use
// come with the entry instead: so half as many files are loaded before the first screen, and fewer with each other one.
import { Image } from 'react-native';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import { nativeDriver } from '@/platform/animation';
import { useLatest } from '@/platform/useLatest';
import { riderRideRoute } from '@/rides/record/riderRoutes';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { BrandLogo } from '@/ui/headers/BrandLogo';

/** Never called: to be named here is enough, and runs none of them. */
export const comesWithEntry = () => [
  Image,
  usePermissionAction,
  vietnamDateKey,
  nativeDriver,
  useLatest,
  riderRideRoute,
  useEntryInputFocus,
  BrandLogo,
];
