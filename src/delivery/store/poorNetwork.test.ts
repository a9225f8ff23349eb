import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { randomNumbers } from '@/core/api/randomNumbers';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appInfo } from '@/platform/appInfo';
import type { DeliveryOrder, DeliveryStatus } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { aDelivery } from '../model/testDeliveries';
import { deliveryService } from './deliveryService';
import { useDeliveryStore } from './deliveryStore';

const STEPS: DeliveryStatus[] = ['ACCEPTED', 'ARRIVED_PICKUP', 'PICKED_UP', 'ARRIVED_DROPOFF', 'DELIVERED'];
const store = () => useDeliveryStore.getState();
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

beforeEach(() => {
  jest.useFakeTimers();
  appInfo.settings.environment = 'local';
  store().clear();
});
afterEach(() => {
  jest.useRealTimers();
});

/** A driver with two parcels, on a connection where answers and events are late, out of order or lost. */
function startDelivery(seed: number) {
  const { upTo } = randomNumbers(seed);
  /** Mostly short, but sometimes several seconds. */
  const delay = () => (upTo(8) === 0 ? upTo(8_000) : upTo(400));
  const run = { id: 'run', version: 1 };
  let orders: DeliveryOrder[] = ['a', 'b'].map((id) =>
    aDelivery({ id, status: 'ACCEPTED', version: 2, runId: run.id, runVersion: run.version }),
  );

  const current = () => orders.find(({ status }) => deliveryIsOpen(status));
  const runRecord = () => {
    const order = current();
    const stop = (id: string) => ({ id, orderId: id, kind: 'PICKUP', completedAt: null, cancelledAt: null });
    return order
      ? { ...run, status: 'ACTIVE', orders, stops: orders.map(({ id }) => stop(id)), currentStop: stop(order.id) }
      : null;
  };

  /** Answers with what the server has when the request arrives. Both ways take a while. */
  const late = (read: () => unknown) => async (): Promise<ScriptedAnswer> => {
    await pause(delay());
    if (upTo(100) < 5) return 'lost';
    if (upTo(100) < 2) return { status: 500 };
    return { data: read(), afterMs: delay() };
  };
  scriptServer({
    'GET /deliveries/capabilities': late(() => ({ ready: true, available: true, levels: [], cod: null })),
    'GET /deliveries/driver/state': late(() => ({ eligible: true, enabled: true, offers: [] })),
    'GET /deliveries/driver/run': late(runRecord),
    'GET /deliveries/a': late(() => orders[0]),
    'GET /deliveries/b': late(() => orders[1]),
  });

  /** What an event makes the app do: the store is refreshed, and the page of the order reads the order again. */
  const tellOf = async ({ id }: DeliveryOrder) => {
    await pause(delay());
    void store().refresh('driver');
    const order = await deliveryService.read(id).catch(() => null);
    if (order) store().acceptOrder(order);
  };

  /** The driver, the sender or an operator moves a parcel on; the server tells of the order and of the run. */
  function change(order: DeliveryOrder, status: DeliveryStatus): DeliveryOrder {
    run.version += 1;
    orders = orders.map((known) => {
      const next = { ...known, runVersion: run.version };
      return known.id === order.id ? { ...next, status, version: known.version + 1 } : next;
    });
    void tellOf(order);
    void tellOf(order);
    return orders.find(({ id }) => id === order.id) as DeliveryOrder;
  }

  return {
    upTo,
    runRecord,
    /** The driver takes the next step. If the answer is lost, the order is read. */
    async step() {
      const order = current();
      if (!order) return;
      await pause(delay());
      const next = change(order, STEPS[STEPS.indexOf(order.status) + 1]);
      await pause(delay());
      store().acceptOrder(next);
      await store().refresh('driver');
    },
    cancel() {
      const order = orders.find(({ status }) => status === 'ACCEPTED');
      if (order) change(order, 'CANCELLED');
    },
  };
}

test('on a poor connection every driver gets to see their next step', async () => {
  const lost: unknown[] = [];
  for (let seed = 1; seed <= 300; seed += 1) {
    const delivery = startDelivery(seed);
    void store().refresh('driver');
    const steps = 1 + delivery.upTo(7);
    for (let done = 0; done < steps; done += 1) {
      await pass(delivery.upTo(6_000));
      if (delivery.upTo(10) === 0) delivery.cancel();
      else void delivery.step();
    }
    await pass(60_000);
    const { run, active, error } = store();
    const truth = delivery.runRecord();
    if (JSON.stringify(run) !== JSON.stringify(truth) || error || active?.id !== truth?.currentStop.orderId) {
      lost.push([seed, error, run?.version, truth?.version, active?.id]);
    }
    store().clear();
  }
  expect(lost).toEqual([]);
}, 30_000);
