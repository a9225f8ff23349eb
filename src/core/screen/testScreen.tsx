// Shared by the tests of screens, and of the hooks that screens call.
import { jest } from '@jest/globals';
import { NavigationContainer, type NavigationContainerRefWithCurrent } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { ComponentType, ReactNode } from 'react';
import { Text } from 'react-native';
import type { AppStateName } from '@/platform/appState';
import { testDevice } from '@/platform/testDevice';
import { rootNavigationRef } from './rootNavigation';
import type { AppRoutes } from './routes';

type TestRoutes = Record<string, object | undefined>;

const { Navigator, Screen } = createNativeStackNavigator<TestRoutes>();
/** The app's own ref, so that code outside the screens can navigate in tests, too. */
const navigation = rootNavigationRef as unknown as NavigationContainerRefWithCurrent<TestRoutes>;

/** Draws its children on a screen that the test can leave: `renderHook(() => useFare(), { wrapper: OnScreen })`. */
export function OnScreen({ children }: { children?: ReactNode }) {
  return (
    <NavigationContainer ref={navigation}>
      <Navigator screenOptions={{ headerShown: false }}>
        <Screen name="Tested">{() => children}</Screen>
        <Screen name="Other">{() => null}</Screen>
      </Navigator>
    </NavigationContainer>
  );
}

export const leaveScreen = () => act(async () => navigation.navigate('Other'));
export const returnToScreen = () => act(async () => navigation.goBack());

interface Around<Name extends keyof AppRoutes> {
  params?: AppRoutes[Name];
  leadsTo?: (keyof AppRoutes & string)[];
  opens?: Partial<Record<keyof AppRoutes, ComponentType<never>>>;
}

/**
 * Opens a real screen under its route. The screens in `leadsTo` show only the name of their route; those in `opens` are
 * real, too.
 */
export async function openScreen<Name extends keyof AppRoutes & string>(
  name: Name,
  screen: ComponentType<never>,
  { params, leadsTo = [], opens = {} }: Around<Name> = {},
) {
  await render(
    <NavigationContainer ref={navigation}>
      <Navigator initialRouteName={name} screenOptions={{ headerShown: false }}>
        <Screen name={name} component={screen as ComponentType<object>} initialParams={params} />
        {leadsTo.map((next) => (
          <Screen key={next} name={next}>
            {() => <Text>{next}</Text>}
          </Screen>
        ))}
        {Object.entries(opens).map(([next, component]) => (
          <Screen key={next} name={next} component={component as ComponentType<object>} />
        ))}
      </Navigator>
    </NavigationContainer>,
  );
}

/** Presses the phone's back button while a dialog is open: the dialog gets the press, not the screen. */
export const pressBackInDialog = () =>
  fireEvent(screen.container.queryAll(({ type }) => type === 'Modal')[0], 'requestClose');

/** The parameters of the shown route. */
export const shownParams = () => navigation.getCurrentRoute()?.params;

/** Lets time pass, after `jest.useFakeTimers()`. */
export const later = (ms: number) => act(async () => void (await jest.advanceTimersByTimeAsync(ms)));

/** Presses a button and waits 100 ms. Longer work of the press is still running then. */
export async function press(name: string | RegExp) {
  const { onClick } = screen.getByRole('button', { name }).props;
  await act(async () => void onClick({}));
  await later(100);
}

/** Confirms a swipe button as a screen reader does. */
export async function swipe(name: string) {
  const thumb = screen.getByRole('button', { name });
  await fireEvent(thumb.parent ?? thumb, 'layout', { nativeEvent: { layout: { width: 300, height: 56 } } });
  await fireEvent(thumb, 'click', { nativeEvent: {} });
  await later(0);
}

/** Sends the app into the background, or back. */
export const appIs = (state: AppStateName) => act(async () => testDevice.set('appState', state));
