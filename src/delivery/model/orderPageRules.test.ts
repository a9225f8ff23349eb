/*
 * Checks the rules behind the order page: which step a driver is offered, what request a press
 * becomes, how an order read back proves that the step was done, and which leg the map draws. The
 * tests call the model functions directly on records from testDeliveries, so nothing is rendered
 * or sent. Versions decide many cases: the carried order is at version 3 and holds run version 7,
 * and a test changes one of these to make order and run, or before and after, disagree.
 */
import { expect, test } from '@jest/globals';
import { type DeliveryWish, deliveryCommand, isDeliveryCommandDone } from './deliveryCommand';
import { deliveryOrderView } from './deliveryOrderView';
import type { DeliveryOrder } from './deliveryRecords';
import { deliveryRoute } from './deliveryRoute';
import { aCod, aCodIntent, aDelivery, aDeliveryRun } from './testDeliveries';

const carried = (order: Partial<DeliveryOrder>) => aDelivery({ runId: 'run-1', runVersion: 7, version: 3, ...order });
/**
 * Version 7 matches the runVersion set by carried, so passing 6 makes the run outdated.
 * aDeliveryRun puts the pickups before the dropoffs and takes the first pickup as the current
 * stop, whatever the status of the orders.
 */
const runAt = (order: DeliveryOrder, version = 7) => aDeliveryRun([order], { version });

test('a driver is offered a step only if order and run agree that it comes next', () => {
  const order = carried({ status: 'ARRIVED_PICKUP' });
  const other = aDelivery({ id: 'other' });
  const step = (view: ReturnType<typeof deliveryOrderView>) => view.step?.action ?? null;

  expect(deliveryOrderView(order, runAt(order), true)).toMatchObject({ isAtCurrentStop: true, stop: 'PICKUP' });
  expect(step(deliveryOrderView(order, runAt(order), true))).toBe('PICKUP');
  expect(step(deliveryOrderView(order, runAt(order, 6), true))).toBeNull(); // the run is outdated
  // The versions agree here, but the run holds only the other order, so its current stop belongs
  // to that one.
  expect(step(deliveryOrderView(order, runAt(other), true))).toBeNull();
  expect(step(deliveryOrderView(order, runAt(order), false))).toBeNull();
  // the fee can be collected without a run
  expect(step(deliveryOrderView(carried({ status: 'DELIVERED' }), null, true))).toBe('CONFIRM_FEE');
});

test('an outdated run still tells the driver where they are, but not which order comes next', () => {
  const other = aDelivery({ id: 'other', status: 'ACCEPTED' });
  const closed = { ...other, status: 'CANCELLED' } as const;
  const shown = (
    status: DeliveryOrder['status'],
    orders: (order: DeliveryOrder) => DeliveryOrder[],
    version: number,
  ) => {
    const order = carried({ status });
    const { step, stop, waitsFor } = deliveryOrderView(order, aDeliveryRun(orders(order), { version }), true);
    return [step?.action ?? null, stop, waitsFor];
  };
  // ARRIVED_PICKUP itself says where the driver stands, so the stop survives an outdated run while
  // the step does not.
  expect(shown('ARRIVED_PICKUP', (order) => [order, other], 6)).toEqual([null, 'PICKUP', 'run']);
  // the other order may come first
  expect(shown('PICKED_UP', (order) => [order, other], 6)).toEqual([null, null, 'run']);
  // With the other order cancelled, the dropoff of this one is the only place left to go, so the
  // stop is known even at version 6.
  expect(shown('PICKED_UP', (order) => [order, closed], 6)).toEqual([null, 'DROPOFF', 'run']);
  expect(shown('ACCEPTED', (order) => [other, order], 6)).toEqual([null, null, 'run']);
  // The run is up to date now and starts with the pickup of the other order, so the wait is for a
  // turn instead of a newer run.
  expect(shown('ACCEPTED', (order) => [other, order], 7)).toEqual([null, null, 'turn']);
  expect(shown('DELIVERED', (order) => [other, order], 7)).toEqual(['CONFIRM_FEE', null, null]);
});

