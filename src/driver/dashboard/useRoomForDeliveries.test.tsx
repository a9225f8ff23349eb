import { expect, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { useAuthStore } from '@/core/session/authStore';
import { useRoomForDeliveries } from './useRoomForDeliveries';

const start = async (driverId: string) => {
  useAuthStore.setState({ profile: { id: driverId, role: 'driver', phone: '0907654321' } });
  const { result } = await renderHook(useRoomForDeliveries);
  await act(async () => {});
  return result;
};

test('the home opens with the room that it had last time, so that the online switch stays where it is', async () => {
  const home = await start('an');
  expect(home.current.hasRoom).toBe(true);
  await act(async () => home.current.onKnown(false));
  expect(home.current.hasRoom).toBe(false);

  const next = await start('an');
  expect(next.current.hasRoom).toBe(false);
  await act(async () => next.current.onKnown(true)); // approved meanwhile
  expect((await start('an')).current.hasRoom).toBe(true);
});
