import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import type { RiderRoutes } from '@/core/screen/routes';
import { later } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { RiderTabs } from './RiderTabs';

jest.mock('@/rider/home/HomeScreen', () => ({ HomeScreen: () => null }));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => {
  jest.useRealTimers();
});

test("the phone's back button leads from the inbox to the home, and from there out of the app", async () => {
  const none = { data: { items: [], count: 0, nextCursor: null } };
  scriptServer({
    'GET /notifications/': none,
    'GET /notifications/unread-count': none,
    'GET /notifications/activity-unread-count': none,
    'GET /platform/news': none,
    'GET /platform/news/unread-count': none,
  });
  useAuthStore.setState({ token: 'token', role: 'rider' });
  const navigation = createNavigationContainerRef<RiderRoutes>();
  const { Navigator, Screen } = createNativeStackNavigator<RiderRoutes>();
  await render(
    <NavigationContainer ref={navigation}>
      <Navigator screenOptions={{ headerShown: false }}>
        <Screen name="RiderTabs" component={RiderTabs} />
      </Navigator>
    </NavigationContainer>,
  );
  await act(async () => navigation.navigate('RiderTabs', { screen: 'NotificationInbox' }));
  await later(1_000);

  await act(async () => void testDevice.send('hardwareBack'));
  expect(navigation.getCurrentRoute()?.name).toBe('RiderHome');
  expect(navigation.canGoBack()).toBe(false);
});
