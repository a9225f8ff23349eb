import { beforeEach, expect, jest, test } from '@jest/globals';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { aPriceSummary } from '@/rides/record/testRides';
import { getPublicBookingPolicy } from '../bookingControls/bookingPolicy';
import { voucherService } from './voucherService';

beforeEach(() => {
  jest.useFakeTimers();
  clearAllMemoryReadCaches();
});

test('a code that cannot be read is left out; amounts may come as texts', async () => {
  const code = { id: '1', code: 'TET', discountType: 'FIXED', discountValue: '5000', minFareAmount: '20000.5' };
  const unreadable = [null, { id: '2' }, { ...code, code: 7, discountValue: {} }, { ...code, discountType: 'MILES' }];
  scriptServer({ 'GET /vouchers/mine': { data: [...unreadable, code] } });
  expect(await voucherService.mine()).toEqual([
    expect.objectContaining({ code: 'TET', discountValue: 5_000, minFareAmount: 20_000.5, maxUses: null }),
  ]);
});

test('an answer without a list is not remembered as "no codes"', async () => {
  scriptServer({ 'GET /vouchers/mine': [{ data: { error: 'odd' } }, { data: [] }] });
  await expect(voucherService.mine()).rejects.toThrow();
  expect(await voucherService.mine()).toEqual([]);
});

test('the booking does not repeat a check of the list, unless that was incomplete', async () => {
  const server = scriptServer({
    'POST /vouchers/preview': [
      { data: { discountAmount: 5_000 } },
      { data: { discountAmount: 5_000, priceSummary: aPriceSummary() } },
    ],
  });
  const ask = (fare = 52_000) => voucherService.previewMany(['TET'], fare, 'CASH', 'token');
  expect((await ask()).priceSummary).toBeNull();
  expect((await ask()).priceSummary).toEqual(aPriceSummary());
  await ask();
  expect(server.calls()).toHaveLength(2);
  await ask(53_000);
  expect(server.calls()).toHaveLength(3);
  jest.advanceTimersByTime(30_000);
  await ask();
  expect(server.calls()).toHaveLength(4);
});

test('a vehicle is never shown with the price of another one', async () => {
  const ask = () => voucherService.previewPriceSummaries(['TET'], [50_000, 60_000], ['a', ''], 'CASH');
  scriptServer({ 'POST /vouchers/preview-multi': { data: { discounts: [1, 2], priceSummaries: [aPriceSummary()] } } });
  await expect(ask()).rejects.toThrow('Chưa tải được giá sau ưu đãi. Thử lại.');

  const priceSummaries = [{ version: 2 }, aPriceSummary()];
  scriptServer({ 'POST /vouchers/preview-multi': { data: { discounts: ['1000'], priceSummaries } } });
  expect(await ask()).toEqual({ discounts: [1_000, 0], priceSummaries: [null, aPriceSummary()] });
});

test('a booking policy that is not valid is replaced by the usual one', async () => {
  scriptServer({
    'GET /platform/booking-policy': { data: { scheduleMinLeadMinutes: 45.9, scheduleMaxLeadDays: 400 } },
  });
  expect(await getPublicBookingPolicy()).toEqual({ minLeadMinutes: 45, maxLeadDays: 7 });
});
