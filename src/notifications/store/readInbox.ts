import { extractFormError } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import { withNewFirstPage, withNextPage } from '@/core/screen/listPages';
import { type AppNotification, isInboxExcludedNotification, isNotificationExpired } from './appNotification';
import { asReadHere, type InboxAccess, inboxMemory, isFresh, markInboxStale } from './inboxState';
import { pruneExpiredNotifications } from './notificationExpiry';
import { type NotificationPage, notificationService } from './notificationService';

const PAGE_SIZE = 40;

interface FetchListOptions {
  /** True reads the first page, false the next one. */
  reset?: boolean;
  /** Reads the page even if the list is fresh. */
  force?: boolean;
  onError?: (error: unknown) => void;
}

/**
 * Reads one page, unless another one is being read. The counters are read together with the first page, because old
 * ones would contradict it. Never throws: `onError` gets the error, and the state keeps it.
 */
export const fetchList =
  (store: InboxAccess) =>
  async ({ reset = true, force = false, onError }: FetchListOptions = {}): Promise<void> => {
    const { get, set } = store;
    const memory = inboxMemory;
    pruneExpiredNotifications(store);
    if (get().loading || (reset && !force && isFresh(memory.listReadAt))) return;

    if (reset) void fetchUnreadCount(store)({ force });
    const { items: before, nextCursor } = get();
    memory.listWanted = true;
    set({ loading: true, error: null, listFailed: false });
    try {
      const page = await readPage(reset ? null : nextCursor);
      if (memory !== inboxMemory) return;
      if (reset) {
        memory.listReadAt = steadyNow();
        set({ ...withNewest(page, before, get().items), loading: false });
      } else if (get().nextCursor === nextCursor) set({ ...withNextPage(get().items, page), loading: false });
      else set({ loading: false }); // the first page was reloaded meanwhile; this next page no longer fits
    } catch (error) {
      if (memory !== inboxMemory) return;
      set({ loading: false, error: extractFormError(error, 'Không tải được hộp thư.'), listFailed: true });
      onError?.(error);
    }
  };

/**
 * Reads the list and the counters again after a lost connection or answer, because the server may have newer ones. A
 * failure is not shown.
 */
export async function catchUp(store: InboxAccess): Promise<void> {
  const { get, set } = store;
  const memory = inboxMemory;
  markInboxStale();
  const counted = fetchUnreadCount(store)();
  if (!memory.listWanted) return counted;

  const before = get().items;
  const page = await readPage(null).catch(() => null);
  await counted;
  if (!page || memory !== inboxMemory) return;
  memory.listReadAt = steadyNow();
  const start = withNewest(page, before, get().items);
  set({ ...withNewFirstPage(get(), start), error: null, listFailed: false });
}

/** Reads both counters. Calls that come while a reading runs share it. Never throws. */
export const fetchUnreadCount =
  (store: InboxAccess) =>
  async ({ force = false } = {}): Promise<void> => {
    const memory = inboxMemory;
    if (!force && isFresh(memory.countsReadAt)) return;
    memory.countsReading ??= readCounts(store)
      .catch(() => {}) // the counters stay as they are
      .finally(() => {
        memory.countsReading = null;
      });
    await memory.countsReading;
  };

async function readCounts(store: InboxAccess): Promise<void> {
  const memory = inboxMemory;
  for (;;) {
    pruneExpiredNotifications(store);
    const changes = memory.countChanges;
    const [unreadCount, activityUnreadCount] = await Promise.all([
      notificationService.unreadCount(),
      notificationService.activityUnreadCount(),
    ]);
    if (memory !== inboxMemory) return;
    pruneExpiredNotifications(store);
    if (changes !== memory.countChanges) continue; // the answer may be from before the change
    memory.countsReadAt = steadyNow();
    store.set({ unreadCount, activityUnreadCount });
    return;
  }
}

/** The next page that has something to show, because chats and ride activity may fill whole pages of the server. */
async function readPage(start: string | null): Promise<NotificationPage> {
  const memory = inboxMemory;
  let cursor = start;
  for (;;) {
    const { items, nextCursor } = await notificationService.list(PAGE_SIZE, cursor);
    const shown = items
      .map(asReadHere)
      .filter((item) => !isInboxExcludedNotification(item) && !isNotificationExpired(item));
    const isLast = nextCursor === null || nextCursor === cursor;
    if (shown.length > 0 || isLast || memory !== inboxMemory) {
      return { items: shown, nextCursor: isLast ? null : nextCursor };
    }
    cursor = nextCursor;
  }
}

/**
 * The first page, with the notifications that came or changed while it was being read. `before` is the list from before
 * that.
 */
function withNewest(
  { items: page, nextCursor }: NotificationPage,
  before: AppNotification[],
  now: AppNotification[],
): NotificationPage {
  const listed = new Set([...before, ...page].map(({ id }) => id));
  const changed = now.filter((item) => !before.includes(item));
  const arrived = changed.filter(({ id }) => !listed.has(id));
  return { items: [...arrived, ...page.map((item) => changed.find(({ id }) => id === item.id) ?? item)], nextCursor };
}
