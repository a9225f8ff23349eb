// Each order and each step happens once, and commands on an outdated order are refused.
import { randomUUID } from 'node:crypto';
import type { DeliveryRun } from '@/delivery/model/deliveryRecords';
import { deliveryPrimaryAction } from '../../src/delivery/model/deliveryActions.ts';
import { deliveryIsOpen, deliveryPointForStatus } from '../../src/delivery/model/deliveryStatus.ts';
import { currentDeliveryRunOrder } from '../../src/delivery/model/deliveryStops.ts';
import { BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, RIDER_PHONE } from '../base/accounts.ts';
import { closePhones } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';
import {
  acceptFirst,
  book,
  bookingOf,
  commandOn,
  connectDeliveryPhone,
  type DeliveryPhone,
  keyed,
  SHARED,
} from './testPhones.ts';

/**
 * One service for the whole file. The tests reach it through phones and through the /__local
 * paths, which change settings, the clock and the answers.
 */
const service = serviceForTests();
let printed: jest.SpyInstance;

beforeEach(() => {
  // Keeps expected warnings out of the output and records them, so that a test can tell whether a
  // request was treated as faulty.
  printed = jest.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  closePhones();
  printed.mockRestore();
});

/**
 * Signs in one phone for a role. Its call and ok take paths below the deliveries, while send takes
 * full paths.
 */
const phoneOf = (role: 'rider' | 'driver', phone: string) => connectDeliveryPhone(service, role, phone);
/**
 * Carries out a step for a rider, driver or operator without the versions that a command from an
 * app needs. It returns the answer without checking its status, so a refused step does not end the
 * test.
 */
const play = (id: string, as: string, step: string, more: object = {}) =>
  service.send('POST', `/__local/deliveries/${id}/play`, { as, step, ...more });

test('a booking makes one order, even if it is sent repeatedly or its answer gets lost', async () => {
  const rider = await phoneOf('rider', RIDER_PHONE);
  const [booking, key] = [await bookingOf(rider), randomUUID()];
  // Before the booking is sent, its key leads to nothing.
  expect((await rider.call('GET', '/create-result', undefined, keyed(key))).status).toBe(404);
  // The booking is carried out but its answer is cut off. The phone sees an error, although the
  // order exists and can be found by its key.
  await service.send('POST', '/__local/answers', { method: 'POST', path: '/deliveries', cut: 'after' });
  await expect(rider.call('POST', '', booking, keyed(key))).rejects.toThrow();
  const found = await rider.ok('GET', '/create-result', undefined, keyed(key));
  // Sending the same booking with the same key returns the existing order, and /open shows that
  // same one.
  expect(await rider.ok('POST', '', booking, keyed(key))).toEqual(found);
  expect(await rider.ok('GET', '/open')).toEqual(found);

  // With a new key this is a second booking while the first is open. That is an ordinary refusal,
  // so no warning is printed.
  expect((await rider.call('POST', '', booking, keyed(randomUUID()))).status).toBe(422);
  expect(printed).not.toHaveBeenCalled();
  // The same key with another note is a mistake of the app: it gets 400 and a warning.
  expect((await rider.call('POST', '', { ...booking, note: 'Gọi trước' }, keyed(key))).status).toBe(400);
  expect(printed).toHaveBeenCalledWith(expect.stringContaining('needs a new Idempotency-Key'));
});

test('a booking is refused if the fee has changed, the level is paused or the value is too high', async () => {
  const rider = await phoneOf('rider', RIDER_PHONE);
  // A new key for each attempt, so that no answer comes from an earlier attempt.
  const status = async (booking: object) => (await rider.call('POST', '', booking, keyed(randomUUID()))).status;
  const booking = await bookingOf(rider);
  // The surge raises the fee after the booking was priced, so the fee in the booking no longer
  // holds.
  await service.send('PATCH', '/__local/settings', { surge: { multiplier: 1.5 } });
  expect(await status(booking)).toBe(409);

  const cod = { mode: 'DRIVER_ADVANCE', amountVnd: 3_000_001 };
  // The fee in the booking is still outdated here, so 422 instead of 409 shows that the refusal
  // comes from the value.
  expect(await status({ ...booking, cod })).toBe(422);
  const { levels } = await rider.ok('GET', '/capabilities');
  // Takes the first level off the list, which pauses the level of this booking. Again 422 comes
  // instead of the 409 for the fee.
  await service.send('PATCH', '/__local/settings', { deliveryCapabilities: { levels: levels.slice(1) } });
  expect(await status(booking)).toBe(422);
});

