import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { emitRiderReview } from './riderReviewBroadcast';
import { RIDER_REVIEW_EVENT } from './riderReviewModel';
import { aRiderReview } from './testReviews';
import { useRiderReview } from './useRiderReview';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const READ = 'GET /me/rider-review';
const revision = (number: number) => ({ data: aRiderReview({}, { revision: number }) });
const signIn = (token: string, id: string) =>
  useAuthStore.setState({ token, role: 'rider', profile: { id, role: 'rider', phone: '0901234567' } });
const tell = () => act(async () => void testSocket.emit(RIDER_REVIEW_EVENT));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  signIn('token', 'rider-1');
  connectSocket('token');
});

const open = async () => (await renderHook(() => useRiderReview(), { wrapper: OnScreen })).result;

test('after an event the review is read again at once, and an older answer never replaces a newer one', async () => {
  scriptServer({ [READ]: [{ ...revision(1), afterMs: 100 }, revision(3), revision(2)] });
  const reader = await open();
  expect(reader.current).toMatchObject({ view: null, loading: true });
  await tell();
  expect(reader.current).toMatchObject({ view: { revision: 3 }, loading: false });
  await later(200);
  expect(reader.current.view?.revision).toBe(3);

  await act(() => reader.current.refresh());
  expect(reader.current.view?.revision).toBe(3);
});

test('a change made elsewhere is shown at once, and a read from before it is dropped', async () => {
  const server = scriptServer({ [READ]: [revision(1), { ...revision(1), afterMs: 100 }] });
  const reader = await open();
  await later(10);
  await act(async () => void reader.current.refresh());
  const saved = aRiderReview({}, { revision: 5 });
  await act(async () => emitRiderReview({ ...saved, userId: 'rider-2', revision: 9 }));
  await act(async () => emitRiderReview(saved));
  expect(reader.current.view).toEqual(saved);
  await later(200);
  expect(reader.current.view).toEqual(saved);

  await act(async () => emitRiderReview());
  expect(server.calls()).toHaveLength(3);
});

test('after a failed reading the page keeps what it shows; an answer without the review counts as a failure', async () => {
  const server = scriptServer({ [READ]: [revision(1), { data: null }, { ...revision(2), afterMs: 100 }] });
  const reader = await open();
  await later(10);
  await act(() => reader.current.refresh());
  const failure = { view: { revision: 1 }, failed: true, error: 'Chưa tải được thông tin.' };
  expect(reader.current).toMatchObject(failure);

  await act(async () => void reader.current.refresh());
  expect(reader.current).toMatchObject({ failed: true, error: null, loading: true });
  await later(200);
  expect(reader.current).toMatchObject({ failed: false, view: { revision: 2 } });
  await appIs('background');
  await appIs('active');
  expect(server.calls()).toHaveLength(4);
});

test('a screen behind another reads again on return, and nothing of an account is shown to the next', async () => {
  scriptServer({ [READ]: [revision(1), revision(3), 'silent'] });
  const reader = await open();
  await later(10);
  await leaveScreen();
  await act(async () => reader.current.replace(aRiderReview({}, { revision: 2 })));
  expect(reader.current.view?.revision).toBe(2);
  await returnToScreen();
  await later(10);
  expect(reader.current.view?.revision).toBe(3);

  await act(async () => {
    clearAllMemoryReadCaches();
    signIn('other', 'rider-2');
  });
  expect(reader.current).toMatchObject({ view: null, loading: true, failed: false });
});
