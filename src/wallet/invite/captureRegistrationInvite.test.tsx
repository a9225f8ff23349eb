/*
 * Tests how a registration finds an invite code that did not arrive through a link: on the
 * clipboard, or in the referrer that the store passed on. The device is reset before each test,
 * and `installReferrer` is a mock. The clock is fake, so time limits and popup waits pass at once.
 */
import { appInfo, installReferrer } from '@/platform/appInfo';
import { setClipboard } from '@/platform/clipboard';
import { testDevice } from '@/platform/testDevice';
import { captureRegistrationInvite } from './captureRegistrationInvite';
import { readRegistrationReferral } from './pendingReferral';

jest.mock('@/platform/appInfo', () => ({ ...jest.requireActual('@/platform/appInfo'), installReferrer: jest.fn() }));

const PHONE = '0901234567';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => jest.useRealTimers());

const capture = async (isWanted = () => true) => {
  // Not awaited here: its waits run on the fake clock, which moves only in the next step.
  const code = captureRegistrationInvite(PHONE, new AbortController().signal, isWanted);
  await jest.advanceTimersByTimeAsync(5_000);
  return code;
};

test('an invite that was not opened in the app is taken from the clipboard, once', async () => {
  await setClipboard('KIVRA_LOCAL_INVITE:ABC123');
  // A caller that has given up gets null before anything is read or stored, so the next capture
  // still finds the code.
  expect(await capture(() => false)).toBeNull();
  expect(await capture()).toBe('ABC123');
  expect(await readRegistrationReferral(PHONE)).toMatchObject({ code: 'ABC123' });
  // Without the reset, the stored ABC123 would be returned before the clipboard is looked at.
  testDevice.reset();
  await setClipboard('KIVRA_LOCAL_INVITE:AB1'); // shorter than any code
  expect(await capture()).toBeNull();
});

test('the rider app takes an invite that the store passed on to the installation', async () => {
  const { applicationId } = appInfo;
  // The store is asked only under the rider's id. Its answer is then kept in the module, so an
  // earlier test that asked would have fixed the result here.
  appInfo.applicationId = 'com.kivra.rider';
  jest.mocked(installReferrer).mockResolvedValue('utm_source=x&zuvo_invite=KIVRA_LOCAL_INVITE%3Aab12');
  expect(await capture()).toBe('AB12');
  appInfo.applicationId = applicationId;
});
