/*
 * Runs the map component inside a test screen, with fake timers and a simulated device instead of
 * a real phone. The tests prepare the streets first, by publishing a style or by replacing the
 * retry function, and then open the map. Most of them next give the box a size, since no canvas is
 * mounted without one, and let time pass with `later`. They check what is on the screen, which
 * callbacks ran and which camera moves the device recorded. Device and style cache are shared by
 * all tests, so both are reset before each one.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { StackActions } from '@react-navigation/native';
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { createRef } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, leaveScreen, OnScreen, pressBackInDialog, returnToScreen } from '@/core/screen/testScreen';
import * as renderer from '@/platform/map';
import { testDevice } from '@/platform/testDevice';
import { GoongMap } from './GoongMap';
import { EMPTY_MAP_STYLE, type MapStyle } from './mapStyle';
import * as styles from './mapStyleService';
import type { GoongMapHandle, GoongMapProps } from './mapTypes';

/**
 * The layer's id is the only difference between two of these styles, which is enough to tell
 * `night` from `day`.
 */
const streets = (name: string): MapStyle => ({ version: 8, sources: {}, layers: [{ id: name }] });
const market = { lat: 10.7725, lng: 106.698 };

const moves = () => testDevice.records('cameraMoves');
/**
 * The label on the card's button. The small button of `retryInPlace` has a shorter label, and a
 * search by text matches the whole label, so the two are not confused.
 */
const RETRY = 'OK, tải lại bản đồ';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // Some tests publish no style and rely on finding none; one left over from an earlier test would
  // give them streets.
  styles.clearMapStyleCache();
});
afterEach(() => {
  // Puts the real functions back, including the `MapCanvas` that one test replaces.
  jest.restoreAllMocks();
});

/**
 * Mounts the map with `props`. `change` renders the same tree with more props on top, so the
 * mounted map is updated and `map` stays valid.
 */
async function openMap(props: GoongMapProps = {}) {
  const map = createRef<GoongMapHandle>();
  const ui = (more: GoongMapProps) => (
    <OnScreen>
      <GoongMap ref={map} {...props} {...more} />
    </OnScreen>
  );
  const { rerender } = await render(ui({}));
  return { map, change: (more: GoongMapProps) => rerender(ui(more)) };
}

/** Gives the map's box its size. */
const layOut = (height = 700) =>
  fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout: { width: 390, height } } });

test('a map shows itself once its streets are drawn and the camera is in place', async () => {
  styles.publishResolvedStyle(streets('night'), 0);
  const onPresentationReady = jest.fn();
  const { map } = await openMap({ onPresentationReady });
  // No canvas exists before `layOut`, so this request has to be kept. It turns up below as the
  // only recorded move, with duration 0 because the map is not shown moving there.
  map.current?.fitToCoordinates([market]); // called before the map is drawn
  await layOut();
  expect(screen.queryByText('Đang tải bản đồ…')).toBeNull();
  expect(onPresentationReady).toHaveBeenCalled();
  expect(moves()).toEqual([expect.objectContaining({ zoom: 16, duration: 0 })]);

  // A second style replaces the canvas while the screen stays open.
  await act(async () => void styles.publishResolvedStyle(streets('day'), 0));
  await later(80);
  expect(moves().at(-1)).toEqual(moves()[0]); // the new map shows the same region
});

