import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { aPlace, aPriceSummary } from '../record/testRides';
import { useBookingStore } from './bookingDraft';
import type { RideEstimate } from './rideEstimate';
import { useRideStore } from './rideStore';

const ALL = 'POST /rides/estimate-multi';
const trip = { pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) };
const store = () => useRideStore.getState();

const aQuote = (vehicleType: string, customerPaysTotalVnd = 52_000): RideEstimate => ({
  vehicleType,
  priceSummary: aPriceSummary({ customerPaysTotalVnd }),
  distanceKm: 8.4,
  durationMin: 25,
  durationSource: 'ROUTE',
  surgeMultiplier: 1,
});
const quotes = (...vehicles: string[]): ScriptedAnswer => ({
  data: { estimates: vehicles.map((vehicle) => aQuote(vehicle)) },
});

beforeEach(() => {
  jest.useFakeTimers({ doNotFake: ['setImmediate'] });
  store().clear();
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});

afterEach(() => {
  jest.useRealTimers();
});

test('prices are reused for the same trip until they expire or are requested with `force`', async () => {
  const server = scriptServer({ [ALL]: quotes('CAR_GAS_4', 'BIKE', 'CAR_LUXURY') });
  const [key, shared] = await Promise.all([
    store().fetchEstimatesForAll(['CAR_GAS_4', 'BIKE'], trip),
    store().fetchEstimatesForAll(['BIKE', 'CAR_GAS_4', 'BIKE'], trip),
  ]);
  expect(shared).toBe(key);
  expect(await store().fetchEstimatesForAll(['BIKE', 'CAR_GAS_4'], trip)).toBe(key);
  expect(server.requests).toHaveLength(1);
  expect(Object.keys(store().estimatesByVehicle)).toEqual(['CAR_GAS_4', 'BIKE']); // only the requested vehicles

  const again = store().fetchEstimatesForAll(['CAR_GAS_4', 'BIKE'], trip, { force: true });
  expect(store()).toMatchObject({ estimating: true, estimateExpiresAt: 0, successfulEstimateRequestKey: null });
  expect(store().estimatesByVehicle).toHaveProperty('BIKE'); // the old price stays on screen until the new one comes
  expect(await again).toBe(key);
  expect(server.requests).toHaveLength(2);

  jest.setSystemTime(Date.now() - 3_600_000); // the phone's clock is corrected
  jest.advanceTimersByTime(60_000); // prices are valid for a minute
  await store().fetchEstimatesForAll(['CAR_GAS_4', 'BIKE'], trip);
  expect(server.requests).toHaveLength(3);
});

test('empty rows in the answer do not remove the other prices', async () => {
  scriptServer({ [ALL]: { data: { estimates: [null, aQuote('BIKE'), 'odd', aQuote('CAR_GAS_4')] } } });
  expect(await store().fetchEstimatesForAll(['BIKE', 'CAR_GAS_4'], trip)).not.toBeNull();
  expect(Object.keys(store().estimatesByVehicle)).toEqual(['BIKE', 'CAR_GAS_4']);
});

test('the prices of an earlier trip are never shown for a later one', async () => {
  const answers: ((answer: ScriptedAnswer) => void)[] = [];
  scriptServer({ [ALL]: () => new Promise((answer) => answers.push(answer)) });
  const older = store().fetchEstimatesForAll(['BIKE'], trip);
  await new Promise(setImmediate);
  const newer = store().fetchEstimatesForAll(['BIKE'], { ...trip, dropoff: aPlace({ lat: 10.9 }) });
  await new Promise(setImmediate);

  answers[1]({ data: { estimates: [aQuote('BIKE', 90_000)] } });
  expect(await newer).toBe(store().successfulEstimateRequestKey);
  answers[0](quotes('BIKE'));
  expect(await older).toBeNull();
  expect(store().estimatesByVehicle.BIKE.priceSummary.customerPaysTotalVnd).toBe(90_000);
  expect(store()).toMatchObject({ estimating: false, estimateFailed: false, error: null });
});

test.each<[string, ScriptedAnswer, { error: string | null; estimateUnavailableVehicles: string[] }]>([
  [
    'a vehicle without a price',
    quotes('BIKE'),
    { error: 'Chưa nhận đủ báo giá. Vui lòng thử lại.', estimateUnavailableVehicles: [] },
  ],
  ['an answer without prices', { data: {} }, { error: 'Không lấy được báo giá.', estimateUnavailableVehicles: [] }],
  [
    'a vehicle that is no longer offered',
    {
      status: 409,
      data: { code: 'VEHICLE_TYPE_INACTIVE', error: 'Xe đã ngưng.', vehicleTypes: ['CAR_ELECTRIC_4', 'CAR_GAS_4'] },
    },
    { error: 'Xe đã ngưng.', estimateUnavailableVehicles: ['CAR_GAS_4'] },
  ],
  [
    'a refusal for another reason',
    { status: 400, data: { code: 'TOO_FAR', error: 'Quá xa.', vehicleTypes: ['CAR_GAS_4'] } },
    { error: 'Quá xa.', estimateUnavailableVehicles: [] },
  ],
])('%s leaves no price at all', async (_name, answer, expected) => {
  scriptServer({ [ALL]: [quotes('BIKE', 'CAR_GAS_4'), answer] });
  await store().fetchEstimatesForAll(['BIKE', 'CAR_GAS_4'], trip);
  expect(await store().fetchEstimatesForAll(['BIKE', 'CAR_GAS_4'], trip, { force: true })).toBeNull();
  expect(store()).toMatchObject({
    ...expected,
    estimatesByVehicle: {},
    estimating: false,
    estimateFailed: true,
  });
});
