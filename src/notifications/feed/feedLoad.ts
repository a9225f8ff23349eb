/** How a list that is read page by page is being read: as the screen opens, for a refresh, or for its next page. */
export type FeedLoad = 'start' | 'refresh' | 'more';