test('a step that waits for money moves support up, and a pending or paid advance rules out a cancellation', () => {
  const view = (cod: Parameters<typeof aCod>[0]) => {
    const order = carried({ status: 'ARRIVED_PICKUP', cod: aCod(cod) });
    const { blockReason, isSupportUrgent, canCancel, canHandOverUnpaid } = deliveryOrderView(order, runAt(order), true);
    return [blockReason !== null, isSupportUrgent, canCancel, canHandOverUnpaid];
  };
  // The three cases follow an advance for goods worth 500,000 dong: not started, prepared but not
  // recorded, and paid in full. Only the last lifts the block, yet the second already rules out a
  // cancellation.
  expect(view({})).toEqual([true, true, true, true]);
  expect(view({ pending: aCodIntent() })).toEqual([true, true, false, true]);
  expect(view({ advancedVnd: 500_000 })).toEqual([false, false, false, true]);
});

test('only drivers send the version of the run, and only orders with cash on delivery have fields for money', () => {
  // The spaces around the reason have to be trimmed, and isUnpaidHandover must not reach the
  // command of an order without cod.
  const wish: DeliveryWish = { action: 'PICKUP', reason: ' Chưa rõ ', isUnpaidHandover: true };
  const plain = { action: 'PICKUP', cashCollected: false, reason: 'Chưa rõ', expectedVersion: 3 };
  expect(deliveryCommand(carried({}), wish, false)).toEqual(plain);
  // A driver whose order has no runVersion has none to send, so the command equals the plain one.
  expect(deliveryCommand(carried({ runVersion: null }), wish, true)).toEqual(plain);
  expect(deliveryCommand(carried({ cod: aCod() }), wish, true)).toEqual({
    ...plain,
    codVersion: 1,
    codUnpaidHandover: true,
    expectedRunVersion: 7,
  });
});

const support = { id: 'e2', toStatus: 'PICKED_UP', createdAt: '2026-01-31T02:00:00.000Z', note: 'Hàng ướt' };
// Each row is laid over an order at version 3 without events. A row that omits the version stays
// at 3 and proves nothing, even with the wanted status. For an issue, the proof is a new event
// whose note equals the trimmed reason.
test.each<[string, DeliveryWish, Partial<DeliveryOrder>, boolean]>([
  ['picked up', { action: 'PICKUP' }, { version: 4, status: 'PICKED_UP' }, true],
  ['an old copy', { action: 'PICKUP' }, { status: 'PICKED_UP' }, false],
  ['cancelled by the sender instead', { action: 'PICKUP' }, { version: 4, status: 'CANCELLED' }, false],
  ['the fee is missing', { action: 'DELIVER', cashCollected: true }, { version: 4, status: 'DELIVERED' }, false],
  ['the fee', { action: 'CONFIRM_FEE', cashCollected: true }, { version: 4, cashCollectedAt: 'now' }, true],
  ['this request', { action: 'REPORT_ISSUE', reason: 'Hàng ướt ' }, { version: 4, events: [support] }, true],
  [
    'the request of somebody else',
    { action: 'REPORT_ISSUE', reason: 'Hàng vỡ' },
    { version: 4, events: [support] },
    false,
  ],
])('the order read back tells whether the step was done: %s', (_, wish, after, isDone) => {
  expect(isDeliveryCommandDone(wish, carried({}), carried(after))).toBe(isDone);
});

// The columns hold the status, the phase without a driver's position and the phase with one. A
// returning parcel leads back to the pickup point.
test.each<[DeliveryOrder['status'], string, string]>([
  ['SEARCHING', 'plan', 'to-dropoff'],
  ['ACCEPTED', 'plan', 'to-pickup'],
  ['PICKED_UP', 'plan', 'to-dropoff'],
  ['RETURNING', 'return-plan', 'to-pickup'],
])('%s: the map shows "%s", and "%s" once the position of the driver is known', (status, planned, driven) => {
  const order = aDelivery({ status });
  const driver = { lat: 10.77, lng: 106.69 };
  expect(deliveryRoute(order, null).phase).toBe(planned);
  expect(deliveryRoute(order, driver)).toMatchObject({ phase: driven, origin: driver });
});