test('two drivers accept the same parcel: one gets it, the other is told that it is taken', async () => {
  // Turns the second driver into a bike driver, so that both of them get an offer for the parcel.
  await service.send('PATCH', `/__local/accounts/driver/${CAR_DRIVER_PHONE}`, { vehicleType: 'BIKE' });
  const rider = await phoneOf('rider', RIDER_PHONE);
  const drivers = [await phoneOf('driver', BIKE_DRIVER_PHONE), await phoneOf('driver', CAR_DRIVER_PHONE)];
  const { id } = await book(rider);
  const offerIds: string[] = [];
  for (const driver of drivers) {
    // Waits for the event, so that the state is read once the offer has been made.
    await driver.nextEvent('delivery:offer');
    const { offers } = await driver.ok('GET', '/driver/state');
    // A driver without a run gets an offer with neither a run nor a preview, since there is
    // nothing to join.
    expect(offers).toMatchObject([
      { runId: null, preview: null, order: { id, amounts: { driverNetVnd: expect.any(Number) } } },
    ]);
    offerIds.push(offers[0].id);
  }
  const accept = (index: number) => drivers[index].call('POST', `/offers/${offerIds[index]}/accept`);
  // Both requests are under way at once and either may win. The statuses are therefore sorted, and
  // the winner is worked out from the answers.
  const answers = await Promise.all([accept(0), accept(1)]);
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);

  const winner = answers[0].status === 200 ? 0 : 1;
  const loser = 1 - winner;
  // If the winner accepts again, the answer is the same as the first time, not a conflict.
  expect((await accept(winner)).body).toEqual(answers[winner].body);
  // The loser is told by another event, after which the offer is gone and the order itself cannot
  // be found by this driver.
  await drivers[loser].nextEvent('delivery:offer');
  expect((await drivers[loser].ok('GET', '/driver/state')).offers).toEqual([]);
  expect((await drivers[loser].call('GET', `/${id}`)).status).toBe(404);
  expect((await rider.ok('GET', `/${id}`)).driver.phone).toBe([BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE][winner]);
});

test('a command is carried out once, and only if its sender has seen the latest version of the order', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  await book(rider);
  const accepted = await acceptFirst(driver);
  const send = (body: object, phone = driver) => phone.call('POST', `/${accepted.id}/commands`, body);

  // The command object is kept with its key, because it is sent three times unchanged and once
  // with another reason.
  const arrival = commandOn(accepted, 'ARRIVE_PICKUP');
  await service.send('POST', '/__local/answers', { method: 'POST', path: '/deliveries/*/commands', cut: 'after' });
  await expect(send(arrival)).rejects.toThrow();
  // The first attempt was carried out although its answer was lost. The version is just one
  // higher, so the second attempt did not count again.
  const { body: arrived } = await send(arrival);
  expect(arrived).toMatchObject({ status: 'ARRIVED_PICKUP', version: accepted.version + 1 });

  const { runVersion, ...seenByRider } = accepted;
  // The rider cancels on the version from before the arrival. A rider's command must not carry a
  // run version, hence the null.
  const late = commandOn({ ...seenByRider, runVersion: null }, 'CANCEL', { reason: 'Đổi ý' });
  expect(await send(late, rider)).toMatchObject({ status: 409 });
  const pickup = commandOn(arrived, 'PICKUP', { cashCollected: true });
  // The version of the order is right here and just the run version is off, which is enough for a
  // refusal.
  expect(await send({ ...pickup, expectedRunVersion: runVersion && runVersion + 1 })).toMatchObject({ status: 409 });
  // Versions are up to date, but a parcel that has not been picked up cannot be delivered.
  expect(await send(commandOn(arrived, 'DELIVER'))).toMatchObject({ status: 409 });
  const { body: taken } = await send({ ...pickup, key: randomUUID() });
  // The fee is collected at pickup, yet the settlement stays empty until the parcel is delivered.
  expect(taken).toMatchObject({ status: 'PICKED_UP', cashCollectedAt: expect.any(String), settlement: null });
  expect((await send(arrival)).body).toEqual(taken); // repeated much later, and not carried out again
  expect(printed).not.toHaveBeenCalled();

  // The sender has paid at pickup, so cash at DELIVER breaks a rule of the command itself: 400,
  // not 409.
  expect((await send(commandOn(taken, 'DELIVER', { cashCollected: true }))).status).toBe(400);
  expect((await send({ ...arrival, reason: 'khác' })).status).toBe(400);
});

