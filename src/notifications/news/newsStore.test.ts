/*
 * Runs the real news store and service against a scripted server, to check what the store holds
 * when marks and counts overlap, fail or lose their answer. Answers are scripted by method and
 * path, and some are delayed, so a test starts several operations and then moves the fake clock to
 * let them finish in a chosen order.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { getNewsPage, type NewsArticle } from './newsService';
import { useNewsStore } from './newsStore';

const COUNT = 'GET /platform/news/unread-count';
const PAGE = 'GET /platform/news';
const READ_A1 = 'POST /platform/news/a1/read';
const READ_ALL = 'POST /platform/news/read-all';
const READ_AT = '2026-03-02T05:00:00.000Z';

const anArticle = (id: string): NewsArticle => ({
  id,
  title: `Tin ${id}`,
  summary: null,
  content: '',
  imageUrl: null,
  publishedAt: READ_AT,
  readAt: null,
});
const count = (unread: unknown, afterMs = 0): ScriptedAnswer => ({ data: { count: unread }, afterMs });
const news = () => useNewsStore.getState();
/**
 * The async form lets promise callbacks run between timers, which a request needs if it starts
 * when an earlier answer arrives.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  jest.useFakeTimers();
  clearAllMemoryReadCaches();
});
// The store outlives a test. `clear()` also replaces its account memory, so a late answer can't
// change the next test.
afterEach(() => {
  news().clear();
  jest.useRealTimers();
});

test('an article that is opened twice is marked once, and a count from before the mark is never shown', async () => {
  const server = scriptServer({ [COUNT]: count(5), [READ_A1]: { data: { readAt: READ_AT }, afterMs: 300 } });
  await news().fetchUnreadCount();
  const shown: number[] = [];
  const stopWatching = useNewsStore.subscribe(({ unreadCount }) => shown.push(unreadCount));

  server.answer(COUNT, count(5, 100), count(5, 400), count(4)); // the first two were counted before the mark
  // This answer comes at 100 ms, while the mark is open until 300 ms, so `readCount` drops it.
  const counting = news().fetchUnreadCount({ force: true });
  void news().markRead(anArticle('a1'));
  void news().markRead(anArticle('a1'));
  await later(150);
  await counting;
  // Asked at 150 ms and answered at 550 ms. The mark ended in between and raised `changes` from 0
  // to 1, so `readCount` asks once more and shows the 4.
  void news().fetchUnreadCount({ force: true });
  await later(1_000);
  stopWatching();
  expect(new Set(shown)).toEqual(new Set([4]));
  expect(server.calls().filter((call) => call === READ_A1)).toHaveLength(1);

  await news().markRead(anArticle('a1'));
  await news().markRead({ ...anArticle('a2'), readAt: READ_AT });
  expect(server.calls().filter((call) => call.startsWith('POST'))).toHaveLength(1);
});

test('an article that could not be marked on the server is unread again, and can be marked again', async () => {
  const server = scriptServer({ [COUNT]: count(2), [READ_A1]: ['lost', { data: { readAt: READ_AT } }] });
  await news().fetchUnreadCount();
  const marking = news().markRead(anArticle('a1'));
  // Checked before the await: `markRead` changes the state before its request is answered.
  expect([news().readHere.has('a1'), news().unreadCount]).toEqual([true, 1]);
  await marking;
  // The 2 comes from reading the count again; the store doesn't add the 1 back itself.
  expect([news().readHere.has('a1'), news().unreadCount]).toEqual([false, 2]);
  server.answer(COUNT, count(1));
  await news().markRead(anArticle('a1'));
  expect([news().readHere.has('a1'), news().unreadCount]).toEqual([true, 1]);
});

test('"mark all" changes nothing if it fails; otherwise the listed articles are read, and newer ones are counted', async () => {
  const server = scriptServer({ [COUNT]: count(2), [READ_ALL]: [{ status: 500 }, {}] });
  await news().fetchUnreadCount();
  const listed = [anArticle('a1'), anArticle('a2')];
  await expect(news().markAllRead(listed)).rejects.toThrow();
  // An empty set spreads to nothing, so `[2]` means that no id was added and the count stayed.
  expect([...news().readHere, news().unreadCount]).toEqual([2]);
  server.answer(COUNT, count(1));
  await news().markAllRead(listed);
  // The store sets the count to 0 first; the 1 is the server's new count.
  expect([...news().readHere, news().unreadCount]).toEqual(['a1', 'a2', 1]);

  server.answer(READ_ALL, 'lost');
  server.answer(COUNT, count(0)); // only the answer was lost
  // With the answer lost, the store reads the count: 0 shows that the marks arrived, while a
  // higher count would make this throw.
  await news().markAllRead([anArticle('a3')]);
  expect([news().readHere.has('a3'), news().unreadCount]).toEqual([true, 0]);
});

test('answers for one account change nothing for the next', async () => {
  const server = scriptServer({ [COUNT]: count(7, 200), [READ_A1]: { data: {}, afterMs: 200 } });
  void news().fetchUnreadCount();
  void news().markRead(anArticle('a1'));
  news().clear();
  server.answer(COUNT, count(3));
  await news().fetchUnreadCount();
  await later(1_000);
  expect(news().unreadCount).toBe(3);
  // One count for each account: the old mark, ending after `clear()`, must not ask for another.
  expect(server.calls().filter((call) => call === COUNT)).toHaveLength(2);
});

test('broken rows are left out, broken fields are left empty, and an answer without a list is a failure', async () => {
  scriptServer({
    [PAGE]: [
      { data: { items: [null, { title: 'no id' }, { id: 'a1', title: 7, createdAt: READ_AT }], nextCursor: 5 } },
      { data: '' },
    ],
  });
  // Without `startsAt`, `publishedAt` is taken from `createdAt`, so the row still matches
  // `anArticle('a1')` except for its title.
  expect(await getNewsPage()).toEqual({ items: [{ ...anArticle('a1'), title: '' }], nextCursor: null });
  await expect(getNewsPage()).rejects.toThrow();
});
