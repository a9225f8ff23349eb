/*
 * Tests the buttons above a map's sheet through what a user presses and what the screen's
 * callbacks receive. `openActions` renders them with a position search that stays pending until
 * the test calls `answer`, so a test can press again or change the props while the search runs.
 * One test leaves this search out and goes through the permission code with a fake device and fake
 * alerts.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen, userEvent, waitFor } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import { recordPermissionPromptDismissal } from '@/core/permissions/promptCooldown';
import { OnScreen } from '@/core/screen/testScreen';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { MapSheetActions } from './MapSheetActions';

const market = { lat: 10.7725, lng: 106.698 };

beforeEach(() => testDevice.reset());

/** Renders the buttons. `answer` ends the search for the position. */
async function openActions(props: Partial<ComponentProps<typeof MapSheetActions>> = {}) {
  const onLocate = jest.fn();
  // Does nothing until a search starts; then it becomes the resolver of the latest search.
  let answer = (_: LatLng | null) => {};
  const resolveLocation = jest.fn(
    () =>
      new Promise<LatLng | null>((resolve) => {
        answer = resolve;
      }),
  );
  const ui = (more: typeof props) => (
    <OnScreen>
      <MapSheetActions sheetHeight={200} onLocate={onLocate} resolveLocation={resolveLocation} {...props} {...more} />
    </OnScreen>
  );
  const { rerender } = await render(ui({}));
  const locate = () => userEvent.press(screen.getByLabelText('Về vị trí hiện tại'));
  return {
    onLocate,
    resolveLocation,
    locate,
    answer: (position: LatLng | null) => act(async () => answer(position)),
    // Replaces the extra props of the previous `change` instead of adding to them; the props given
    // to `openActions` stay.
    change: (more: typeof props) => rerender(ui(more)),
  };
}

test('further presses during a search do not start another one', async () => {
  const { locate, answer, onLocate, resolveLocation } = await openActions();
  await locate();
  await locate();
  expect(resolveLocation).toHaveBeenCalledTimes(1);
  await answer(market);
  expect(onLocate.mock.calls).toEqual([[market]]);
  await locate();
  await answer(null);
  // The second search could start, so the first had released the button. It found nothing, so
  // `onLocate` keeps its one call.
  expect([resolveLocation.mock.calls.length, onLocate.mock.calls.length]).toEqual([2, 1]);
});

test('a position that arrives after the button has disappeared does not move the map', async () => {
  const { locate, answer, onLocate, change } = await openActions();
  await locate();
  await change({ locateVisible: false });
  await answer(market);
  expect(onLocate).not.toHaveBeenCalled();
});

test('a press soon after the permission prompt was dismissed still says what is missing', async () => {
  testDevice.set('locationPermission', 'undetermined');
  await recordPermissionPromptDismissal('location');
  // `undefined` overrides the mock that `openActions` passes, so the component runs its own
  // permission search.
  const { locate, onLocate } = await openActions({ resolveLocation: undefined });
  await locate();
  await waitFor(() => expect(shownAlert()?.message).toMatch(/^Bật quyền vị trí/));
  await act(async () => pressAlert('Mở Cài đặt'));
  expect([testDevice.records('openedUrls').length, onLocate.mock.calls]).toEqual([1, []]);
});

test('the screen is told how tall the buttons are', async () => {
  const onControlHeightChange = jest.fn();
  const { change } = await openActions({ onControlHeightChange });
  await change({ onNavigate: () => {}, onDirections: () => {} });
  await change({ locateVisible: false });
  // One button is 48 high; three are 3 × (48 + 8) − 8 = 160. The last `change` drops the other two
  // callbacks, and with no button left the height of one is still reported.
  expect(onControlHeightChange.mock.calls).toEqual([[48], [160], [48]]);
});
