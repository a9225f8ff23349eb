import { type BottomTabBarProps, createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { useIsFocused } from '@react-navigation/native';
import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { lazyScreens } from '@/core/screen/lazyScreen';
import type { RiderTabRoutes } from '@/core/screen/routes';
import { HomeScreen } from '@/rider/home/HomeScreen';
import { RiderBottomMenu } from '@/rider/home/RiderBottomMenu';
import { useRiderNavigationUiStore } from '@/rider/home/riderNavigationUiStore';
import { guardedScreen } from '@/ui/controls/FailedPage';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';

const { Navigator, Screen } = createBottomTabNavigator<RiderTabRoutes>();

const notifications = lazyScreens(() => import('@/notifications/screens'));
const interim = lazyScreens(() => import('../interim/accountPages'));

/** What a rider can always go to. The home is often the first screen, so its code comes with the tabs. */
export function RiderTabs() {
  return (
    <Navigator
      screenLayout={({ children }) => <TabScreen>{guardedScreen({ children })}</TabScreen>}
      screenOptions={{ headerShown: false, sceneStyle: { backgroundColor: PAGE_BACKGROUND } }}
      backBehavior="history"
      detachInactiveScreens={false}
      tabBar={(bar) => <TabBar {...bar} />}
    >
      <Screen name="RiderHome" component={HomeScreen} />
      <Screen
        name="NotificationInbox"
        component={notifications.NotificationInboxScreen}
        initialParams={{ tab: 'news' }}
      />
      <Screen name="RiderProfile" component={interim.RiderAccountPage} />
    </Navigator>
  );
}

/** The other tabs stay below the shown one: the keys of a browser may not lead there. Phones know nothing of `inert`. */
function TabScreen({ children }: { children: ReactElement }) {
  const covered = { inert: !useIsFocused() };
  return (
    <View {...covered} style={styles.screen}>
      {children}
    </View>
  );
}

function TabBar({ state, navigation }: BottomTabBarProps) {
  const homeHasMenu = useRiderNavigationUiStore((ui) => ui.homeBottomMenuVisible);
  const shown = state.routes[state.index].name;
  if (shown === 'RiderHome' && !homeHasMenu) return null;

  const open = (name: keyof RiderTabRoutes) => {
    const target = state.routes.find((route) => route.name === name)?.key;
    const press = navigation.emit({ type: 'tabPress', target, canPreventDefault: true });
    if (press.defaultPrevented) return;
    navigation.navigate(name, name === 'NotificationInbox' ? { tab: 'news' } : undefined);
  };
  return <RiderBottomMenu active={shown} onNavigate={open} />;
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
