import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { useAuthStore } from '../session/authStore';
import { later, leaveScreen, OnScreen, returnToScreen } from './testScreen';
import { usePagedList } from './usePagedList';

const PAGE_SIZE = 2;
const ANSWER_MS = 100;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token' });
});

/** The rides "abc…" on a screen. The server gives two at a time, after the one that the cursor names. */
async function openRides(rides: string) {
  const server = { rides, isDown: false, answerMs: ANSWER_MS };
  const readPage = jest.fn(async (cursor: string | undefined) => {
    await new Promise((resolve) => setTimeout(resolve, server.answerMs));
    if (server.isDown) throw new Error('odd');
    const start = cursor ? server.rides.indexOf(cursor) + 1 : 0;
    const items = [...server.rides.slice(start, start + PAGE_SIZE)].map((id) => ({ id }));
    return { items, nextCursor: start + PAGE_SIZE < server.rides.length ? (items.at(-1)?.id ?? null) : null };
  });
  const source = {
    subject: 'rides',
    readPage,
    failureText: 'Chưa tải được.',
    nextPageFailureText: 'Chưa tải thêm được.',
    alertTitle: 'Chuyến đi',
  };
  const { result: list } = await renderHook(() => usePagedList(source), { wrapper: OnScreen });
  const shown = () => list.current.items.map(({ id }) => id).join('');
  const reachEnd = () => act(async () => list.current.onEndReached());
  return { server, readPage, list, shown, reachEnd };
}

test('a return brings the list up to date, and keeps the place of a user who has read on', async () => {
  const { server, readPage, list, shown, reachEnd } = await openRides('abcdefg');
  expect([shown(), list.current.wasRead, list.current.reading]).toEqual(['', false, 'start']);
  await later(ANSWER_MS);
  expect([shown(), list.current.wasRead, list.current.reading]).toEqual(['ab', true, null]);
  await reachEnd();
  await reachEnd(); // the list has grown by its spinner
  expect(list.current.reading).toBe('more');
  await later(ANSWER_MS);
  expect(shown()).toBe('abcd');

  await leaveScreen();
  server.rides = 'nabdefg';
  await returnToScreen();
  expect(shown()).toBe('abcd');
  await later(3 * ANSWER_MS);
  expect(shown()).toBe('nabcd'); // below the first page nothing is read anew
  expect(readPage).toHaveBeenCalledTimes(3);

  await act(async () => list.current.remove('b'));
  await later(ANSWER_MS);
  expect(shown()).toBe('nacd');
  expect(readPage).toHaveBeenCalledTimes(3);
});

test('whoever reaches the end while the list is read anew can read on, without a gap', async () => {
  const { server, list, shown, reachEnd } = await openRides('abcdefg');
  await later(ANSWER_MS);
  server.rides = 'nabcdefg';
  await act(async () => void list.current.readAgain());
  await later(ANSWER_MS / 2);
  await reachEnd();
  await later(ANSWER_MS / 2);
  expect(shown()).toBe('nab');
  await later(ANSWER_MS / 2);
  expect(shown()).toBe('nabcd');

  server.rides = 'mnabcdefg';
  await act(async () => void list.current.readAgain());
  server.answerMs = ANSWER_MS / 4;
  await reachEnd(); // answered before the first page
  await later(ANSWER_MS / 4);
  expect(shown()).toBe('nabcdef');
  await later(2 * ANSWER_MS);
  expect([shown(), list.current.reading]).toEqual(['mnabcdef', null]);
});

test('a refresh that the user asks for begins the list anew: rows further down may have changed', async () => {
  const { server, list, shown, reachEnd } = await openRides('abcdefg');
  await later(ANSWER_MS);
  await reachEnd();
  await later(ANSWER_MS);
  expect(shown()).toBe('abcd');
  server.rides = 'abcefg';
  await act(async () => void list.current.refresh());
  await later(ANSWER_MS);
  expect(shown()).toBe('ab');
  await reachEnd();
  await later(ANSWER_MS);
  expect(shown()).toBe('abce');
});

test('a next page that fails is told once, and asked for again by a press alone', async () => {
  const { server, readPage, list, shown, reachEnd } = await openRides('abc');
  await later(ANSWER_MS);
  server.isDown = true;
  await reachEnd();
  await later(ANSWER_MS);
  expect(shownAlert()).toMatchObject({ title: 'Chuyến đi', message: 'Chưa tải thêm được.' });
  await act(async () => pressAlert('Đóng'));
  expect([shown(), list.current.failed, list.current.failure]).toEqual(['ab', 'more', 'Chưa tải thêm được.']);
  await reachEnd(); // the list has grown by the notice
  expect(readPage).toHaveBeenCalledTimes(2);

  server.isDown = false;
  await act(async () => void list.current.loadMore());
  await later(ANSWER_MS);
  expect([shown(), list.current.failed, list.current.hasMore]).toEqual(['abc', null, false]);
});

test('what the user has just added stays on top of a list that did not know it yet', async () => {
  const { server, list, shown } = await openRides('ab');
  await later(ANSWER_MS / 2);
  await act(async () => {
    list.current.add({ id: 'n' });
    server.rides = 'nab';
  });
  expect(shown()).toBe('n');
  await later(2 * ANSWER_MS);
  expect(shown()).toBe('na');
});
