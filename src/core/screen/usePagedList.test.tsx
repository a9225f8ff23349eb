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

/** Draws a list of the rides "abc…". The server gives two at a time, beginning after the ride that the cursor names. */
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

test('on return to the screen, all the shown pages are read again', async () => {
  const { server, readPage, list, shown, reachEnd } = await openRides('abcdefg');
  expect([shown(), list.current.wasRead, list.current.reading]).toEqual(['', false, 'start']);
  await later(ANSWER_MS);
  expect([shown(), list.current.wasRead, list.current.reading]).toEqual(['ab', true, null]);
  await reachEnd();
  await reachEnd(); // the list reports its end again, because the spinner has made it longer
  expect(list.current.reading).toBe('more');
  await later(ANSWER_MS);
  expect(shown()).toBe('abcd');

  await leaveScreen();
  server.rides = 'nabdefg';
  await returnToScreen();
  expect(shown()).toBe('abcd');
  await later(3 * ANSWER_MS);
  expect(shown()).toBe('nabd');
  expect(readPage).toHaveBeenCalledTimes(4);

  await act(async () => list.current.remove('b'));
  await later(ANSWER_MS);
  expect(shown()).toBe('nad');
  expect(readPage).toHaveBeenCalledTimes(4);
});

test('the next page can be read while the first page is being read again, and leaves no gap', async () => {
  const { server, list, shown, reachEnd } = await openRides('abcdefg');
  await later(ANSWER_MS);
  server.rides = 'nabcdefg';
  await act(async () => void list.current.readAgain());
  await later(ANSWER_MS / 2);
  await reachEnd();
  await later(ANSWER_MS / 2);
  expect(shown()).toBe('na');
  await later(ANSWER_MS / 2);
  expect(shown()).toBe('na'); // "cd" does not follow it
  await reachEnd();
  await later(ANSWER_MS);
  expect(shown()).toBe('nabc');

  server.rides = 'mnabcdefg';
  await act(async () => void list.current.readAgain());
  server.answerMs = ANSWER_MS / 4;
  await reachEnd(); // answered before the first page
  await later(ANSWER_MS / 4);
  expect(shown()).toBe('nabcde');
  await later(2 * ANSWER_MS);
  expect([shown(), list.current.reading]).toEqual(['mnabcd', null]);
});

test('after a refresh by the user, the list begins with its first page again', async () => {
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

test('if the next page fails, one alert tells so, and only a press tries again', async () => {
  const { server, readPage, list, shown, reachEnd } = await openRides('abc');
  await later(ANSWER_MS);
  server.isDown = true;
  await reachEnd();
  await later(ANSWER_MS);
  expect(shownAlert()).toMatchObject({ title: 'Chuyến đi', message: 'Chưa tải thêm được.' });
  await act(async () => pressAlert('Đóng'));
  expect([shown(), list.current.failed, list.current.failure]).toEqual(['ab', 'more', 'Chưa tải thêm được.']);
  await reachEnd(); // the list reports its end again, because the notice has made it longer
  expect(readPage).toHaveBeenCalledTimes(2);

  server.isDown = false;
  await act(async () => void list.current.loadMore());
  await later(ANSWER_MS);
  expect([shown(), list.current.failed, list.current.hasMore]).toEqual(['abc', null, false]);
});

test('an item that the user has just added stays on top, although a running request does not have it yet', async () => {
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