test('the earnings change when the fee is collected later, refunded or waived', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  // Reads the sum anew at each call, so that it can be compared after each change.
  const earned = async () => (await driver.send('GET', '/drivers/me/earnings?page=1&basis=EVENT_DATE')).body.todayVnd;
  const { id, feeVnd } = await book(rider, { feePayer: 'RECIPIENT' });
  await acceptFirst(driver);
  for (const step of ['ARRIVE_PICKUP', 'PICKUP', 'ARRIVE_DROPOFF']) await play(id, 'driver', step);
  // The recipient owes the fee but the driver gets no cash. The order still becomes DELIVERED,
  // with an open issue and without a settlement.
  const { body: delivered } = await play(id, 'driver', 'DELIVER', { cashCollected: false });
  expect(delivered).toMatchObject({ status: 'DELIVERED', issueOpen: true, settlement: null });
  expect(await rider.ok('GET', '/open')).toBeNull();
  expect(await driver.ok('GET', '/driver/run')).toBeNull();

  // The order is closed by now, so checkVersions compares the version of the order but not that of
  // the run.
  const confirmation = commandOn(delivered, 'CONFIRM_FEE', { cashCollected: true });
  const paid = await driver.ok('POST', `/${id}/commands`, confirmation);
  expect(paid.settlement).toMatchObject({ grossVnd: feeVnd, reversedAt: null });
  expect(await earned()).toBe(paid.settlement.driverNetVnd);
  // A fee that has been paid can no longer be waived, but it can be refunded. The refund keeps the
  // settlement and marks it as reversed, which takes the sum out of today's earnings.
  expect((await play(id, 'operator', 'waiveFee')).status).toBe(409);
  expect((await play(id, 'operator', 'refundFee')).body.settlement.reversedAt).not.toBeNull();
  expect(await earned()).toBe(0);
  expect((await rider.ok('GET', '/history')).items[0].id).toBe(id);
});

test('a run of two parcels: the stops follow each other, even if one parcel is cancelled on the way', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  const run = (): Promise<DeliveryRun> => driver.ok('GET', '/driver/run');
  const { id: first } = await book(rider, SHARED);
  const { runId } = await acceptFirst(driver);
  // An instant parcel cannot join a run, so the driver sees no offer for it. It keeps waiting
  // until the end of this test.
  const { body: instant } = await service.send('POST', '/__local/deliveries', { serviceLevel: 'INSTANT' });
  expect((await driver.ok('GET', '/driver/state')).offers).toEqual([]);
  const { body: waiting } = await service.send('POST', '/__local/deliveries', {});
  const { offers } = await driver.ok('GET', '/driver/state');
  // The second parcel can be shared, so the offer names the current run and previews the delay.
  expect(offers).toMatchObject([{ runId, order: { id: waiting.id }, preview: { addedDelayMin: expect.any(Number) } }]);
  await driver.ok('POST', `/offers/${offers[0].id}/accept`);
  // Joining makes the first order shared without raising its version: 2 is what it already had
  // after being accepted.
  expect(await rider.ok('GET', '/open')).toMatchObject({ isShared: true, version: 2 });
  // Two parcels with a pickup and a dropoff each make four stops, and the current stop stays
  // first.
  expect(await run()).toMatchObject({
    id: runId,
    currentStop: { orderId: first, kind: 'PICKUP' },
    stops: { length: 4 },
  });

  // The command is built from the latest run, so the conflict comes from the order of the stops
  // and not from a version.
  const notYet = commandOn((await run()).orders[1], 'ARRIVE_PICKUP');
  expect((await driver.call('POST', `/${waiting.id}/commands`, notYet)).status).toBe(409);
  await play(first, 'driver', 'ARRIVE_PICKUP');
  // Keeps the order as it was before the other parcel is cancelled, for an outdated command below.
  const [seen] = (await run()).orders;
  await play(waiting.id, 'rider', 'cancel');
  // The other parcel has changed the run, so the driver must read it again first.
  expect((await driver.call('POST', `/${first}/commands`, commandOn(seen, 'PICKUP'))).status).toBe(409);
  await play(first, 'driver', 'PICKUP');
  expect(await run()).toMatchObject({ currentStop: { orderId: first, kind: 'DROPOFF' }, status: 'ACTIVE' });
  // With the other parcel cancelled, the first one is no longer shared.
  expect((await rider.ok('GET', '/open')).isShared).toBe(false);

  // The return puts a RETURN stop in place of the dropoff, and the run ends once it is confirmed.
  await play(first, 'operator', 'return');
  expect(await run()).toMatchObject({ currentStop: { orderId: first, kind: 'RETURN' } });
  await play(first, 'driver', 'CONFIRM_RETURN');
  expect(await run()).toBeNull();
  // The instant parcel that was held back is offered now that the driver has no run.
  expect((await driver.ok('GET', '/driver/state')).offers).toMatchObject([{ order: { id: instant.id }, runId: null }]);
});

