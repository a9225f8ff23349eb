import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { appInfo } from '@/platform/appInfo';
import { aDelivery, aDeliveryRun } from '../model/testDeliveries';
import { useDeliveryStore } from './deliveryStore';

const store = () => useDeliveryStore.getState();
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const CAPABILITIES = { ready: true, available: true, maxWeightKg: 30, levels: [], cod: null };
const DRIVER_STATE = { eligible: true, enabled: true, offers: [] };
const STALE = 'Chuyến giao vừa thay đổi. Vui lòng tải lại.';

beforeEach(() => {
  jest.useFakeTimers();
  appInfo.settings.environment = 'local';
  store().clear();
});
afterEach(() => {
  jest.useRealTimers();
});

/** The driver's run as the server has it at the moment of the request; each answer takes a second. */
function startServer(order = aDelivery({ status: 'ACCEPTED', version: 2 })) {
  const held = { order };
  const server = scriptServer({
    'GET /deliveries/capabilities': { data: CAPABILITIES },
    'GET /deliveries/driver/state': { data: DRIVER_STATE },
    'GET /deliveries/driver/run': () => ({ data: aDeliveryRun([held.order]), afterMs: 1_000 }),
    'GET /deliveries/open': () => ({ data: held.order, afterMs: 1_000 }),
  });
  const reads = () => server.calls().filter((call) => call === 'GET /deliveries/driver/run').length;
  return { held, server, reads };
}
const statuses = () => [store().active?.status, store().run?.orders[0].status];

test('a change during the second pass is read by another refresh', async () => {
  const { held, reads } = startServer();
  const refreshed = store().refresh('driver');
  await pass(500);
  expect(store().refresh('driver')).toBe(refreshed); // an event asks for a refresh
  await pass(1_000);
  held.order = { ...held.order, status: 'ARRIVED_PICKUP', version: 3 }; // the second answer is on its way already
  store().acceptOrder(held.order);
  await pass(600);
  expect(store()).toMatchObject({ refreshing: false, error: null });
  await pass(2_000);
  expect(statuses()).toEqual(['ARRIVED_PICKUP', 'ARRIVED_PICKUP']);
  await pass(60_000);
  expect(reads()).toBe(3);
});

test('a driver sees at once what comes next, even if an outdated answer comes later', async () => {
  const [first, second] = ['a', 'b'].map((id) => aDelivery({ id, status: 'ACCEPTED', version: 2 }));
  const { server } = startServer();
  const run = { data: aDeliveryRun([first, second]), afterMs: 1_000 };
  server.answer('GET /deliveries/driver/run', { data: null, afterMs: 1_000 }, run);
  void store().refresh('driver');
  await pass(500);
  store().acceptOrder(first);
  await pass(1_000); // the first answer does not have the order
  expect(store().active?.id).toBe('a');
  await pass(10_000);
  store().acceptOrder({ ...first, status: 'DELIVERED', version: 3 });
  expect(store().active?.id).toBe('b');
});

test('after a sign-out no late answer is taken, and nothing more is requested', async () => {
  const { server } = startServer();
  const nothing = { active: null, run: null, driverState: null, loaded: false, refreshing: false, error: null };
  for (const leftAfterMs of [500, 3_000]) {
    server.answer('GET /deliveries/driver/state', { status: 500 }); // this would lead to a retry
    void store().refresh('driver');
    await pass(leftAfterMs);
    store().clear();
    const { length } = server.requests;
    await pass(60_000);
    expect(store()).toMatchObject(nothing);
    expect(server.requests).toHaveLength(length);
  }
});

test('a late copy of an order does not bring back an earlier version of its run', async () => {
  const { held } = startServer(aDelivery({ status: 'ACCEPTED', version: 2, runVersion: 5 }));
  void store().refresh('driver');
  await pass(1_000);
  store().acceptOrder({ ...held.order, runVersion: 4 }); // the other parcel was cancelled since
  expect(store().active?.runVersion).toBe(5);
  store().acceptOrder({ ...held.order, issueOpen: true });
  expect(store().active?.issueOpen).toBe(true);
});

test('an older copy never replaces a newer one; if the server keeps sending it, the user is told', async () => {
  const { held, reads } = startServer();
  void store().refresh('driver');
  await pass(1_000);
  store().acceptOrder({ ...held.order, status: 'PICKED_UP', version: 7 });
  store().acceptOrder({ ...held.order, status: 'ARRIVED_PICKUP', version: 6 });
  expect(statuses()).toEqual(['PICKED_UP', 'PICKED_UP']);
  void store().refresh('driver');
  await pass(60_000);
  expect(statuses()).toEqual(['PICKED_UP', 'PICKED_UP']);
  expect([store().error, reads()]).toEqual([STALE, 3]);
});

test.each(['rider', 'driver'] as const)(
  'a %s keeps their parcels if an answer does not say whether the service is ready',
  async (role) => {
    const { server } = startServer();
    void store().refresh(role);
    await pass(1_000);
    server.answer('GET /deliveries/capabilities', { data: {} }, { data: CAPABILITIES }, { data: { ready: false } });
    void store().refresh(role);
    await pass(2_000);
    expect(store()).toMatchObject({ ready: true, active: { status: 'ACCEPTED' }, error: 'Chưa tải được giao hàng.' });
    await pass(12_000); // the retry has succeeded
    expect(store()).toMatchObject({ ready: true, active: { status: 'ACCEPTED' }, error: null });
    void store().refresh(role);
    await pass(2_000);
    expect(store()).toMatchObject({ ready: false, active: null });
  },
);

test.each(['capabilities', 'driver/state', 'driver/cod'])(
  'a driver gets their next step although %s cannot be read, and an error is shown',
  async (path) => {
    const { held, server } = startServer();
    const cod = { ready: true, riderEligible: true, instant: true, fourHour: true, maxPerOrderVnd: 5_000_000 };
    const cash = { cashBudgetVnd: 3_000_000, reservedVnd: 0, availableCashVnd: 3_000_000, outstandingVnd: 0 };
    const answers: Record<string, object> = {
      capabilities: { ...CAPABILITIES, cod },
      'driver/state': DRIVER_STATE,
      'driver/cod': { eligible: true, enabled: true, issueOpen: false, ...cash },
    };
    for (const [name, data] of Object.entries(answers)) server.answer(`GET /deliveries/${name}`, { data });
    void store().refresh('driver');
    await pass(2_000);
    const { driverState, codDriverState } = store();
    expect([driverState, codDriverState]).toMatchObject([DRIVER_STATE, cash]);

    server.answer(`GET /deliveries/${path}`, { status: 503, data: { error: 'Máy chủ đang bận.' } });
    held.order = { ...held.order, status: 'ARRIVED_PICKUP', version: 3 };
    void store().refresh('driver');
    await pass(path === 'capabilities' ? 25_000 : 2_000); // reads are retried for a while
    expect(statuses()).toEqual(['ARRIVED_PICKUP', 'ARRIVED_PICKUP']);
    held.order = { ...held.order, status: 'PICKED_UP', version: 4 };
    void store().refresh('driver');
    await pass(path === 'capabilities' ? 25_000 : 2_000);
    expect(statuses()).toEqual(['PICKED_UP', 'PICKED_UP']);
    await pass(25_000);
    expect(store()).toMatchObject({ driverState, codDriverState, error: 'Máy chủ đang bận.' });

    server.answer(`GET /deliveries/${path}`, { data: answers[path] });
    await pass(40_000);
    expect(store().error).toBeNull();
  },
);