test('if the streets cannot be loaded, the user can try again; two quick presses start one try', async () => {
  const retry = jest.spyOn(styles, 'forceRetryGoongMapStyle').mockResolvedValue(EMPTY_MAP_STYLE);
  const onPresentationReady = jest.fn();
  await openMap({ onPresentationReady });
  await layOut();
  await later(0);
  // Readiness is reported without streets, too, so a screen that waits for it is not held up by a
  // failed download.
  expect(onPresentationReady).toHaveBeenCalled();
  expect(screen.queryByText('Đang tải bản đồ…')).toBeNull();

  // The presses wait on timers, which stand still here unless the library may advance them itself.
  const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTime });
  await user.press(screen.getByLabelText(RETRY));
  expect(screen.getByText('Kiểm tra kết nối rồi thử lại.')).toBeTruthy();

  // Replaced by the promise's `resolve` below, so that the test decides when the try ends.
  let answer = (_: MapStyle) => {};
  retry.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  // Forgets the calls counted so far; the pending answer queued above stays in place.
  retry.mockClear();
  const button = screen.getByLabelText(RETRY);
  // Both presses fall into one `act`, before React can render the button away. The second one must
  // therefore be refused by something other than the missing button.
  await act(async () => {
    button.props.onClick();
    button.props.onClick();
  });
  expect(retry).toHaveBeenCalledTimes(1);
  expect(screen.queryByLabelText(RETRY)).toBeNull();
  await act(async () => answer(streets('night')));
  await later(100);
  expect(screen.queryByLabelText(RETRY)).toBeNull();
  expect(screen.queryByText('Đang tải bản đồ…')).toBeNull();
});

test('with `retryInPlace` the retry button does not cover the rest of the screen', async () => {
  const retry = jest.spyOn(styles, 'forceRetryGoongMapStyle').mockResolvedValue(EMPTY_MAP_STYLE);
  const { change } = await openMap({ progressiveReveal: true });
  await layOut();
  await later(0);
  expect(screen.getByLabelText(RETRY)).toBeTruthy();
  // Swaps the card for the small button without a new failure: the same failed state is only shown
  // differently.
  await change({ retryInPlace: true });
  expect(screen.queryByLabelText(RETRY)).toBeNull();

  retry.mockResolvedValue(streets('night'));
  await fireEvent.press(screen.getByRole('button', { name: 'Tải lại bản đồ' }));
  await later(100);
  expect(screen.queryByRole('button', { name: 'Tải lại bản đồ' })).toBeNull();
});

test('if the last map got no streets, the next map that opens requests them again', async () => {
  // Stands for what an earlier map left behind: a finished request whose style is empty.
  styles.publishResolvedStyle(EMPTY_MAP_STYLE, Date.now());
  jest.spyOn(styles, 'forceRetryGoongMapStyle').mockResolvedValue(streets('night'));
  await openMap();
  await layOut();
  await later(100);
  expect(screen.queryByText('Đang tải bản đồ…')).toBeNull();
  expect(screen.queryByLabelText(RETRY)).toBeNull();
});

test('a first frame just before the time limit counts: no retry card covers the finished map', async () => {
  styles.publishResolvedStyle(streets('night'), 0);
  // Taken before the spy is set. If the replacement looked it up in the module, it would render
  // itself without end.
  const { MapCanvas } = renderer;
  // Spread after the map's own props, these silence the real canvas. The test then calls the map's
  // original callbacks itself.
  const slow = { onLoaded() {}, onFrame() {}, onFullyDrawn() {} };
  const drawn = jest.spyOn(renderer, 'MapCanvas').mockImplementation((map) => <MapCanvas {...map} {...slow} />);
  await openMap();
  await layOut();
  // With the 200 ms below this makes 12,100 ms, so the limit passes within that last `act`, just
  // after the frame.
  await later(11_900);
  await act(async () => {
    // The props of the latest render, with the callbacks as the map passed them before they were
    // silenced.
    const map = drawn.mock.lastCall?.[0];
    map?.onLoaded();
    map?.onFrame();
    jest.advanceTimersByTime(200); // the time limit passes before React has rendered again
  });
  await later(60_000);
  expect(screen.queryByLabelText(RETRY)).toBeNull();
  expect(screen.queryByText('Đang tải bản đồ…')).toBeNull();
});

