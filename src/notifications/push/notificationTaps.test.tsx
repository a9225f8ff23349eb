/*
 * Follows a notification from its arrival or tap to the result: the screen on top, the relay offer
 * calls, the alert, or the decision to show it. Taps go either through the fake device, as on a
 * phone, or straight to handleRelayResponse where the test needs a certain action or moment. A
 * small navigator stands in for the rider app, and its navigation callbacks open a tap that had to
 * wait for the screens.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { useVoiceCallStore } from '@/chat/calls/voiceCallStore';
import { setActiveChatFocus } from '@/chat/conversations/activeChatFocus';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { fillHooks } from '@/core/hooks';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { decideForeground, type NotificationResponse } from '@/platform/notifications';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { useNotificationPrefsStore } from '../preferences/notificationPrefsStore';
import { handleNotification } from './foregroundPresentation';
import { flushPendingNotificationDestination } from './notificationNavigation';
import { handleRelayResponse } from './notificationResponses';
import { registerRelayPushNotifications } from './pushRegistration';

const { Navigator, Screen } = createNativeStackNavigator();
const Tabs = createBottomTabNavigator();

/**
 * Prints the route name and its parameters, so that onTop can tell from the text which screen was
 * really rendered.
 */
const Shown = ({ route }: { route: { name: string; params?: object } }) => (
  <Text>{`${route.name} ${JSON.stringify(route.params ?? {})}`}</Text>
);
const RiderTabs = () => (
  <Tabs.Navigator screenOptions={{ headerShown: false }}>
    <Tabs.Screen name="RiderHome" component={Shown} />
    <Tabs.Screen name="NotificationInbox" component={Shown} />
  </Tabs.Navigator>
);

/** The signed-in screens of a rider whose build has chats and rides, and neither wallet nor history. */
const RiderApp = () => (
  <NavigationContainer
    ref={rootNavigationRef}
    onReady={flushPendingNotificationDestination}
    onStateChange={flushPendingNotificationDestination}
  >
    <Navigator screenOptions={{ headerShown: false }}>
      <Screen name="RiderTabs" component={RiderTabs} />
      <Screen name="ChatThread" component={Shown} />
      <Screen name="RiderTripDetails" component={Shown} />
    </Navigator>
  </NavigationContainer>
);

const signIn = (role: 'rider' | 'driver', id = 'an', token = `token of ${id}`) =>
  useAuthStore.setState({ token, role, profile: { id, role, phone: '0901234567' } });

/**
 * Every push needs an id of its own: handled ids are remembered across the tests of this file, and
 * a repeated one would be ignored.
 */
let count = 0;
const aPush = (data: object) => {
  count += 1;
  return { id: `push-${count}`, title: 'T', body: 'B', data: { ...data } };
};
const aTap = (data: object, action = 'default'): NotificationResponse => ({ notification: aPush(data), action });

/** Sends a push and taps it. Returns the screen that is shown then. */
async function tap(data: object) {
  const push = aPush(data);
  testDevice.set('appState', 'background');
  testDevice.send('notification', push);
  testDevice.set('appState', 'active');
  await act(async () => testDevice.send('notificationTap', { id: push.id }));
  return onTop();
}

/**
 * Checks both sides: the navigation state names the focused route, and its text must also be on
 * the screen.
 */
function onTop() {
  const { name, params } = rootNavigationRef.getCurrentRoute() ?? {};
  expect(screen.getAllByText(`${name} ${JSON.stringify(params ?? {})}`).length).toBeGreaterThan(0);
  return [name, params];
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => void jest.useRealTimers());

test('a tap opens what the notification is about, whether it started the app, brought it back or found it open', async () => {
  signIn('rider');
  const chat = { notificationType: 'CHAT_MESSAGE', rideId: 'r1', peerName: 'Hùng' };
  testDevice.set('launchResponse', aTap(chat));
  // No navigator exists yet, so the tap is kept as pending, and onReady opens it after the render
  // below.
  await registerRelayPushNotifications(); // before there are any screens
  await render(<RiderApp />);
  expect(onTop()).toEqual(['ChatThread', { rideId: 'r1', peerName: 'Hùng' }]);

  expect(await tap({ rideId: 'r2', status: 'ARRIVED' })).toEqual(['RiderTripDetails', { rideId: 'r2' }]);
  expect(await tap({ screen: 'News' })).toEqual(['NotificationInbox', { tab: 'news' }]);
  // The chat and the trip had been opened above the tabs. Going to the inbox with pop removes
  // both, so one root route is left instead of a second set of tabs.
  expect(rootNavigationRef.getRootState()?.routes).toHaveLength(1); // back to the tabs that were there

  // None of these leads to a screen that RiderApp has, so each ends in the notifications tab.
  const missing = [{ screen: 'RiderWallet' }, { supportTicketId: 't1' }, { rideId: 'r1', status: 'COMPLETED' }, {}];
  for (const data of missing) expect(await tap(data)).toEqual(['NotificationInbox', { tab: 'notifications' }]);
});

