import { useCallback, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { showQueuedAlert } from '../popups/queuedAlert';
import { type ListPage, withNextPage } from './listPages';
import { useSharedVisit } from './useFocusedRequestScope';
import { useServerRecord } from './useServerRecord';
import type { Visit } from './visit';

interface Source<Item> {
  /** What the list is about. Another subject starts a new list. Null: nothing is read. */
  subject: string | null;
  /** Reads one page; without a cursor, the first one. */
  readPage(cursor: string | undefined, visit: Visit): Promise<ListPage<Item>>;
  /** For a failure that has no text of its own. */
  failureText: string;
  /** The same for the next page, if it needs another text. */
  nextPageFailureText?: string;
  /** With a title, failures are shown in an alert. Without it, the screen shows `failure` itself. */
  alertTitle?: string;
}

/** The last attempt to read the next page, and the list that it was to extend. */
interface Attempt<Item> {
  list: ListPage<Item>;
  isReading: boolean;
  error: unknown;
}

const NOTHING = { items: [], nextCursor: null };
const AT_REST = { isReading: false, error: null };

/**
 * A list that is read page by page. Whenever `useServerRecord` reads it again, all the shown pages are renewed, so that
 * the user keeps their place. After a refresh by the user, the list begins with its first page again.
 */
export function usePagedList<Item extends { id: string }>(source: Source<Item>) {
  const { subject, readPage, failureText, nextPageFailureText = failureText, alertTitle } = source;
  const shownPages = useServerRecord<ListPage<Item>>({
    subject,
    async read(visit): Promise<ListPage<Item>> {
      let list = await readFrom(null, readPage, visit);
      const { isRefreshing, list: shown } = latest.current;
      while (!isRefreshing && list.nextCursor !== null && list.items.length < shown.items.length)
        list = withNextPage(list.items, await readFrom(list.nextCursor, readPage, visit));
      return list;
    },
    failure: alertTitle ? { title: alertTitle, text: failureText } : undefined,
  });
  const { value, take, readAgain } = shownPages;
  const list: ListPage<Item> = value ?? NOTHING;
  const currentVisit = useSharedVisit(subject);
  const [attempt, setAttempt] = useState<Attempt<Item>>({ list, ...AT_REST });
  const nextPage = attempt.list === list ? attempt : AT_REST; // a changed list may try its next page again
  const isUpToDate = !shownPages.loading && shownPages.error === null;
  const isReadingOn = nextPage.isReading;
  const isRefreshing = shownPages.refreshing;
  const latest = useLatest({ list, isRefreshing, isUpToDate, isReadingOn, readPage, nextPageFailureText, alertTitle });

  /** Changes the shown list. If it is being read again or that has failed, it is read once more, to include the change. */
  const change = useCallback(
    (edit: (list: ListPage<Item>) => ListPage<Item>) => {
      take(edit(latest.current.list));
      if (!latest.current.isUpToDate) void readAgain();
    },
    [take, readAgain, latest],
  );

  const loadMore = useCallback(async (): Promise<void> => {
    const { list, isReadingOn, readPage } = latest.current;
    const visit = currentVisit();
    if (!visit || !list.nextCursor || isReadingOn) return;
    setAttempt({ list, isReading: true, error: null });
    try {
      const page = await readFrom(list.nextCursor, readPage, visit);
      const isNext = latest.current.list.nextCursor === list.nextCursor; // otherwise the page no longer fits
      if (visit.isCurrent() && isNext) change(({ items }) => withNextPage(items, page));
      setAttempt({ list, ...AT_REST });
    } catch (error) {
      setAttempt({ list, isReading: false, error });
      const { alertTitle, nextPageFailureText } = latest.current;
      const text = extractFormError(error, nextPageFailureText);
      if (alertTitle && text) void showQueuedAlert(alertTitle, text, { isCurrent: visit.isCurrent });
    }
  }, [currentVisit, latest, change]);

  const error = nextPage.error ?? shownPages.error;
  return {
    items: list.items,
    /** Whether a page has been read. Until then, a list without items need not be empty. */
    wasRead: value !== null,
    /** `more`: the next page. `refresh`: the first page, for the user's refresh. `start`: the shown pages otherwise. */
    reading: nextPage.isReading ? 'more' : shownPages.refreshing ? 'refresh' : shownPages.loading ? 'start' : null,
    /** What could not be read: the next page, or the shown ones. */
    failed: nextPage.error ? 'more' : shownPages.error ? 'start' : null,
    /** The text for the failure. Null if there is none, and if the network notice tells of it. */
    failure: error ? extractFormError(error, nextPage.error ? nextPageFailureText : failureText) : null,
    hasMore: list.nextCursor !== null,
    /** For a press. */
    loadMore,
    /** For a list that loads its next page while the user scrolls. After a failure, only a press on `loadMore` does. */
    onEndReached: () => {
      if (!nextPage.error) void loadMore();
    },
    refresh: shownPages.refresh,
    readAgain,
    /** Shows a new item on top. */
    add: (item: Item) => change((list) => ({ ...list, items: [item, ...without(item.id, list)] })),
    /** Removes an item. */
    remove: (id: string) => change((list) => ({ ...list, items: without(id, list) })),
  } as const;
}

export type PagedList<Item extends { id: string }> = ReturnType<typeof usePagedList<Item>>;

const without = <Item extends { id: string }>(id: string, { items }: ListPage<Item>) =>
  items.filter((item) => item.id !== id);

/** The page at this cursor. If it is empty, the first page after it that has items. */
async function readFrom<Item>(
  cursor: string | null,
  readPage: Source<Item>['readPage'],
  visit: Visit,
): Promise<ListPage<Item>> {
  const { items, nextCursor } = await readPage(cursor ?? undefined, visit);
  if (nextCursor === null || nextCursor === cursor) return { items, nextCursor: null }; // the same cursor again would never end
  return items.length > 0 ? { items, nextCursor } : readFrom(nextCursor, readPage, visit);
}