test('an offer that expired is made again, a declined one is not', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  const offers = async () => (await driver.ok('GET', '/driver/state')).offers;
  await book(rider);
  const [lapsed] = await offers();
  // The offer has lapsed by now and its replacement has not been made yet, so the list is empty
  // and the old id is refused.
  await service.send('POST', '/__local/clock', { aheadMs: 91_000 });
  expect(await offers()).toEqual([]);
  expect((await driver.call('POST', `/offers/${lapsed.id}/accept`)).status).toBe(409);
  await service.send('POST', '/__local/clock', { aheadMs: 15_000 });
  const [again] = await offers();
  await driver.ok('POST', `/offers/${again.id}/skip`);
  // Long after the driver skipped the second offer, the parcel is still not offered again.
  await service.send('POST', '/__local/clock', { aheadMs: 300_000 });
  expect(await offers()).toEqual([]);
});

test('a sender sees the driver’s position until the parcel has arrived or was cancelled', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  const { id } = await book(rider);
  const { runId } = await acceptFirst(driver);
  // Sends a position for the accepted run unless another run is given. Just the latitude varies,
  // which tells the positions apart.
  const upload = (lat: number, sampledAt: number, deliveryRunId = runId) => {
    const report = { lat, lng: 106.7, sampledAt, shareWithRider: true, deliveryRunId };
    return driver.send('PATCH', '/drivers/me/location', report);
  };
  const at = Date.now();
  // A position for another run is answered with false and must not reach the rider.
  expect((await upload(10.75, at - 1_000, 'an-earlier-run')).body).toEqual({ deliveryTrackingActive: false });
  expect((await upload(10.77, at)).body).toEqual({ deliveryTrackingActive: true });
  await upload(10.76, at - 5_000); // an older position, which the rider must not get
  const position = { lat: 10.77, lng: 106.7, observedAt: new Date(at).toISOString() };
  // The first event has latitude 10.77, so the position for the other run was not passed on.
  expect(await rider.nextEvent('delivery:driverLocation')).toEqual({ deliveryId: id, ...position });
  // The version is still 2: positions do not raise it, so they cannot make a command outdated.
  expect(await rider.ok('GET', '/open')).toMatchObject({ driverLocation: position, version: 2 });
  await play(id, 'rider', 'cancel');
  expect((await upload(10.78, at + 5_000)).body).toEqual({ deliveryTrackingActive: false });
  // nextEvent has taken the one expected event, so an empty list means that neither the older
  // position nor the one after the cancellation was sent.
  expect(rider.events.filter(({ event }) => event === 'delivery:driverLocation')).toEqual([]);
});

