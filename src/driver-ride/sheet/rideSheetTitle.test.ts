import { expect, test } from '@jest/globals';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { rideSheetTitle } from './rideSheetTitle';

const scheduledAt = '2026-01-31T09:00:00.000Z';
const invitation = { status: 'RESERVED', source: 'OWNER', offerId: 'o', scheduledAt } as const;
const held = { status: 'RESERVED', driverId: 'me', scheduledAt } as const;

const ALONE = { isRelay: false, isHeldBehind: false };
const RELAY = { ...ALONE, isRelay: true };
const HELD_BEHIND = { ...ALONE, isHeldBehind: true };

test.each<[string, Partial<Ride>, Parameters<typeof rideSheetTitle>[1]]>([
  ['Chuyến mới', {}, ALONE],
  ['Chuyến nối tiếp', {}, RELAY],
  ['Chuyến nối', { activityStatus: 'RELAY' }, RELAY],
  ['Chuyến mới', { activityStatus: 'SOMETHING_NEW' as never }, ALONE],
  ['Chuyến mới', { scheduledAt, activityStatus: 'RELAY' }, ALONE],
  ['Chuyến nối tiếp', { scheduledAt, activityStatus: 'SCHEDULED' }, RELAY],
  ['Chuyến mới', invitation, ALONE],
  ['Lịch đã nhận', held, ALONE],
  ['Lịch đón đang chờ xử lý', { ...held, scheduledContractWaiting: true }, ALONE],
  ['Đến đón khách', { status: 'ACCEPTED' }, ALONE],
  ['Đã giữ chuyến nối', { status: 'ACCEPTED' }, HELD_BEHIND],
  ['Đã có tài xế nhận', { status: 'ACCEPTED', activityStatus: 'TAKEN' }, ALONE],
  ['Chi tiết chuyến', { status: 'PAUSED' as never }, ALONE],
])('%s: %j, %j', (title, ride, circumstances) => {
  expect(rideSheetTitle(aRide(ride), circumstances)).toBe(title);
});
