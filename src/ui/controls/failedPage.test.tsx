/*
 * Checks what is left of the app when a component throws while rendering. `Part` throws for each
 * name in `broken`, so a test breaks or repairs a component by changing that list and then causing
 * another render. One test goes through the failure page of a screen with its retry and back
 * buttons, the other through `GuardedHosts`, which recovers without a press.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { GuardedHosts } from './ErrorBoundary';
import { guardedScreen } from './guardedScreen';

const Stack = createNativeStackNavigator<{ Home: undefined; Trip: undefined }>();
/**
 * Lets the test navigate from outside the tree, as a broken screen cannot offer a button of its
 * own.
 */
const navigation = createNavigationContainerRef<{ Home: undefined; Trip: undefined }>();
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

/** The parts that fail to render, as they would with an unexpected value in a record. */
let broken: string[];
/**
 * Reads `broken` during each render, so a repair shows only after a retry.
 */
const Part = ({ name }: { name: string }) => {
  if (broken.includes(name)) throw new TypeError(`${name}.trim is not a function`);
  return <Text>{name}</Text>;
};

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'error').mockImplementation(() => {}); // React logs each failure there
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a screen that fails to render can be retried or left, and the screen below it still works', async () => {
  broken = ['Home', 'Trip'];
  await render(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator screenLayout={guardedScreen}>
        <Stack.Screen name="Home">{() => <Part name="Home" />}</Stack.Screen>
        <Stack.Screen name="Trip">{() => <Part name="Trip" />}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  expect(screen.queryByRole('button', { name: 'Quay lại' })).toBeNull(); // the first screen has no way back
  // `Home` is still broken, so this retry fails too. The page must remain, without the raw error
  // message.
  await press('Thử lại');
  expect(screen.queryByText(/trim/)).toBeNull();
  broken = ['Trip'];
  await press('Thử lại');
  expect(screen.getByText('Home')).toBeTruthy();

  await act(async () => navigation.navigate('Trip'));
  expect(screen.queryByText('Home')).toBeNull();
  // `Trip` is still broken here: leaving it must work without a successful retry.
  await press('Quay lại');
  expect(screen.getByText('Home')).toBeTruthy();
});

test('if a component beside the screens fails to render, only that one disappears, and only for a moment', async () => {
  broken = ['Notices'];
  const app = (
    <>
      <Part name="Home" />
      <GuardedHosts>
        <Part name="Notices" />
      </GuardedHosts>
    </>
  );
  await render(app);
  expect(screen.getByText('Home')).toBeTruthy();
  // Nobody presses anything after the repair; the component has to return within the five seconds
  // that follow.
  broken = [];
  await act(async () => void (await jest.advanceTimersByTimeAsync(5_000)));
  expect(screen.getByText('Notices')).toBeTruthy();
});
