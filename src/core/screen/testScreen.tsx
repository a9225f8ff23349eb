// What tests of screens share, and tests of the hooks that screens call.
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
/** What navigates from outside the screens works in tests, too. */
const navigation = rootNavigationRef as unknown as NavigationContainerRefWithCurrent<TestRoutes>;

/** Puts what a test draws on a screen, from which it can leave: `renderHook(() => useFare(), { wrapper: OnScreen })`. */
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
 * Opens a real screen under its route. Of the screens that it `leadsTo`, the test sees the route's name; those that it
 * `opens` are real, too.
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

/** With which parameters the shown route was opened. */
export const shownParams = () => navigation.getCurrentRoute()?.params;

/** Lets time pass, after `jest.useFakeTimers()`. */
export const later = (ms: number) => act(async () => void (await jest.advanceTimersByTimeAsync(ms)));

/** Presses a button, and gives what follows a moment. A press that sets off something longer goes on by itself. */
export async function press(name: string | RegExp) {
  const { onClick } = screen.getByRole('button', { name }).props;
  await act(async () => void onClick({}));
  await later(100);
}

/** Sends the app into the background, or back. */
export const appIs = (state: AppStateName) => act(async () => testDevice.set('appState', state));
