/*
 * Plays the permission introduction from the home screen down to the simulated phone, with a fake
 * clock and a scripted server. Each test stores an introduction state or leaves it empty, opens
 * the home screen for a role, answers the dialog and then checks three results: whether the dialog
 * is shown, whether `onReady` was called, and what is allowed. Time moves only through `later` and
 * the user events, so a step that waits for a timer needs one of them before its result can be
 * checked.
 */
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { useEffect } from 'react';
import { scriptServer } from '@/core/api/scriptedServer';
import { AppUpdateEntryProvider, useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { DRIVER_PRIVACY_POLICY_VERSION } from '@/core/config/legalRevisions';
import { rememberPermissionIntroState } from '@/core/permissions/introductionState';
import { acquirePopupSequence } from '@/core/popups/popupSequence';
import { useAuthStore } from '@/core/session/authStore';
import { hasAcceptedDriverBackgroundLocation } from '@/core/session/driverPrivacyAcceptance';
import { appInfo } from '@/platform/appInfo';
import { backgroundLocationPermission, locationPermission } from '@/platform/location';
import { testDevice } from '@/platform/testDevice';
import { AppModal } from '@/ui/controls/AppModal';
import { getLastKnownCoords } from '../location/lastKnownLocation';
import { DevicePermissionIntro } from './DevicePermissionIntro';
import { prepareDriverBackgroundLocation } from './driverBackgroundLocation';

type Role = 'rider' | 'driver';

/**
 * Has the app's current policy version. Spread into the scripted profile, it stands for a driver
 * whose consent is known to the server but not yet to this phone.
 */
const CONSENT = {
  privacyPolicyVersion: DRIVER_PRIVACY_POLICY_VERSION,
  privacyPolicyAcceptedAt: '2026-05-01T08:00:00Z',
};

/**
 * User events wait between their steps. Without `advanceTimers` they would hang on the fake clock.
 */
const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
/**
 * The async variant also lets promise callbacks run between the timers, which the chain of awaits
 * in the introduction needs.
 */
const later = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
const isShown = () => screen.queryByText('Yêu cầu cấp quyền') !== null;
/**
 * Gives the flow two seconds to finish after the press. Tests that look at the dialog halfway call
 * `user.press` themselves.
 */
const press = async (title: string) => {
  await user.press(screen.getByRole('button', { name: title }));
  await later(2_000);
};

/** The home screen after a sign-in: `redraw` changes what is open on it. */
async function openHome(role: Role, properties: { focused?: boolean; hasModal?: boolean } = {}) {
  appInfo.applicationId = `com.kivra.${role}`;
  // The id equals the one in the scripted profiles: a server profile with another id would be
  // dropped, and its consent with it.
  useAuthStore.setState({ token: `token-${Math.random()}`, role, profile: { id: '7', role, phone: '0901234567' } });
  const onReady = jest.fn();
  const home = ({ focused = true, hasModal = false }) => (
    <AppUpdateEntryProvider account={role}>
      <UpToDate />
      <DevicePermissionIntro role={role} focused={focused} onReady={onReady} />
      <AppModal visible={hasModal} />
    </AppUpdateEntryProvider>
  );
  const { rerender } = await render(home(properties));
  await later(2_000);
  const redraw = async (changed: typeof properties) => {
    await rerender(home(changed));
    await later(2_000);
  };
  return { onReady, redraw };
}

/**
 * The introduction waits while an update audience applies that has not been cleared, so this
 * clears "rider" as soon as it is mounted.
 */
function UpToDate() {
  const { setClearedAudience } = useAppUpdateEntry();
  useEffect(() => setClearedAudience('rider'), [setClearedAudience]);
  return null;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  testDevice.set('locationPermission', 'undetermined');
  testDevice.set('backgroundLocationPermission', 'undetermined');
});
// Timers that are still pending run out on the fake clock before the real one returns, so they
// can't reach into the next test.
afterEach(async () => {
  await later(60_000);
  jest.useRealTimers();
});

/** Whether the position and the background position are allowed, and whether the driver has agreed to the latter. */
const permissions = async () => [
  (await locationPermission()).granted,
  (await backgroundLocationPermission()).granted,
  await hasAcceptedDriverBackgroundLocation(),
];

