import type { Ride, RideRating } from './ride';

/** What a rider says of their driver. */
export interface DriverRating {
  liked: boolean;
  /** Only with a dislike. */
  comment?: string;
  tags?: string[];
}

/** Whether the rider liked the driver; null while they have not rated the ride. */
export function riderLiked({ rating }: Pick<Ride, 'rating'>): boolean | null {
  if (rating?.riderToDriverLiked != null) return rating.riderToDriverLiked;
  return rating?.riderToDriverScore == null ? null : rating.riderToDriverScore >= 4;
}

/** Whether the ride carries just this rating. */
export function hasRating({ rating }: Pick<Ride, 'rating'>, { liked, comment, tags = [] }: DriverRating): boolean {
  return (
    rating?.riderToDriverLiked === liked &&
    (rating.comment ?? '') === (comment ?? '') &&
    JSON.stringify(rating.riderToDriverTags ?? []) === JSON.stringify(tags)
  );
}

/** The ride as the server will have it after this rating. What the driver says of the rider stays. */
export const withRating = (ride: Ride, { liked, comment, tags = [] }: DriverRating): Ride => ({
  ...ride,
  rating: {
    ...(ride.rating ?? NOT_RATED),
    riderToDriverLiked: liked,
    riderToDriverScore: liked ? 5 : 1,
    riderToDriverTags: tags,
    comment: liked ? null : comment?.trim() || null,
  },
});

const NOT_RATED: RideRating = { driverToRiderLiked: null, driverToRiderScore: null };
