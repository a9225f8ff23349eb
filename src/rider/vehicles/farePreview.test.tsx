/*
 * Runs the fare preview screen against a scripted server, from the first calculation through a
 * change of route to a failed request, and checks the texts a tester would read. A separate table
 * checks how `nextWeekdayAt` skips past hours and weekends.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aPriceSummary } from '@/rides/record/testRides';
import { FarePreviewScreen } from './FarePreviewScreen';
import { nextWeekdayAt } from './farePreviewSamples';

/**
 * Waits after the press as well, so that state changes which follow it have happened before the
 * next expectation.
 */
const press = async (role: 'button' | 'radio', name: string) => {
  await act(async () => fireEvent.press(screen.getByRole(role, { name })));
  await later(100);
};
/**
 * Stands on the screen only while there is neither a result nor a failure, so the test uses it to
 * see that old prices are gone.
 */
const HINT = 'Chọn tuyến và bấm Tính giá để xem breakdown từng loại xe.';

// The sign-in state is set anew for each test because the store is shared by the whole module.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
});

test('a tester sees the steps of a price, with a dash for missing ones, and nothing of another trip', async () => {
  const estimate = {
    vehicleType: 'BIKE',
    distanceKm: 7.9,
    durationMin: 24.4,
    surgeMultiplier: 1.25,
    fareAmount: 52_000,
    networkFee: 10_400,
  };
  // A rounding of 0 must hide its row, and without `totalFeePercent` the total fee label must end
  // before the bracket.
  const priceSummary = { ...aPriceSummary(), roundingAdjustmentVnd: 0, totalFeePercent: undefined };
  // The null base fare is what has to appear as a dash and not as a price of 0.
  const estimates = [{ ...estimate, baseFare: null, priceSummary }];
  // The offerings request fails on purpose: the screen must still have vehicles to ask prices for.
  const server = scriptServer({
    'GET /platform/service-offerings': { status: 503 },
    'POST /rides/estimate-multi': { data: { estimates, distanceKm: 7.9, durationMin: 24.4, routeSource: 'routing' } },
  });
  await openScreen('RiderFarePreview', FarePreviewScreen);
  await later(1_000);
  await press('button', 'Tính giá');
  expect(screen.getByText('Nguồn: Goong')).toBeTruthy();
  expect(screen.getAllByText('7,9 km · 24 phút')).toHaveLength(2); // the trip, and the one vehicle with a price
  expect(screen.getByText('Surge ×1.25')).toBeTruthy();
  expect(screen.queryByText('Làm tròn')).toBeNull();
  expect(screen.getByText('Tổng phí app ước tính trước voucher')).toBeTruthy();
  expect(screen.getAllByText('—').length).toBeGreaterThan(0);
  // This latitude belongs to the medium route, which shows that it is the one chosen at the start.
  expect(server.requests.at(-1)?.body).toMatchObject({ dropoff: { lat: 10.8188 } });

  // Another route must discard the prices of the previous one.
  await press('radio', 'Ngắn ~3 km');
  expect(screen.getByText(HINT)).toBeTruthy();
  scriptServer({ 'POST /rides/estimate-multi': { status: 400, data: {} } });
  await press('button', 'Tính giá');
  await later(1_000);
  expect(shownAlert()?.message).toBe('Không tính được giá. Kiểm tra mạng hoặc đăng nhập.');
  expect(screen.queryByText(HINT)).toBeNull();
});

// On Friday at 19:00 the hour 8 has passed and the weekend is skipped, which leaves Monday. The
// times carry no zone, so they are read as local time, just as the function counts.
test.each([
  ['Friday evening', 8, '2027-01-01T19:00:00', '2027-01-04T08:00:00'],
  ['Wednesday before that hour', 8, '2027-01-06T07:30:00', '2027-01-06T08:00:00'],
  ['Wednesday at that hour', 8, '2027-01-06T08:00:00', '2027-01-07T08:00:00'],
  ['Sunday', 18, '2027-01-03T10:00:00', '2027-01-04T18:00:00'],
])('the next working day, asked on %s', (_, hour, now, expected) => {
  expect(nextWeekdayAt(hour, new Date(now))).toEqual(new Date(expected));
});
