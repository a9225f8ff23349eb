import { beforeEach, expect, jest, test } from '@jest/globals';
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { testDevice } from '@/platform/testDevice';
import { useEntryInputFocus } from './useEntryInputFocus';

const Stack = createNativeStackNavigator<{ Entry: undefined; Other: undefined }>();
const navigation = createNavigationContainerRef<{ Entry: undefined; Other: undefined }>();
const focused = jest.fn();

function Entry({ enabled, step }: { enabled: boolean; step: string }) {
  const input = useEntryInputFocus(enabled, step);
  return (
    <TextInput
      ref={(instance) => {
        input.current = instance && Object.assign(instance, { focus: () => focused(step) });
      }}
    />
  );
}

const app = (step: string, enabled = true) => (
  <NavigationContainer ref={navigation}>
    <Stack.Navigator>
      <Stack.Screen name="Entry">{() => <Entry enabled={enabled} step={step} />}</Stack.Screen>
      <Stack.Screen name="Other">{() => null}</Stack.Screen>
    </Stack.Navigator>
  </NavigationContainer>
);

beforeEach(() => {
  testDevice.reset();
  focused.mockClear();
});

test('the cursor goes into the input once for each step and each visit', async () => {
  const { rerender } = await render(app('phone'));
  await rerender(app('phone', false));
  await rerender(app('phone'));
  expect(focused.mock.calls).toEqual([['phone']]);

  await rerender(app('otp'));
  expect(focused.mock.calls).toEqual([['phone'], ['otp']]);

  await act(async () => navigation.navigate('Other'));
  await act(async () => navigation.goBack());
  expect(focused).toHaveBeenCalledTimes(3);
});

test('an app in the background waits with it until it is back', async () => {
  testDevice.set('appState', 'background');
  await render(app('phone'));
  expect(focused).not.toHaveBeenCalled();
  await act(async () => testDevice.set('appState', 'active'));
  expect(focused).toHaveBeenCalledTimes(1);
});
