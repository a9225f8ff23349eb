/*
 * Tests what a user meets on opening a screen: code that loads on demand, and the reports a first
 * screen makes during start-up. The lazy screens get loaders that the test resolves or rejects by
 * hand, which shows when they draw, retry and reuse a loaded component. The start-up test sends
 * layout events to a screen inside a real navigator and compares the sequence of reports.
 */
import { expect, jest, test } from '@jest/globals';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { type ComponentType, StrictMode } from 'react';
import { Text, View } from 'react-native';
import { lazyScreen, lazyScreens } from './lazyScreen';
import { StartupScreenLayout, useStartupScreenLayout } from './startupLayout';

const Greeting = ({ name }: { name: string }) => <Text>Chào {name}</Text>;
const Farewell = () => <Text>Tạm biệt</Text>;

test('a screen is drawn as soon as its code is loaded, and at once after a preload', async () => {
  let arrive = (_: ComponentType<{ name: string }>) => {};
  const load = jest.fn(
    () =>
      new Promise<ComponentType<{ name: string }>>((resolve) => {
        // Hands the resolver out, so the test decides when the code arrives and can look at the
        // empty screen before that.
        arrive = resolve;
      }),
  );
  const Lazy = lazyScreen(load);
  // StrictMode runs the mount effect twice in development. Both runs must share one load, which
  // the call count at the end confirms, together with the preload and the second visit.
  const visit = await render(<Lazy name="An" />, { wrapper: StrictMode });
  expect(screen.queryByText('Chào An')).toBeNull();
  await act(async () => arrive(Greeting));
  expect(screen.getByText('Chào An')).toBeTruthy();
  await visit.unmount();

  await Lazy.preload();
  await render(<Lazy name="Bình" />);
  expect(screen.getByText('Chào Bình')).toBeTruthy();
  expect(load).toHaveBeenCalledTimes(1);
});

test('code that could not be loaded is loaded again, at the visit and until it succeeds', async () => {
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const load = jest.fn(async () => Greeting);
  // The preload uses up the first failure, the visit the second, and the retry after 2,000 ms the
  // third. The retry at 4,000 ms gets the component, so the wait below must not be shorter.
  for (let failures = 0; failures < 3; failures += 1) load.mockRejectedValueOnce(new Error('no connection'));
  const Lazy = lazyScreen(load);
  await Lazy.preload();
  await render(<Lazy name="An" />);
  expect(screen.queryByText('Chào An')).toBeNull();
  await act(async () => void (await jest.advanceTimersByTimeAsync(4_000)));
  expect(screen.getByText('Chào An')).toBeTruthy();
  jest.useRealTimers();
});

test('a screen keeps its component when the stack is drawn again', async () => {
  const file = { Greeting, Farewell };
  const screens = lazyScreens(async () => file);
  // Each property read goes through a proxy. If it made a new component each time, React would see
  // another type and mount the screen again, losing its state.
  expect(screens.Greeting).toBe(screens.Greeting);
  await render(
    <>
      <screens.Greeting name="An" />
      <screens.Farewell />
    </>,
  );
  expect(screen.getByText('Chào An')).toBeTruthy();
  expect(screen.getByText('Tạm biệt')).toBeTruthy();
});

const Stack = createNativeStackNavigator<{ Login: undefined }>();

function FirstScreen({ ready }: { ready: boolean }) {
  return <View testID="first" onLayout={useStartupScreenLayout(ready)} />;
}

test('a first screen reports that it is drawn, until start-up is complete', async () => {
  const reports: (string | null)[] = [];
  const report = (routeKey: string, state: string | null) => {
    // The navigator makes the route key by adding a suffix to the route name, so only its
    // beginning can be checked.
    expect(routeKey).toMatch(/^Login/);
    reports.push(state);
  };
  const app = (isStarting: boolean, ready: boolean) => (
    <StartupScreenLayout value={isStarting ? report : null}>
      <NavigationContainer>
        <Stack.Navigator>
          <Stack.Screen name="Login">{() => <FirstScreen ready={ready} />}</Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>
    </StartupScreenLayout>
  );
  // No real layout happens in the test renderer, so sizes are sent by hand. A height of 0 stands
  // for a screen that is not drawn yet.
  const layOut = (height: number) =>
    fireEvent(screen.getByTestId('first'), 'layout', { nativeEvent: { layout: { width: 360, height } } });

  const { rerender } = await render(app(true, false));
  await layOut(0);
  expect(reports).toEqual([]);
  await layOut(640);
  await rerender(app(true, true));
  // A change of state first withdraws the old report with null and then sends the new one.
  expect(reports).toEqual(['layout', null, 'ready']);
  await layOut(0);
  // `splice(0)` also empties the list, so the next check sees only later reports.
  expect(reports.splice(0)).toEqual(['layout', null, 'ready', null]);

  await layOut(640);
  await rerender(app(false, true));
  // The last null comes from the end of start-up, not from a layout: the screen kept its height of
  // 640.
  expect(reports).toEqual(['ready', null]);
  expect(screen.getByTestId('first').props.onLayout).toBeUndefined();
});
