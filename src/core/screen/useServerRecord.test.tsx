import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { testDevice } from '@/platform/testDevice';
import { useAuthStore } from '../session/authStore';
import { later, OnScreen } from './testScreen';
import { useServerRecord } from './useServerRecord';

const signIn = (id: string) => useAuthStore.setState({ token: `of ${id}`, profile: { id, role: 'rider', phone: '' } });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  signIn('rider-1');
});

const answerAfter = (ms: number, answer: string) =>
  new Promise<string>((resolve) => setTimeout(() => resolve(answer), ms));

test.each([
  ['while the record is read', () => answerAfter(100, 'read')],
  ['after it could not be read', () => Promise.reject(new Error('Status 503'))],
])('what was saved %s is shown, and nothing else is waited for', async (_when, read) => {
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

test('another subject and another account begin with what is known of them', async () => {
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
