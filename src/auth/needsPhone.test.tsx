/*
 * Renders the real rider stack in a container and opens phone-dependent routes without params,
 * expecting each to end at `Login`.
 */
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { act, render, screen, waitFor } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { RiderAuthStack } from './RiderAuthStack';

test('a route about a phone number that is opened without one leads to the phone entry', async () => {
  scriptServer({});
  const navigation = createNavigationContainerRef<Record<string, object | undefined>>();
  await render(
    <NavigationContainer ref={navigation}>
      <RiderAuthStack />
    </NavigationContainer>,
  );
  // The routes share one container, so each starts from the `Login` that the one before ended on.
  for (const route of ['RegistrationPhoneOtp', 'PinLogin', 'Register', 'RiderRegisterOtp', 'ForgotPassword']) {
    await act(async () => navigation.navigate(route));
    await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe('Login'));
  }
  // The route name alone would not prove that the phone field is drawn.
  expect(screen.getByLabelText('Số điện thoại')).toBeTruthy();
});
