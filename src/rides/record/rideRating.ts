import type { Ride, RideRating } from './ride';

/** A rider's rating of their driver. */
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

/** Whether the ride has exactly this rating. */
export function hasRating({ rating }: Pick<Ride, 'rating'>, { liked, comment, tags = [] }: DriverRating): boolean {
  return (
    rating?.riderToDriverLiked === liked &&
    (rating.comment ?? '') === (comment ?? '') &&
    JSON.stringify(rating.riderToDriverTags ?? []) === JSON.stringify(tags)
  );
}

/** The ride with this rating, as the server will store it. The driver's rating of the rider stays. */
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