test("without streets the phone's back button leaves the screen; on the first screen it tries again", async () => {
  const retry = jest.spyOn(styles, 'forceRetryGoongMapStyle').mockResolvedValue(EMPTY_MAP_STYLE);
  await openMap();
  await later(0);
  // Opening the map has already called the function; only the call made by the back button should
  // count.
  retry.mockClear();
  await pressBackInDialog();
  expect(retry).toHaveBeenCalledTimes(1);

  // With a second screen on top there is something to go back to, so the same button now has to
  // close that screen and start no try.
  await act(async () => rootNavigationRef.dispatch(StackActions.push('Tested')));
  await later(0);
  retry.mockClear();
  await pressBackInDialog();
  expect([rootNavigationRef.canGoBack(), retry.mock.calls.length]).toEqual([false, 0]);
});

test('the position is followed while the screen is in front', async () => {
  styles.publishResolvedStyle(streets('night'), 0);
  const places: number[] = [];
  await openMap({ showsUserLocation: true, onUserLocationChange: ({ lat }) => places.push(lat) });
  await layOut();
  const drive = (latitude: number) => act(async () => testDevice.set('position', { latitude, longitude: 106 }));
  await drive(10.2);
  expect(screen.getByTestId('marker-self-puck')).toBeTruthy();
  await leaveScreen();
  await later(1_000);
  await drive(10.3);
  await returnToScreen();
  await later(1_000);
  // Drops what was reported before and during the return. Exactly one entry must follow, so a
  // second watch left running would show up as a duplicate.
  places.length = 0;
  await drive(10.4);
  expect(places).toEqual([10.4]);
});

test('the map follows a vehicle until the user drags it, and again with the next phase', async () => {
  styles.publishResolvedStyle(streets('night'), 0);
  const onRegionChangeStart = jest.fn();
  const { map, change } = await openMap({ navigationPhaseKey: 'pickup', onRegionChangeStart });
  await layOut();
  const follow = (phaseKey: string) => map.current?.animateNavigationCamera({ ...market, phaseKey, heading: 10 });
  const touch = (phase: 'start' | 'move' | 'end', x: number, fingers = 1) =>
    act(async () => void testDevice.send('mapTouched', { phase, x, y: 0, fingers }));
  // Asks for a camera move and sees whether the device recorded one. A positive answer therefore
  // also moves the map.
  const isFollowing = (phaseKey = 'pickup') => {
    const before = moves().length;
    follow(phaseKey);
    return moves().length > before;
  };

  await touch('start', 0);
  // Moving by 2 still counts as a tap, while the 7 further down counts as a drag.
  await touch('end', 2); // a tap
  expect(isFollowing()).toBe(true);
  await touch('start', 0);
  await touch('move', 7);
  expect([isFollowing(), onRegionChangeStart.mock.calls]).toEqual([false, [[{ isUserInteraction: true }]]]);
  // The new phase lifts the block set by the drag, but only for calls that carry its key; late
  // calls for `pickup` stay without effect.
  await change({ navigationPhaseKey: 'trip' });
  expect([isFollowing('pickup'), isFollowing('trip')]).toEqual([false, true]);
  await touch('start', 0);
  await touch('end', 0);
  await touch('start', 10);
  await touch('end', 10); // a double tap
  expect(isFollowing('trip')).toBe(false);
});

test('after a move the map reports its region, and whether the user moved it', async () => {
  styles.publishResolvedStyle(streets('night'), 0);
  const onRegionChangeComplete = jest.fn();
  await openMap({ onRegionChangeComplete });
  await layOut();
  // The centre has longitude first. The bounds give the height of the region: 10.81 - 10.79 =
  // 0.02, compared with a tolerance because the subtraction is not exact in floating point.
  const view = { center: [106.7, 10.8], zoom: 15, bearing: 0, pitch: 0, bounds: [106.69, 10.79, 106.71, 10.81] };
  await act(async () => void testDevice.send('mapMoved', { view: view as never, byUser: true }));
  expect(onRegionChangeComplete).toHaveBeenCalledWith(
    expect.objectContaining({ latitude: 10.8, longitude: 106.7, latitudeDelta: expect.closeTo(0.02, 8) }),
    { isUserInteraction: true },
  );
});
