import type { ListPage } from '@/core/screen/listPages';
import type { Ride } from '@/rides/record/ride';
import type { RideHistoryPage } from '@/rides/record/rideAnswers';

/** The number of rides on one page. */
export const HISTORY_PAGE_SIZE = 15;

/** For the lists: cards are drawn a few at a time, between two frames, and some screens ahead. */
export const HISTORY_LIST_PACE = { maxToRenderPerBatch: 2, updateCellsBatchingPeriod: 16, windowSize: 7 };

export const listPageOf = ({ rides, nextCursor }: RideHistoryPage): ListPage<Ride> => ({ items: rides, nextCursor });
