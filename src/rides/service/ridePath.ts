import { pathId } from '@/core/api/pathId';

/** Path of a ride or of something below it. */
export const ridePath = (rideId: string, below = ''): string => `/rides/${pathId(rideId)}${below}`;
