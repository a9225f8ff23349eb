import { expect, test } from '@jest/globals';
import { aRide } from '@/rides/record/testRides';
import { rideSheetTitle } from '../sheet/rideSheetTitle';
import { rideActions } from './rideActions';

const scheduledAt = '2026-02-01T02:00:00.000Z';
const invitation = aRide({ status: 'RESERVED', source: 'OWNER', offerId: 'o1', scheduledAt });
const held = aRide({ status: 'RESERVED', driverId: 'd1', scheduledAt });
const now = { isRelay: false, autoAccept: false, isHeldBehind: false };

test.each([
  [aRide(), now, 'Chuyến mới', 'Bỏ qua, Nhận chuyến'],
  [aRide(), { ...now, autoAccept: true }, 'Chuyến mới', 'Nhận chuyến'],
  [aRide({ scheduledAt }), now, 'Chuyến mới', 'Bỏ qua, Nhận'],
  [aRide({ scheduledAt }), { ...now, isRelay: true }, 'Chuyến nối tiếp', 'Bỏ qua, Nhận chuyến nối'],
  [aRide({ activityStatus: 'RELAY' }), { ...now, isRelay: true }, 'Chuyến nối', 'Bỏ qua, Nhận chuyến nối'],
  [invitation, now, 'Chuyến mới', 'Bỏ qua, Nhận lịch'],
  [held, now, 'Lịch đã nhận', 'Huỷ chuyến'],
  [{ ...held, scheduledContractWaiting: true }, now, 'Lịch đón đang chờ xử lý', 'Huỷ chuyến'],
  [aRide({ status: 'RESERVED', scheduledAt }), now, 'Đặt trước', ''],
  [
    aRide({ status: 'ACCEPTED', driverId: 'd1' }),
    { ...now, isHeldBehind: true },
    'Đã giữ chuyến nối',
    'Vuốt tới điểm đón',
  ],
  [aRide({ status: 'ON_RIDE', driverId: 'd1' }), now, 'Đang chở khách', 'Vuốt để đến nơi'],
  [aRide({ status: 'CANCELLED' }), now, 'Đã huỷ', ''],
])('title and buttons of the sheet, row %#', (ride, circumstances, title, actions) => {
  const titles = rideActions(ride, circumstances).map((action) => action.title);
  expect([rideSheetTitle(ride, circumstances), titles.join(', ')]).toEqual([title, actions]);
});