test('a tap that came before the screens is opened later, also with a renewed token, but not for another account', async () => {
  signIn('rider');
  await handleRelayResponse(aTap({ rideId: 'r1' }));
  // The pending tap is tied to the account and not to the token, so it survives this renewal.
  signIn('rider', 'an', 'renewed');
  const { unmount } = await render(<RiderApp />);
  expect(onTop()).toEqual(['RiderTripDetails', { rideId: 'r1' }]);
  // Without the screens of the first render gone, the next tap would open at once instead of
  // waiting.
  await unmount();

  await handleRelayResponse(aTap({ rideId: 'r1' }));
  signIn('rider', 'binh');
  await render(<RiderApp />);
  expect(onTop()).toEqual(['RiderHome', undefined]);
  // The screens are still mounted here, so only the missing account keeps the tap from opening the
  // ride.
  useAuthStore.setState({ token: null });
  await act(() => handleRelayResponse(aTap({ rideId: 'r1' })));
  expect(onTop()).toEqual(['RiderHome', undefined]);
});

const ACCEPT = 'POST /offers/o1/accept';

// Each row gives the button, the answer to the accept request, the expected calls of the relay
// hooks and the expected alert titles. A lost answer leaves it open whether the ride was accepted,
// so the ride is restored; a 404 leads to a sync of the offers. In the skip row the scripted
// answer is never used, as skipping goes through the hook.
test.each<[string, string, ScriptedAnswer, string[], string[]]>([
  ['accepted', 'relay_accept', { data: aRide({ id: 'r1', driverId: 'an' }) }, ['restore'], []],
  ['no longer available', 'relay_accept', { status: 404 }, ['sync'], ['Chuyến không còn khả dụng']],
  ['accepted without an answer', 'relay_accept', 'lost', ['restore'], ['Chưa xác nhận']],
  ['skipped', 'relay_skip', 'lost', ['skip r1 o1', 'clear r1'], []],
])('a relay offer answered from the notification: %s', async (_, action, answer, calls, alerts) => {
  signIn('driver');
  const called: string[] = [];
  // Returns a promise because the code under test chains catch to restoreRide and sync.
  const note = async (call: string) => void called.push(call);
  fillHooks({
    relayOffer: {
      skip: (rideId, offerId) => note(`skip ${rideId} ${offerId}`),
      clear: (rideId) => void note(`clear ${rideId}`),
      restoreRide: () => note('restore'),
      sync: () => note('sync'),
    },
  });
  const server = scriptServer({ [ACCEPT]: answer });
  const response = aTap({ type: 'RELAY_OFFER', rideId: 'r1', offerId: 'o1' }, action);
  testDevice.send('notification', response.notification);
  // A start by the button delivers it twice.
  await Promise.all([handleRelayResponse(response), handleRelayResponse(response)]);

  expect(called).toEqual(calls);
  // The id is marked as handled before the first await, so the second delivery returns early and
  // the offer is accepted only once.
  expect(server.calls().filter((call) => call === ACCEPT)).toHaveLength(action === 'relay_accept' ? 1 : 0);
  expect(testDevice.send('shownNotifications')[0]).not.toContainEqual(response.notification);
  // The alert is queued without being awaited by the handler, so it needs this step to appear.
  await jest.advanceTimersByTimeAsync(0);
  expect([shownAlert()?.title].filter(Boolean)).toEqual(alerts);
  // Closes the alert and gives the queue time to finish, so that it does not reach into the next
  // row.
  if (shownAlert()) pressAlert('Đóng');
  await jest.advanceTimersByTimeAsync(500);
});

test('in an app without relay offers, the button answers nothing and opens the ride', async () => {
  signIn('rider');
  // With no relay hooks, any action takes the path of a plain tap, so even the skip button opens
  // the ride.
  fillHooks({ relayOffer: null });
  const server = scriptServer({});
  await render(<RiderApp />);
  await act(() => handleRelayResponse(aTap({ type: 'RELAY_OFFER', rideId: 'r1', offerId: 'o1' }, 'relay_skip')));
  expect(onTop()).toEqual(['RiderTripDetails', { rideId: 'r1' }]);
  expect(server.calls()).toEqual([]);
});

test('the open app shows a notification only if no screen already says the same', () => {
  decideForeground(handleNotification);
  const isShown = (data: object) => testDevice.send('notification', aPush(data))[0];
  const message = { notificationType: 'CHAT_MESSAGE', conversationId: 'c1' };
  setActiveChatFocus('c1');
  // The decision reads only the id of the current call, so the rest of the call can be left out.
  useVoiceCallStore.setState({ call: { id: 'call-1' } as never });

  expect(
    [
      { type: 'NEARBY_OFFER' },
      { type: 'RIDE_PROXIMITY' },
      { callId: 'call-1' },
      { notificationType: 'RIDE_STATUS_UPDATED' },
      message,
    ].map(isShown),
  ).toEqual([false, false, false, false, false]);
  // These differ from the hidden ones in one point: another call, another conversation, or a type
  // that no screen covers. Empty data is shown too.
  expect(
    [{ type: 'RELAY_OFFER' }, { callId: 'call-2' }, { ...message, conversationId: 'c2' }, {}].map(isShown),
  ).toEqual([true, true, true, true]);
  useNotificationPrefsStore.setState({ chatNotifyEnabled: false });
  // The same message was shown a moment ago, so only the switched-off chat preference can hide it
  // now.
  expect(isShown({ ...message, conversationId: 'c2' })).toBe(false);
});
