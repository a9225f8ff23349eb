import { create } from 'zustand';
import { isOutcomeUnknown } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import type { StoreAccess } from '@/core/storeAccess';
import { getNewsUnreadCount, markAllNewsRead, markNewsRead, type NewsArticle } from './newsService';

interface NewsState {
  unreadCount: number;
  /**
   * Ids of the articles that the user has read on this phone. Pages that were loaded before still have them as unread.
   */
  readHere: ReadonlySet<string>;
}

const NOTHING_READ: NewsState = { unreadCount: 0, readHere: new Set() };

const FRESH_MS = 15_000;

const freshMemory = () => ({
  /** A time of `steadyNow()`. */
  countReadAt: Number.NEGATIVE_INFINITY,
  /** Raised whenever something is marked, because a count that was requested before may not include the mark. */
  changes: 0,
  /** Marks that the server has not answered yet. */
  marking: 0,
  counting: null as Promise<void> | null,
});

/**
 * Not in the state, because nothing is drawn from it. Another account gets another object: compare it after each
 * `await`.
 */
let memory = freshMemory();

/** Makes the next caller read the count from the server. */
function markCountStale(account: typeof memory): void {
  account.changes += 1;
  account.countReadAt = Number.NEGATIVE_INFINITY;
}

const operationsOf = ({ set, get }: StoreAccess<NewsState>) => {
  const readCount = async () => {
    const account = memory;
    for (;;) {
      const { changes } = account;
      const unreadCount = await getNewsUnreadCount();
      if (account !== memory || account.marking > 0) return; // the count is read again once the mark has ended
      if (changes !== account.changes) continue;
      account.countReadAt = steadyNow();
      return set({ unreadCount });
    }
  };

  /** Never fails. */
  const fetchUnreadCount = async ({ force = false } = {}) => {
    const account = memory;
    if (!force && steadyNow() - account.countReadAt < FRESH_MS) return;
    account.counting ??= readCount()
      .catch(() => {}) // the count stays as it is
      .finally(() => {
        account.counting = null;
      });
    await account.counting;
  };

  return {
    fetchUnreadCount,

    /** Marks an article as read, on this phone at once. If that fails on the server, it is unread again. Never throws. */
    async markRead({ id, readAt }: NewsArticle) {
      const { readHere, unreadCount } = get();
      if (readAt || readHere.has(id)) return;
      const account = memory;
      account.marking += 1;
      set({ readHere: new Set([...readHere, id]), unreadCount: Math.max(0, unreadCount - 1) });

      const isMarked = await markNewsRead(id).then(
        () => true,
        () => false,
      );
      if (account !== memory) return;
      account.marking -= 1;
      markCountStale(account);
      if (!isMarked) set({ readHere: new Set([...get().readHere].filter((other) => other !== id)) });
      await fetchUnreadCount({ force: true });
    },

    /**
     * Marks all articles as read; `listed` are those on the screen. Throws and changes nothing if the request fails. If
     * only the answer was lost, it succeeds: the server then counts no unread articles any more.
     */
    async markAllRead(listed: NewsArticle[], signal?: AbortSignal) {
      const account = memory;
      try {
        await markAllNewsRead(signal);
      } catch (error) {
        if (account !== memory || !isOutcomeUnknown(error)) throw error;
        markCountStale(account);
        await fetchUnreadCount({ force: true });
        if (account !== memory || get().unreadCount > 0) throw error;
      }
      if (account !== memory) return;
      markCountStale(account);
      set({ readHere: new Set([...get().readHere, ...listed.map(({ id }) => id)]), unreadCount: 0 });
      await fetchUnreadCount({ force: true });
    },

    /** Empties the store for the next account. Answers that still come for this account are dropped. */
    clear() {
      memory = freshMemory();
      set(NOTHING_READ);
    },
  };
};

/** How many news are unread, and which ones were read on this phone. */
export const useNewsStore = create<NewsState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...NOTHING_READ,
  ...operationsOf({ set, get }),
}));

export const useIsUnread = ({ id, readAt }: NewsArticle): boolean =>
  useNewsStore(({ readHere }) => !readAt && !readHere.has(id));
