import type { BottomTabNavigatorProps, createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { createNavigatorFactory, TabRouter, useNavigationBuilder } from '@react-navigation/native';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { RiderTabRoutes } from '@/core/screen/routes';
import { HomeScreen } from '@/rider/home/HomeScreen';
import { RiderBottomMenu } from '@/rider/home/RiderBottomMenu';
import { guardedScreen } from '@/ui/controls/guardedScreen';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';
import { account, notifications, records } from './sharedFeatures';

/** The rider's tabs. The home is often the first screen, so its code is loaded with the tabs. */
export function RiderTabs() {
  return (
    <Navigator screenLayout={guardedScreen} backBehavior="history">
      <Screen name="RiderHome" component={HomeScreen} />
      <Screen
        name="NotificationInbox"
        component={notifications.NotificationInboxScreen}
        initialParams={{ tab: 'news' }}
      />
      <Screen name="RiderHistory" component={records.HistoryScreen} />
      <Screen name="RiderProfile" component={account.ProfileScreen} />
    </Navigator>
  );
}

/**
 * The library's own tabs bring a bar, headers and animations, which would have to be loaded before the home. These have
 * the same state and types. A tab is created on its first visit and then kept.
 */
function Tabs(options: BottomTabNavigatorProps) {
  const { state, descriptors, navigation, render } = useNavigationBuilder(TabRouter, options);
  const shown = state.routes[state.index];
  const [visited, setVisited] = useState<readonly string[]>(() => [shown.key]);
  if (!visited.includes(shown.key)) setVisited([...visited, shown.key]);

  const open = (name: keyof RiderTabRoutes) => {
    const target = state.routes.find((route) => route.name === name)?.key;
    const press = navigation.emit({ type: 'tabPress', target, canPreventDefault: true });
    if (press.defaultPrevented) return;
    navigation.navigate(name, name === 'NotificationInbox' ? { tab: 'news' } : undefined);
  };
  return render(
    <View style={styles.page}>
      <View style={styles.page}>
        {visited.map((key) => (
          <Tab key={key} isShown={key === shown.key}>
            {descriptors[key].render()}
          </Tab>
        ))}
      </View>
      <RiderBottomMenu active={shown.name} onNavigate={open} />
    </View>,
  );
}

const { Navigator, Screen } = createNavigatorFactory(Tabs)() as unknown as ReturnType<
  typeof createBottomTabNavigator<RiderTabRoutes>
>;

/** The other tabs lie below the shown one. `inert` keeps a browser's keyboard focus out of them; phones ignore it. */
function Tab({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const covered = { inert: !isShown };
  return (
    <View
      {...covered}
      aria-hidden={!isShown}
      pointerEvents={isShown ? 'box-none' : 'none'}
      style={[styles.tab, !isShown && styles.covered]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  tab: { ...StyleSheet.absoluteFill, backgroundColor: PAGE_BACKGROUND },
  covered: { zIndex: -1 },
});
