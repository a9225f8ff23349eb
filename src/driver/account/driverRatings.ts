import type { DriverProfile } from '@/rides/service/driverProfile';

export interface DriverRatings {
  /** null: not known. */
  total: number | null;
  /** What riders have praised, in the order of the server. */
  praised: { tag: string; label: string; count: number }[];
  praises: number;
  /** Riders have said what they liked or did not like. */
  hasDetails: boolean;
}

export const wholeCount = (count: number | null | undefined): number | null =>
  Number.isInteger(count) && Number(count) >= 0 ? Number(count) : null;

/** How riders have rated a driver. Entries that say nothing do not count. */
export function driverRatings(feedback: DriverProfile['ratingFeedback']): DriverRatings {
  const categories = (feedback?.categories ?? []).filter(
    ({ label, count }) => label.trim() !== '' && wholeCount(count) !== null,
  );
  const praised = categories.filter(({ liked }) => liked);
  return {
    total: wholeCount(feedback?.totalRatings),
    praised,
    praises: praised.reduce((sum, { count }) => sum + count, 0),
    hasDetails: categories.length > 0,
  };
}