test('after a sign-out a rider sees the dialog and is asked for the position, even if the prompt covers the app', async () => {
  const first = await openHome('rider');
  // A rider without a stored state is not due, so `onReady` comes at once and no dialog opens.
  expect([isShown(), first.onReady.mock.calls.length]).toEqual([false, 1]);
  await screen.unmount();

  await rememberPermissionIntroState('rider', 'signed-out');
  const { onReady } = await openHome('rider');
  expect([isShown(), onReady.mock.calls.length]).toEqual([true, 0]);
  // The app has to go into the background before the flow ends, hence no `press` with its wait of
  // two seconds.
  await user.press(screen.getByRole('button', { name: 'Tiếp tục' }));
  testDevice.set('appState', 'background');
  await later(2_000);
  // After the consent the app counts as open even in the background. Otherwise the introduction
  // would be aborted here and the dialog closed.
  expect(isShown()).toBe(true);
  testDevice.set('appState', 'active');
  await later(2_000);
  expect([isShown(), onReady.mock.calls.length]).toEqual([false, 1]);
  expect(await permissions()).toEqual([true, false, false]);
  // `onReady` did not wait for a position: the introduction only started the search, and its
  // result arrives now.
  testDevice.set('position', { latitude: 10.7725, longitude: 106.698 });
  await later(100);
  expect(getLastKnownCoords()).toMatchObject({ lat: 10.7725 });
});

test('the dialog waits until no modal is open, no other flow shows popups and the home screen is in front', async () => {
  await rememberPermissionIntroState('rider', 'registration-pending');
  const { redraw } = await openHome('rider', { hasModal: true });
  expect(isShown()).toBe(false);
  // While the test holds the sequence, the introduction can't acquire it, even though the next
  // redraw closes the modal.
  const otherFlow = await act(acquirePopupSequence);
  await redraw({});
  await redraw({ focused: false });
  expect(isShown()).toBe(false);
  // The sequence is free now, but the home screen is still not in front. Each condition has to
  // hold the dialog back by itself.
  await act(async () => otherFlow.release());
  await later(2_000);
  expect(isShown()).toBe(false);
  await redraw({});
  expect(isShown()).toBe(true);
  await press('Để sau');
  expect([isShown(), ...(await permissions())]).toEqual([false, false, false, false]);
});

test('a driver without a privacy consent is not asked for their position', async () => {
  // The profile has no consent fields. The dialog still opens, because for a driver an empty
  // introduction state counts as due.
  scriptServer({ 'GET /drivers/me': { data: { id: '7' } } });
  const { onReady } = await openHome('driver');
  expect(screen.getByText(/chọn Cho phép mọi lúc/)).toBeVisible();
  await press('Tiếp tục');
  expect([isShown(), onReady.mock.calls.length]).toEqual([false, 1]);
  // The driver chose to continue, yet even the foreground position stays unasked, as the missing
  // consent ends the flow before it.
  expect(await permissions()).toEqual([false, false, false]);
});

test('a driver who consented on another phone is asked for the position and the background position', async () => {
  scriptServer({ 'GET /drivers/me': { data: { id: '7', ...CONSENT } } });
  await rememberPermissionIntroState('driver', 'signed-out');
  const { onReady } = await openHome('driver');
  await press('Tiếp tục');
  expect(await permissions()).toEqual([true, true, true]);
  expect(onReady).toHaveBeenCalledTimes(1);
  // Needs both the stored agreement and the system's permission, so it confirms that the flow left
  // both behind.
  expect(await prepareDriverBackgroundLocation()).toBe(true);
});

test("the dialog stays open while the driver is in the phone's settings", async () => {
  scriptServer({ 'GET /drivers/me': { data: { id: '7', ...CONSENT } } });
  await rememberPermissionIntroState('driver', 'signed-out');
  testDevice.set('locationPermission', 'granted');
  testDevice.set('promptAnswer', 'denied'); // this phone opens the settings instead of a prompt, and reports no answer
  const { onReady } = await openHome('driver');
  await user.press(screen.getByRole('button', { name: 'Tiếp tục' }));
  await act(async () => testDevice.set('appState', 'background'));
  // Two minutes are far more than the flow's own limits of a few seconds: none of them may end the
  // wait for the user.
  await later(120_000);
  expect([isShown(), onReady.mock.calls.length]).toEqual([true, 0]);

  testDevice.set('backgroundLocationPermission', 'granted');
  await act(async () => testDevice.set('appState', 'active'));
  await later(2_000);
  expect([isShown(), onReady.mock.calls.length]).toEqual([false, 1]);
});
