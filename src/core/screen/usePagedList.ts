import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { type ApiFailure, toApiFailure } from '../api/apiFailure';
import { useVisit } from './useVisit';
import type { Visit } from './visit';

export interface ListPage<Item> {
  items: Item[];
  /** Asks for the next page; null on the last one. */
  nextCursor: string | null;
}

/** The first page at a return to the screen, the same because somebody asked, or a further page. */
type Reading = 'start' | 'refresh' | 'more';

interface Options<Item> {
  /** What the list is about: another subject is another list. */
  subject: string;
  /** Answers one page, the first one without a cursor. Null: there is no list to show now. */
  readPage(cursor: string | undefined, visit: Visit): Promise<ListPage<Item> | null>;
  /** For a failure that brings no text of its own. */
  failureText: string;
  /** For a screen that tells a failure in another way than by `failure`. */
  onFailure?(failure: ApiFailure, isCurrent: () => boolean): void;
}

interface Run {
  visit: Visit;
  /** The list has changed meanwhile: its first page is read once more. */
  isOutdated: boolean;
  ended: Promise<void>;
}

/**
 * A list that comes page by page. It begins anew at each return to the screen, and reads one page at a time. A failed
 * reading leaves what is shown.
 */
export function usePagedList<Item extends { id: string }>(options: Options<Item>) {
  const begin = useVisit(options.subject);
  const latest = useLatest(options);
  const [list, setList] = useState<ListPage<Item> | null>(null); // null: nothing was read since the user came
  const [reading, setReading] = useState<Reading | null>('start');
  const [failure, setFailure] = useState<ApiFailure | null>(null);
  const newest = useRef<Run>(null);

  const readPages = useCallback(
    async (run: Run, firstCursor: string | undefined) => {
      const { isCurrent } = run.visit;
      let cursor = firstCursor;
      do {
        run.isOutdated = false;
        setFailure(null);
        const { readPage, failureText, onFailure } = latest.current;
        try {
          const page = await readPage(cursor, run.visit);
          if (!isCurrent()) return;
          const keepsShown = cursor !== undefined || run.isOutdated; // an outdated page may lack what was added meanwhile
          if (page) setList((shown) => (shown && keepsShown ? withPage(shown, page) : page));
        } catch (error) {
          if (!isCurrent()) return;
          const failed = toApiFailure(error, failureText);
          setFailure(failed);
          onFailure?.(failed, isCurrent);
        }
        cursor = undefined;
      } while (run.isOutdated);
      newest.current = null;
      setReading(null);
    },
    [latest],
  );

  const running = useCallback(() => (newest.current?.visit.isCurrent() ? newest.current : null), []);

  const read = useCallback(
    async (what: Reading, cursor?: string) => {
      const visit = running() ? null : begin();
      if (!visit) return;
      if (what === 'start') setList(null);
      setReading(what);
      const run: Run = { visit, isOutdated: false, ended: Promise.resolve() };
      newest.current = run;
      run.ended = readPages(run, cursor);
      await run.ended;
    },
    [begin, readPages, running],
  );

  useEffect(() => void read('start'), [read]);

  /** For the user. Does nothing while a page is being read. */
  const refresh = useCallback(() => read('refresh'), [read]);

  /** For a list that has changed on the server: a reading that is under way may not know it, and is followed by another. */
  const readAgain = useCallback(async () => {
    const run = running();
    if (!run) return read('refresh');
    run.isOutdated = true;
    await run.ended;
  }, [read, running]);

  /** Puts a new item on top. */
  const add = useCallback(
    (item: Item) =>
      setList((shown) => ({
        items: [item, ...(shown?.items ?? []).filter(({ id }) => id !== item.id)],
        nextCursor: shown?.nextCursor ?? null,
      })),
    [],
  );

  const nextCursor = list?.nextCursor;
  return {
    items: list?.items ?? [],
    /** A page has come since the user did: only then is a list without items really empty. */
    wasRead: list !== null,
    reading,
    failure,
    hasMore: Boolean(nextCursor),
    loadMore: async () => {
      if (nextCursor) await read('more', nextCursor);
    },
    refresh,
    readAgain,
    add,
  };
}

export type PagedList<Item extends { id: string }> = ReturnType<typeof usePagedList<Item>>;

/** What is already shown stays in its place, as the further page has it now. */
function withPage<Item extends { id: string }>(shown: ListPage<Item>, page: ListPage<Item>): ListPage<Item> {
  const items = new Map([...shown.items, ...page.items].map((item) => [item.id, item]));
  return { items: [...items.values()], nextCursor: page.nextCursor };
}
