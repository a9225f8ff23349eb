/*
 * Opens the consent screen with a choice of next step, taps through it as a driver would, and
 * checks both where the driver lands and whether the consent was stored.
 */
import { beforeEach, expect, test } from '@jest/globals';
import { screen, userEvent } from '@testing-library/react-native';
import { openScreen } from '@/core/screen/testScreen';
import { hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import { testDevice } from '@/platform/testDevice';
import { DriverPrivacyConsentScreen } from './DriverPrivacyConsentScreen';

/**
 * `leadsTo` names the screens that can follow; the tests recognise them by finding their name as
 * text.
 */
const open = (nextIntent?: 'login' | 'register') =>
  openScreen('DriverPrivacyConsent', DriverPrivacyConsentScreen, {
    params: { nextIntent },
    leadsTo: ['Login', 'RegistrationPhone'],
  });
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));

// The consent is kept on the device, so without a reset one test's consent would reach the next.
beforeEach(() => testDevice.reset());

// The undefined intent covers the default, which leads to the login.
test.each([
  ['register', 'RegistrationPhone'],
  [undefined, 'Login'],
] as const)('after the consent to %s the driver goes on to %s, and the phone remembers it', async (intent, next) => {
  await open(intent);
  await userEvent.press(screen.getByRole('checkbox'));
  await press('Đồng ý và tiếp tục');
  expect(await screen.findByText(next)).toBeTruthy();
  expect(await hasAcceptedDriverPrivacy()).toBe(true);
});

// Pressing on without the tick must not navigate. Declining afterwards leads to the login even
// though the intent was to register.
test('without the tick, or if the driver declines, nothing is remembered', async () => {
  await open('register');
  await press('Đồng ý và tiếp tục');
  expect(screen.queryByText('RegistrationPhone')).toBeNull();
  await press('Không đồng ý');
  expect(await screen.findByText('Login')).toBeTruthy();
  expect(await hasAcceptedDriverPrivacy()).toBe(false);
});
