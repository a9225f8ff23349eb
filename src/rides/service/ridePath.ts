/** Path of a ride or of something below it. Ids also come from links and pushes: they stay one segment. */
export const ridePath = (rideId: string, below = ''): string => `/rides/${encodeURIComponent(rideId)}${below}`;
