import { expect, test } from '@jest/globals';
import { type AppInfo, appInfo } from '@/platform/appInfo';
import {
  appVersionLabel,
  getAppBundleId,
  getAppDisplayName,
  getDeepLinkScheme,
  getLockedAppRole,
  isDeliveryTestApp,
  isSimulatorRuntime,
} from './appVariant';
import { paymentMethodLabel } from './paymentMethods';

const build = (applicationId: string | null, settings: AppInfo['settings'] = {}) =>
  Object.assign(appInfo, { applicationId, settings });

test.each([
  // application id                settings                          role      name                 scheme                  parcels
  ['com.kivra.rider', {}, 'rider', 'Zuvo', 'kivra', false],
  ['com.kivra.driver', { appVariant: 'rider' }, 'driver', 'Zuvo Driver', 'kivra-driver', false],
  ['com.kivra.driver.staging', {}, 'driver', 'Zuvo Driver', 'kivra-driver', false],
  ['com.kivra.rider.local', {}, 'rider', 'Zuvo Local', 'kivra-local', true],
  ['com.kivra.rider.local', { environment: 'staging' }, 'rider', 'Zuvo Test', 'kivra-staging', true],
  [null, { appVariant: 'driver', environment: 'local' }, 'driver', 'Zuvo Driver Local', 'kivra-driver-local', true],
  ['com.other', {}, 'rider', 'Zuvo', 'kivra', false],
] as const)('%s with %j', (id, settings, role, name, scheme, parcels) => {
  build(id, settings);
  expect([getLockedAppRole(), getAppDisplayName(), getDeepLinkScheme(), isDeliveryTestApp()]).toEqual([
    role,
    name,
    scheme,
    parcels,
  ]);
});

test('staging wins over a local application id', () => {
  build('com.kivra.driver.local', { environment: 'staging' });
  expect(getAppBundleId()).toBe('com.kivra.driver.staging');
});

test('a phone counts as a simulator when its build says so', () => {
  build('com.kivra.rider', {});
  expect(isSimulatorRuntime()).toBe(false);
  build('com.kivra.rider', { simulatorCameraBypass: true });
  expect(isSimulatorRuntime()).toBe(true);
});

test.each([
  ['1.4.0', '87', '1.4.0 (87)'],
  ['1.4.0', null, '1.4.0'],
  [null, '87', '1.0.0 (87)'],
])('version %s, build %s', (nativeVersion, nativeBuild, label) => {
  Object.assign(appInfo, { nativeVersion, nativeBuild, configuredVersion: '1.0.0' });
  expect(appVersionLabel()).toBe(label);
});

test.each([
  ['CASH', 'Tiền mặt'],
  ['WALLET', 'MoMo'],
  ['CARD', ''],
  [null, ''],
])('payment with %s is called "%s"', (key, label) => {
  expect(paymentMethodLabel(key)).toBe(label);
});
