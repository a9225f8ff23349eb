import { useCallback, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { showQueuedAlert } from '../popups/queuedAlert';
import { type ListPage, withNewStart, withNextPage } from './listPages';
import { useStay } from './useFocusedRequestScope';
import { useServerRecord } from './useServerRecord';
import type { Visit } from './visit';

interface Source<Item> {
  /** What the list is about: another subject is another list. Null: nothing is read. */
  subject: string | null;
  /** Answers one page, the first one without a cursor. */
  readPage(cursor: string | undefined, visit: Visit): Promise<ListPage<Item>>;
  /** For a failure that brings no text of its own. */
  failureText: string;
  /** The same for the next page, where the list says it in other words. */
  nextPageFailureText?: string;
  /** Tells failures in an alert with this title. Without it the screen shows `failure`. */
  alertTitle?: string;
}

/** The last attempt to read on, and the list at whose end it was made. */
interface Attempt<Item> {
  list: ListPage<Item>;
  isReading: boolean;
  error: unknown;
}

const NOTHING = { items: [], nextCursor: null };
const AT_REST = { isReading: false, error: null };

/**
 * A list that comes page by page. Its first page is kept current like any other record of the server (`useServerRecord`);
 * the pages below stay as they were read, until the user asks for a refresh, which begins the list anew.
 */
export function usePagedList<Item extends { id: string }>(source: Source<Item>) {
  const { subject, readPage, failureText, nextPageFailureText = failureText, alertTitle } = source;
  const firstPage = useServerRecord<ListPage<Item>>({
    subject,
    async read(visit): Promise<ListPage<Item>> {
      const start = await readFrom(null, readPage, visit);
      return latest.current.isRefreshing ? start : withNewStart(latest.current.list, start);
    },
    failure: alertTitle ? { title: alertTitle, text: failureText } : undefined,
  });
  const { value, take, readAgain } = firstPage;
  const list: ListPage<Item> = value ?? NOTHING;
  const stay = useStay(subject);
  const [attempt, setAttempt] = useState<Attempt<Item>>({ list, ...AT_REST });
  const nextPage = attempt.list === list ? attempt : AT_REST; // a list that was read anew may be read on anew
  const isUpToDate = !firstPage.loading && firstPage.error === null;
  const isReadingOn = nextPage.isReading;
  const isRefreshing = firstPage.refreshing;
  const latest = useLatest({ list, isRefreshing, isUpToDate, isReadingOn, readPage, nextPageFailureText, alertTitle });

  /** A first page that is on its way would not know the change: it is read again, as is one that has failed. */
  const change = useCallback(
    (edit: (list: ListPage<Item>) => ListPage<Item>) => {
      take(edit(latest.current.list));
      if (!latest.current.isUpToDate) void readAgain();
    },
    [take, readAgain, latest],
  );

  const loadMore = useCallback(async (): Promise<void> => {
    const { list, isReadingOn, readPage } = latest.current;
    const visit = stay();
    if (!visit || !list.nextCursor || isReadingOn) return;
    setAttempt({ list, isReading: true, error: null });
    try {
      const page = await readFrom(list.nextCursor, readPage, visit);
      const isNext = latest.current.list.nextCursor === list.nextCursor; // else the list was read anew, and ends elsewhere
      if (visit.isCurrent() && isNext) change(({ items }) => withNextPage(items, page));
      setAttempt({ list, ...AT_REST });
    } catch (error) {
      setAttempt({ list, isReading: false, error });
      const { alertTitle, nextPageFailureText } = latest.current;
      const text = extractFormError(error, nextPageFailureText);
      if (alertTitle && text) void showQueuedAlert(alertTitle, text, { isCurrent: visit.isCurrent });
    }
  }, [stay, latest, change]);

  const error = nextPage.error ?? firstPage.error;
  return {
    items: list.items,
    /** A page has come: only then is a list without items really empty. */
    wasRead: value !== null,
    /** `more`: the next page. `refresh`: the first one, since the user has asked for it. `start`: the same for any other reason. */
    reading: nextPage.isReading ? 'more' : firstPage.refreshing ? 'refresh' : firstPage.loading ? 'start' : null,
    /** What could not be read: the next page, or the first one. */
    failed: nextPage.error ? 'more' : firstPage.error ? 'start' : null,
    /** The text for it. Null also where the network notice says it already. */
    failure: error ? extractFormError(error, nextPage.error ? nextPageFailureText : failureText) : null,
    hasMore: list.nextCursor !== null,
    /** For a press. */
    loadMore,
    /** For a list that reads on by itself. After a failure only a press does. */
    onEndReached: () => {
      if (!nextPage.error) void loadMore();
    },
    refresh: firstPage.refresh,
    readAgain,
    /** Shows a new item on top. */
    add: (item: Item) => change((list) => ({ ...list, items: [item, ...without(item.id, list)] })),
    /** Takes an item out. */
    remove: (id: string) => change((list) => ({ ...list, items: without(id, list) })),
  } as const;
}

export type PagedList<Item extends { id: string }> = ReturnType<typeof usePagedList<Item>>;

const without = <Item extends { id: string }>(id: string, { items }: ListPage<Item>) =>
  items.filter((item) => item.id !== id);

/** The page at this cursor, or the first one after it that has anything to show. */
async function readFrom<Item>(
  cursor: string | null,
  readPage: Source<Item>['readPage'],
  visit: Visit,
): Promise<ListPage<Item>> {
  const { items, nextCursor } = await readPage(cursor ?? undefined, visit);
  if (nextCursor === null || nextCursor === cursor) return { items, nextCursor: null }; // the same one would lead here again
  return items.length > 0 ? { items, nextCursor } : readFrom(nextCursor, readPage, visit);
}
