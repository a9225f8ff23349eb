import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { connectSocket } from '../api/connectSocket';
import { testSocket } from '../api/testSocket';
import { useAuthStore } from '../session/authStore';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from './testScreen';
import { useServerRecord } from './useServerRecord';

jest.mock('socket.io-client', () => require('../api/testSocket'));

const signIn = (id: string) => useAuthStore.setState({ token: `of ${id}`, profile: { id, role: 'rider', phone: '' } });
const emit = (event: string, payload?: unknown) => act(async () => void testSocket.emit(event, payload));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  signIn('rider-1');
  connectSocket('token');
});

const answerAfter = (ms: number, answer: string) =>
  new Promise<string>((resolve) => setTimeout(() => resolve(answer), ms));

/** Draws a screen with a fare. Each request gets one answer; the last answer is repeated. */
async function openFare(...answers: (() => Promise<string>)[]) {
  return openRecord({}, ...answers);
}

async function openRecord(more: { isOlder?(): boolean }, ...answers: (() => Promise<string>)[]) {
  const read = jest.fn(() => (answers.length > 1 ? answers.shift() : answers[0])?.() ?? Promise.reject());
  const source = {
    subject: 'fare',
    read,
    failure: { title: 'Chưa tải được giá', text: 'Không tải được giá.' },
    events: { 'fare:updated': (event: unknown) => event === 'this one' },
    ...more,
  };
  const { result } = await renderHook(() => useServerRecord<string>(source), { wrapper: OnScreen });
  return { fare: result, read };
}

test('after each sign of a change the record is read again, but only while the screen is in front', async () => {
  const { fare, read } = await openFare(() => answerAfter(100, '12.000 ₫'));
  expect(fare.current).toMatchObject({ value: null, loading: true });
  await later(100);
  expect(fare.current).toMatchObject({ value: '12.000 ₫', loading: false });

  await appIs('background');
  expect(read).toHaveBeenCalledTimes(1);
  await appIs('active');
  expect(read).toHaveBeenCalledTimes(2);
  await emit('connect');
  expect(read).toHaveBeenCalledTimes(3);
  await emit('fare:updated', 'another');
  expect(read).toHaveBeenCalledTimes(3);
  await emit('fare:updated', 'this one');
  expect(read).toHaveBeenCalledTimes(4);
  await leaveScreen();
  await emit('fare:updated', 'this one');
  expect(read).toHaveBeenCalledTimes(4);
  await returnToScreen();
  expect(read).toHaveBeenCalledTimes(5);
});

test.each([
  ['of records that do not tell their order', {}],
  ['of records whose order cannot be told this time', { isOlder: () => false }],
])('a slow answer is shown while the next request runs, but never replaces a newer one: %s', async (_, more) => {
  const { fare } = await openRecord(
    more,
    () => answerAfter(200, 'first'),
    () => answerAfter(300, 'second'),
    () => answerAfter(200, 'third'),
    () => answerAfter(100, 'fourth'),
  );
  await emit('connect');
  await later(200);
  expect(fare.current).toMatchObject({ value: 'first', loading: true });
  await later(100);
  expect(fare.current).toMatchObject({ value: 'second', loading: false });

  await emit('connect');
  await emit('connect');
  await later(100);
  expect(fare.current).toMatchObject({ value: 'fourth', loading: false });
  await later(100);
  expect(fare.current.value).toBe('fourth');
});

test('a failure is reported if nothing is shown yet or the user has asked; the shown value stays', async () => {
  const fail = () => Promise.reject(new Error('odd'));
  const { fare } = await openFare(fail, fail, () => answerAfter(100, '12.000 ₫'), fail);
  await later(10);
  expect(shownAlert()).toMatchObject({ title: 'Chưa tải được giá', message: 'Không tải được giá.' });
  await act(async () => pressAlert('Đóng'));
  await emit('connect');
  await later(10);
  expect(shownAlert()).toBeNull(); // the first failure has been reported

  await act(async () => void fare.current.refresh());
  expect(fare.current).toMatchObject({ loading: true, refreshing: true });
  await later(100);
  expect(fare.current).toMatchObject({ value: '12.000 ₫', loading: false, refreshing: false, error: null });

  await emit('connect');
  await later(1_000);
  expect(shownAlert()).toBeNull();
  expect(fare.current).toMatchObject({ value: '12.000 ₫', error: new Error('odd') });
  await act(() => fare.current.refresh());
  await later(1_000);
  expect(shownAlert()?.message).toBe('Không tải được giá.');
});

test.each([
  ['while the record is read', () => answerAfter(100, 'read')],
  ['after it could not be read', () => Promise.reject(new Error('Status 503'))],
])('a value that was saved %s is shown, and the screen stops loading', async (_when, read) => {
  const source = { subject: 'fare', read };
  const { result } = await renderHook(() => useServerRecord<string>(source), { wrapper: OnScreen });
  await later(10);
  await act(async () => result.current.take('saved'));
  await later(200);
  expect(result.current).toMatchObject({ value: 'saved', loading: false, error: null });
});

const useOrder = ({ subject }: { subject: string }) =>
  useServerRecord<string>({
    subject,
    known: () => `${subject} of ${useAuthStore.getState().profile?.id}`,
    read: () => answerAfter(100, 'read'),
  });

test('after a change of the subject or the account, the value known for it is shown', async () => {
  const { result, rerender } = await renderHook(useOrder, { wrapper: OnScreen, initialProps: { subject: 'order-1' } });
  await later(200);
  expect(result.current.value).toBe('read');
  await rerender({ subject: 'order-2' });
  await later(10);
  expect(result.current.value).toBe('order-2 of rider-1');
  await later(200);
  await act(async () => signIn('rider-2'));
  await later(10);
  expect(result.current.value).toBe('order-2 of rider-2');
});
