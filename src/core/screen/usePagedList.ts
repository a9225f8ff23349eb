import { useCallback, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useStay } from './useFocusedRequestScope';
import { useServerRecord } from './useServerRecord';
import type { Visit } from './visit';

export interface ListPage<Item> {
  items: Item[];
  /** Asks for the next page; null on the last one. */
  nextCursor: string | null;
}

interface Source<Item> {
  /** What the list is about: another subject is another list. Null: nothing is read. */
  subject: string | null;
  /** Answers one page, the first one without a cursor. */
  readPage(cursor: string | undefined, visit: Visit): Promise<ListPage<Item>>;
  /** For a failure that brings no text of its own. */
  failureText: string;
  /** Tells failures in an alert with this title. Without it the screen shows `failure`. */
  alertTitle?: string;
}

/** The list with the pages that were read at its end. Once `start` has been read anew, this is out of date. */
interface Continued<Item> {
  start: ListPage<Item> | null;
  list: ListPage<Item>;
  isReading: boolean;
  error: unknown;
}

const NOTHING = { items: [], nextCursor: null };

/**
 * A list that comes page by page. It is kept current like any other record of the server (`useServerRecord`), and is read
 * anew with as many items as are shown: users keep their place.
 */
export function usePagedList<Item extends { id: string }>(source: Source<Item>) {
  const { subject, readPage, failureText, alertTitle } = source;
  const record = useServerRecord<ListPage<Item>>({
    subject,
    read: (visit): Promise<ListPage<Item>> =>
      readOn(NOTHING, (count) => count > 0 && count >= latest.current.list.items.length, readPage, visit),
    failure: alertTitle ? { title: alertTitle, text: failureText } : undefined,
  });
  const start = record.value;
  const stay = useStay(subject);
  const [continued, setContinued] = useState<Continued<Item> | null>(null);
  const atStart = { start, list: start ?? NOTHING, isReading: false, error: null };
  const shown = continued?.start === start ? continued : atStart;
  const latest = useLatest({ ...shown, source });

  const loadMore = useCallback(async (): Promise<void> => {
    const { start, list, isReading, source } = latest.current;
    const visit = stay();
    if (!visit || !list.nextCursor || isReading) return;
    const settled = { start, list, isReading: false, error: null };
    setContinued({ ...settled, isReading: true });
    try {
      const longer = await readOn(list, (count) => count > list.items.length, source.readPage, visit);
      setContinued({ ...settled, list: longer });
    } catch (error) {
      setContinued({ ...settled, error });
      const { alertTitle, failureText } = source;
      const text = extractFormError(error, failureText);
      if (alertTitle && text) void showQueuedAlert(alertTitle, text, { isCurrent: visit.isCurrent });
    }
    if (latest.current.start !== start) await loadMore(); // the list was read anew meanwhile, and ends elsewhere
  }, [stay, latest]);

  const { take, readAgain, loading, refreshing } = record;
  const change = (edit: (items: Item[]) => Item[]) => {
    const { items, nextCursor } = latest.current.list;
    take({ items: edit(items), nextCursor });
    void readAgain();
  };

  const error = shown.error ?? record.error;
  return {
    items: shown.list.items,
    /** A page has come: only then is a list without items really empty. */
    wasRead: start !== null,
    /** `more`: the next page. `refresh`: the list, since the user has asked for it. `start`: the list, for any other reason. */
    reading: shown.isReading ? 'more' : refreshing ? 'refresh' : loading ? 'start' : null,
    /** What could not be read: the next page, or the list. */
    failed: shown.error ? 'more' : record.error ? 'start' : null,
    /** The text for it. Null also where the network notice says it already. */
    failure: error ? extractFormError(error, failureText) : null,
    hasMore: shown.list.nextCursor !== null,
    /** For a press. */
    loadMore,
    /** For a list that reads on by itself. After a failure only a press does. */
    onEndReached: () => {
      if (!shown.error) void loadMore();
    },
    refresh: record.refresh,
    readAgain,
    /** Shows a new item on top, and reads the list again. */
    add: (item: Item) => change((items) => [item, ...without(item.id, items)]),
    /** Takes an item out, and reads the list again. */
    remove: (id: string) => change((items) => without(id, items)),
  } as const;
}

export type PagedList<Item extends { id: string }> = ReturnType<typeof usePagedList<Item>>;

const without = <Item extends { id: string }>(id: string, items: Item[]) => items.filter((item) => item.id !== id);

/** Adds page after page until there are enough items: a page may bring none, or only such as are there already. */
async function readOn<Item extends { id: string }>(
  list: ListPage<Item>,
  isEnough: (count: number) => boolean,
  readPage: Source<Item>['readPage'],
  visit: Visit,
): Promise<ListPage<Item>> {
  const items = new Map(list.items.map((item) => [item.id, item]));
  let { nextCursor } = list;
  do {
    const page = await readPage(nextCursor ?? undefined, visit);
    for (const item of page.items) items.set(item.id, item);
    nextCursor = page.nextCursor === nextCursor ? null : page.nextCursor; // it would lead here again
  } while (nextCursor !== null && !isEnough(items.size));
  return { items: [...items.values()], nextCursor };
}
