/*
 * Renders what the sheet shows for a cancelled, a reserved and a searching ride, each built by
 * `aRide` with a few changed fields, and compares the Vietnamese texts on the screen. The last
 * test renders the scrolling frame on its own and counts its calls of `scrollTo`. The clock is set
 * before each test, so that texts about the remaining time stay the same on any day.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { render, screen } from '@testing-library/react-native';
import { ScrollView } from 'react-native';
import { OnScreen } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { EndedContent } from './EndedContent';
import { ReservedContent } from './ReservedContent';
import { SearchingContent } from './SearchingContent';
import { SheetScroll } from './SheetScroll';

/**
 * Two hours after the 08:00 UTC at which the fake clock starts, hence 'Còn 2 giờ' further down.
 */
const scheduledAt = '2026-01-31T10:00:00.000Z';
const cancellation = { busy: false, onCancel: jest.fn() };

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31, 8, 0) });
  testDevice.reset();
});

/** All texts on the sheet. */
const texts = () => screen.getAllByText(/./).flatMap(({ children }) => children.join('').replace(/\u00a0/g, ' '));

// The last column is the whole line about the fee, or null if there must be none: '15000' is shown
// as 'Phí huỷ: 15.000 ₫', whereas 'free' and '0' lead to no such line.
test.each<[string, Partial<Ride>, string[], string | null]>([
  [
    'the driver',
    { cancelledBy: 'DRIVER', cancelReason: 'NO_SHOW' },
    ['Chuyến đã bị huỷ', 'Tài xế đã huỷ chuyến'],
    null,
  ],
  [
    'the operator',
    { cancelledByAdmin: true, cancelReason: 'SOME_NEW_CODE', cancelFee: 'free' },
    ['zuvo đã huỷ chuyến', 'Lý do: Lý do khác'],
    null,
  ],
  [
    'the rider',
    { cancelledBy: 'RIDER', scheduledAt, cancelFee: '15000' },
    ['Lịch đặt trước đã huỷ', 'Bạn đã huỷ chuyến'],
    'Phí huỷ: 15.000 ₫',
  ],
  ['nobody knows whom', { cancelledBy: null, cancelFee: '0' }, ['Chuyến không còn hoạt động'], null],
])('a ride cancelled by %s', async (_name, ride, said, fee) => {
  await render(<EndedContent ride={aRide({ status: 'CANCELLED', ...ride })} onDetailsPress={jest.fn()} />, {
    wrapper: OnScreen,
  });
  expect(texts()).toEqual(expect.arrayContaining(said));
  // `find` gives undefined if no text is about a fee, and `toBe` does not take that for the null
  // in the table.
  expect(texts().find((text) => text.startsWith('Phí huỷ')) ?? null).toBe(fee);
});

test.each<[string, Partial<Ride>, string, boolean]>([
  ['with its time', { scheduledAt }, 'Đặt trước', true],
  ['whose contract is checked', { scheduledAt, scheduledContractWaiting: true }, 'Lịch đón đang chờ xử lý', true],
  ['without a time', {}, 'Đã đặt trước', false],
])('a reservation %s', async (_name, ride, title, hasTime) => {
  const reserved = aRide({ status: 'RESERVED', ...ride });
  await render(<ReservedContent ride={reserved} cancellation={cancellation} onDetailsPress={jest.fn()} />, {
    wrapper: OnScreen,
  });
  // No row sets the vehicle, the price or the way of payment, so these come from the defaults of
  // `aRide`.
  expect(texts()).toEqual(expect.arrayContaining([title, 'Xe máy · 52.000 ₫ · Tiền mặt', 'Huỷ chuyến']));
  expect(screen.queryByText('Còn 2 giờ') !== null).toBe(hasTime);
  expect(screen.queryByText(/kiểm tra hợp đồng/) !== null).toBe(Boolean(ride.scheduledContractWaiting));
});

test('during a search, each place is shown once, also for a reservation', async () => {
  // A blank address counts as no stop, so the destination has no number. With a real stop, the two
  // places become 1 and 2.
  const ride = aRide({ scheduledAt, intermediateDestinationAddress: ' ' });
  const draw = (shown: Ride) => (
    <SearchingContent ride={shown} cancellation={cancellation} onDetailsPress={jest.fn()} />
  );
  const { rerender } = await render(draw(ride), { wrapper: OnScreen });
  screen.getByText('Đang tìm tài xế');
  // `getByText` throws if no text matches or more than one does, so this also proves that the
  // place is not repeated.
  screen.getByText(/^Điểm đến: /);
  await rerender(draw({ ...ride, intermediateDestinationAddress: 'Chợ Bến Thành, Quận 1' }));
  screen.getByText(/^Điểm đến 1: /);
  screen.getByText(/^Điểm đến 2: /);
});

test('a scrolled sheet returns to its heading at the next step of the ride', async () => {
  const scrollTo = jest.spyOn(ScrollView.prototype as { scrollTo(): void }, 'scrollTo');
  const sheet = (step: string) => <SheetScroll step={step}>{null}</SheetScroll>;
  const { rerender } = await render(sheet('ACCEPTED'));
  // Calls made while mounting do not count, only those of the two renders that follow.
  scrollTo.mockClear();
  await rerender(sheet('ACCEPTED'));
  expect(scrollTo).not.toHaveBeenCalled();
  await rerender(sheet('ARRIVED'));
  expect(scrollTo).toHaveBeenCalledTimes(1);
});