test('both sides can ask for help with their parcel, and nobody else', async () => {
  const [rider, driver] = [await phoneOf('rider', RIDER_PHONE), await phoneOf('driver', BIKE_DRIVER_PHONE)];
  const { id: deliveryId } = await book(rider);
  const requestId = randomUUID();
  const question = { category: 'SAFETY', subject: 'An toàn giao hàng', description: 'Tài xế chạy ẩu.', deliveryId };
  // The request id stays the same for both phones, so the refused attempt of the driver must not
  // use it up.
  const ask = (phone: DeliveryPhone) => phone.send('POST', '/support', { ...question, requestId });
  // This driver has not accepted the parcel and is therefore a stranger to it.
  expect((await ask(driver)).status).toBe(404);
  const { body: ticket } = await ask(rider);
  expect(ticket).toMatchObject({ id: requestId, deliveryId, urgent: true });
  await rider.send('POST', `/support/${requestId}/messages`, { body: 'Nhờ gọi lại' });
  const { body: page } = await rider.send('GET', `/support?deliveryId=${deliveryId}`);
  // Two messages: the description of the ticket counts as the first, the later one as the second.
  expect(page).toMatchObject({ tickets: [{ id: requestId, messages: { length: 2 } }], nextCursor: null });
});

test('after random events in any order, the driver has a next stop', async () => {
  const driver = await phoneOf('driver', BIKE_DRIVER_PHONE);
  // A fixed seed makes the choices the same in each run of the test. The products stay below 2 **
  // 53, so the arithmetic is exact; the first value is 117649 / 2147483647, about 0.00005.
  let seed = 7;
  const random = () => {
    seed = (seed * 16_807) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
  const pick = <T>(choices: T[]): T => choices[Math.floor(random() * choices.length)];
  // Steps out of turn. Some are refused in the current status, which is fine: the checks at the
  // start of the next turn look at what is left.
  const troubles = [
    (id: string) => play(id, 'rider', 'cancel'),
    (id: string) => play(id, 'operator', 'return'),
    (id: string) => play(id, 'operator', 'close', { kind: 'LOST_CONFIRMED', reason: 'Mất hàng' }),
    (id: string) => play(id, 'driver', pick(['PICKUP', 'DELIVER', 'CONFIRM_RETURN'])),
  ];
  // The last version seen of each order, to notice one that falls.
  const versions = new Map<string, number>();
  const seen = new Set<string>();

  let carried: string[] = [];
  for (let turn = 0; turn < 150; turn++) {
    const run: DeliveryRun | null = await driver.ok('GET', '/driver/run');
    const current = currentDeliveryRunOrder(run);
    if (run === null) {
      // The run may disappear only when the parcels seen in the turn before are closed; otherwise
      // the driver would be left with a parcel and no stop.
      for (const id of carried) expect(deliveryIsOpen((await driver.ok('GET', `/${id}`)).status)).toBe(false);
    } else {
      // The stop that the service names must fit the status of the order that the app shows as
      // current.
      expect(run.currentStop?.kind).toBe(deliveryPointForStatus(current?.status ?? ''));
    }
    carried = run?.orders.map(({ id }) => id) ?? [];
    for (const { id, version, runVersion, status } of run?.orders ?? []) {
      expect(version).toBeGreaterThanOrEqual(versions.get(id) ?? 0);
      // Each order repeats the version of its run, which the app sends back with its commands.
      expect(runVersion).toBe(run?.version);
      versions.set(id, version);
      // Counts the orders of the run together with a status, such as "2 CANCELLED" for a closed
      // parcel in a run of two.
      seen.add(`${carried.length} ${status}`);
    }

    // With one parcel on board, 60 percent of the turns add another, 30 percent take the next step
    // and 10 percent bring trouble. With two it is 75 to 25, and without a run a turn may pass
    // with nothing done.
    if (carried.length < 2 && random() < 0.6) {
      const { body } = await service.send('POST', '/__local/deliveries', {});
      await play(body.id, 'driver', 'accept', { phone: BIKE_DRIVER_PHONE });
    } else if (current && random() < 0.75) {
      await play(current.id, 'driver', deliveryPrimaryAction(current)?.action ?? '');
    } else if (carried.length > 0) {
      await pick(troubles)(pick(carried));
    }
  }
  // Makes sure that the random turns really reached the rare cases: a run of two in which one
  // parcel is on its way back or already closed.
  const rare = ['2 RETURNING', '2 CANCELLED', '2 EXCEPTION_CLOSED', '2 DELIVERED'];
  expect([...seen]).toEqual(expect.arrayContaining(rare));
}, 30_000);
