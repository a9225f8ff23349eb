import { beforeEach, expect, test } from '@jest/globals';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { render, screen, userEvent } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { DriverAuthRoutes } from '@/core/screen/routes';
import { hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import { testDevice } from '@/platform/testDevice';
import { DriverPrivacyConsentScreen } from './DriverPrivacyConsentScreen';

const Stack = createNativeStackNavigator<DriverAuthRoutes>();
const Next = ({ route }: { route: { name: string } }) => <Text>{route.name}</Text>;

const open = (nextIntent?: 'login' | 'register') =>
  render(
    <NavigationContainer>
      <Stack.Navigator initialRouteName="DriverPrivacyConsent" screenOptions={{ headerShown: false }}>
        <Stack.Screen
          name="DriverPrivacyConsent"
          component={DriverPrivacyConsentScreen}
          initialParams={{ nextIntent }}
        />
        <Stack.Screen name="Login" component={Next} />
        <Stack.Screen name="RegistrationPhone" component={Next} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));

beforeEach(() => testDevice.reset());

test.each([
  ['register', 'RegistrationPhone'],
  [undefined, 'Login'],
] as const)('who agrees to %s goes on to %s, and the phone remembers it', async (intent, next) => {
  await open(intent);
  await userEvent.press(screen.getByRole('checkbox'));
  await press('Đồng ý và tiếp tục');
  expect(await screen.findByText(next)).toBeTruthy();
  expect(await hasAcceptedDriverPrivacy()).toBe(true);
});

test('without the tick, or declined, nothing is remembered', async () => {
  await open('register');
  await press('Đồng ý và tiếp tục');
  expect(screen.queryByText('RegistrationPhone')).toBeNull();
  await press('Không đồng ý');
  expect(await screen.findByText('Login')).toBeTruthy();
  expect(await hasAcceptedDriverPrivacy()).toBe(false);
});
