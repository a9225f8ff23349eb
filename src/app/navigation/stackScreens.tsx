import type { ParamListBase, RouteProp } from '@react-navigation/native';
import {
  createNativeStackNavigator,
  type NativeStackNavigationOptions,
  type NativeStackNavigationProp,
} from '@react-navigation/native-stack';
import type { FunctionComponent, ReactElement } from 'react';
import type { AppRoutes } from '@/core/screen/routes';
import { guardedScreen } from '@/ui/controls/guardedScreen';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';

interface PageProps<Routes extends ParamListBase, Name extends keyof Routes> {
  route: RouteProp<Routes, Name>;
  navigation: NativeStackNavigationProp<AppRoutes>;
}

/**
 * How far a page reaches: to the bottom of the window, or to all its edges. There it keeps its content clear of the
 * phone's bars itself. Other pages end at these bars.
 */
type Reach = 'bottom' | 'edges';

/** The screen of one route. */
interface StackScreen<Routes extends ParamListBase, Name extends keyof Routes> {
  // biome-ignore lint/suspicious/noExplicitAny: each screen declares the navigation that it needs
  component: FunctionComponent<{ route: RouteProp<Routes, Name>; navigation: any }> | FunctionComponent<object>;
  reaches?: Reach;
  options?: NativeStackNavigationOptions | ((props: PageProps<Routes, Name>) => NativeStackNavigationOptions);
  /** Routes with different ids get different pages. */
  getId?: (route: { params: Routes[Name] }) => string | undefined;
  listeners?: { focus(): void };
}

/** One screen for each route. The type check reports a route without one. */
export type StackScreens<Routes extends ParamListBase> = { [Name in keyof Routes]: StackScreen<Routes, Name> };

const { Screen } = createNativeStackNavigator<ParamListBase>();

/** The children of a navigator. */
export const screensOf = (screens: object) =>
  Object.entries(screens).map(([name, { reaches, ...screen }]) => (
    <Screen key={name} name={name} layout={pageLayout(reaches)} {...screen} />
  ));

const pageLayout =
  (reaches?: Reach) =>
  ({ children }: { children: ReactElement }) =>
    guardedScreen({
      children:
        reaches === 'edges' ? children : <AdaptiveScreen bottomInset={reaches !== 'bottom'}>{children}</AdaptiveScreen>,
    });
