// Cash on delivery: each money step counts once, and needs a photo of its own.
import { randomUUID } from 'node:crypto';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { BIKE_DRIVER_PHONE, RIDER_PHONE } from '../base/accounts.ts';
import { closePhones } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';
import { acceptFirst, book, commandOn, connectDeliveryPhone, preparationOn, sendPhoto } from './testPhones.ts';

const service = serviceForTests();
let printed: jest.SpyInstance;

// Silences `console.warn` and counts its calls, so that a test can assert that a whole flow caused
// no warning.
beforeEach(() => {
  printed = jest.spyOn(console, 'warn').mockImplementation(() => {});
});
// Phones are closed after each test because each test connects its own, and the spy is removed so
// that its count starts again at zero.
afterEach(() => {
  closePhones();
  printed.mockRestore();
});

/**
 * A tenth of the 5,000,000 that the first driver is seeded with, so the effect on their cash is
 * easy to follow.
 */
const AMOUNT = 500_000;
const COD = { cod: { mode: 'DRIVER_ADVANCE', amountVnd: AMOUNT } };

/**
 * Plays a step for any side without that side's phone. It returns the answer without checking it,
 * so a test that depends on success must look at the status itself.
 */
const play = (id: string, as: string, step: string, more: object = {}) =>
  service.send('POST', `/__local/deliveries/${id}/play`, { as, step, ...more });
const clock = (aheadMs: number) => service.send('POST', '/__local/clock', { aheadMs });

/** A parcel whose driver has arrived at the sender. */
async function atTheSender() {
  // The order counts: both phones are connected before the booking, and the driver must have
  // accepted it before the arrival can be played.
  const rider = await connectDeliveryPhone(service, 'rider', RIDER_PHONE);
  const driver = await connectDeliveryPhone(service, 'driver', BIKE_DRIVER_PHONE);
  const { id } = await book(rider, { ...COD, feePayer: 'RECIPIENT' });
  await acceptFirst(driver);
  await play(id, 'driver', 'ARRIVE_PICKUP');

  const read = (): Promise<DeliveryOrder> => driver.ok('GET', `/${id}`);
  const intents = `/${id}/cod/intents`;
  // Reads the order again for each step, because a preparation names the versions it is based on
  // and old ones are refused with 409. Without an amount, the step is for all that is open.
  const prepare = async (...step: [kind: Parameters<typeof preparationOn>[1], amountVnd?: number]) =>
    driver.call('POST', intents, preparationOn(await read(), ...step));
  const photo = async (kind: string) => (await sendPhoto(service, driver, id, kind)).body.id as string;
  const confirm = (intentId: string, evidenceId: string) =>
    driver.call('POST', `${intents}/${intentId}/confirm`, { evidenceId });
  /** Prepares a step, adds its photo and confirms it. */
  async function pay(...step: Parameters<typeof prepare>) {
    // The step must exist before its photo is taken, since a photo older than the step is no
    // proof. `step[0]` gives the photo the same kind as the step.
    const { intent } = (await prepare(...step)).body;
    return (await confirm(intent.id, await photo(step[0]))).body as DeliveryOrder;
  }
  return { rider, driver, id, intents, read, prepare, photo, confirm, pay };
}

test('the value goes from the driver to the sender, and from the recipient to the driver', async () => {
  const { rider, driver, id, read, pay } = await atTheSender();
  const command = async (action: string) =>
    (await driver.call('POST', `/${id}/commands`, commandOn(await read(), action, { codVersion: 1, reason: 'Đổi ý' })))
      .status;
  const cash = () => driver.ok('GET', '/driver/cod');
  // Nothing is paid yet, but accepting the order has already reserved its value: 5,000,000 −
  // 500,000 = 4,500,000.
  expect(await cash()).toMatchObject({ reservedVnd: AMOUNT, availableCashVnd: 4_500_000, outstandingVnd: 0 });

  // The parcel may not leave until its value is fully advanced. After 200,000 of 500,000, picking
  // up is still refused, and so is cancelling, because the sender holds the driver's money.
  expect(await command('PICKUP')).toBe(409);
  expect(await pay('ADVANCE', 200_000)).toMatchObject({ cod: { state: 'PARTIAL_ADVANCE' } });
  expect(await command('PICKUP')).toBe(409);
  expect(await command('CANCEL')).toBe(409);
  // No amount is given, so this pays the open 300,000 and brings the advance to 500,000.
  expect(await pay('ADVANCE')).toMatchObject({ cod: { advancedVnd: AMOUNT, outstandingVnd: AMOUNT } });
  expect(await command('PICKUP')).toBe(200);
  // The value has moved from reserved to outstanding, so the available cash stays the same:
  // 5,000,000 − 0 − 500,000.
  expect(await cash()).toMatchObject({ reservedVnd: 0, availableCashVnd: 4_500_000, outstandingVnd: AMOUNT });
  expect((await rider.ok('GET', '/cod/cases')).items).toMatchObject([{ id }]);

  expect(await command('ARRIVE_DROPOFF')).toBe(200);
  // The driver cannot finish the delivery before the recipient has paid the value.
  expect(await command('DELIVER')).toBe(409);
  await pay('COLLECT');
  expect(await command('DELIVER')).toBe(200);
  expect(await rider.ok('GET', `/${id}`)).toMatchObject({ cod: { state: 'RECOVERED', outstandingVnd: 0 } });
  expect((await driver.ok('GET', '/cod/cases')).items).toEqual([]);
  // With the value recovered, neither a reserve nor an outstanding amount reduces the 5,000,000.
  expect(await cash()).toMatchObject({ reservedVnd: 0, availableCashVnd: 5_000_000 });
  expect(printed).not.toHaveBeenCalled();
});

test('a step counts once, even if its answers get lost', async () => {
  const { driver, id, intents, read, photo, confirm } = await atTheSender();
  // Kept in a variable because a retry must send the same key. The key is how the service
  // recognises the step.
  const body = preparationOn(await read(), 'ADVANCE');
  // With `after`, the service does the work and then drops the answer. The app sees a failure
  // although the step was recorded.
  const lose = (path: string) => service.send('POST', '/__local/answers', { method: 'POST', path, cut: 'after' });

  await lose('/deliveries/*/cod/intents');
  await expect(driver.call('POST', intents, body)).rejects.toThrow();
  const intent = await driver.ok('GET', `${intents}/by-key/${body.key}`);
  // The repeated call still carries the versions from before the step. It succeeds because a known
  // key is answered before the versions are compared.
  expect((await driver.ok('POST', intents, body)).intent).toEqual(intent);
  // With a new key the same body is a second step, and the first one stands in its way.
  expect((await driver.call('POST', intents, { ...body, key: randomUUID() })).status).toBe(409);

  const evidence = await photo('ADVANCE');
  await lose('/deliveries/*/cod/intents/*/confirm');
  await expect(confirm(intent.id, evidence)).rejects.toThrow();
  expect(await driver.ok('GET', `${intents}/${intent.id}`)).toMatchObject({
    state: 'CONFIRMED',
    recordedAmountVnd: AMOUNT,
  });
  // Read after the lost confirmation. If the repeated one booked the money again, the version
  // would rise and there would be two entries.
  const { version } = await read();
  expect((await confirm(intent.id, evidence)).body).toMatchObject({ version, cod: { entries: { length: 1 } } });
  expect((await driver.ok('POST', intents, body)).intent).toMatchObject({ id: intent.id, state: 'CONFIRMED' });
  const cancellation = { moneyNotExchanged: true, reason: 'Chưa trao' };
  // Money that has been booked cannot be cancelled by claiming that it never changed hands.
  expect((await driver.call('POST', `${intents}/${intent.id}/cancel`, cancellation)).status).toBe(409);
  expect(await driver.ok('GET', `/${id}`)).toMatchObject({ version, cod: { advancedVnd: AMOUNT } });
});

test('a step is confirmed only with its own photo', async () => {
  const { rider, id, prepare, photo, confirm } = await atTheSender();
  // Taken before the step exists. Moving the clock by 1 ms keeps the two times apart, because a
  // photo with exactly the step's time would count as proof.
  const tooEarly = await photo('ADVANCE');
  await clock(1);
  const { intent } = (await prepare('ADVANCE')).body;
  // All three are newer than the step. The first has the wrong kind, the second is deleted below,
  // and the last is valid.
  const [ofAnother, deleted, right] = [await photo('COLLECT'), await photo('ADVANCE'), await photo('ADVANCE')];
  expect((await play(id, 'operator', 'redact', { evidenceId: deleted })).status).toBe(200);
  // A refused confirmation leaves the step pending, which is why the right photo can still confirm
  // it at the end.
  for (const wrong of [tooEarly, ofAnother, deleted]) expect((await confirm(intent.id, wrong)).status).toBe(409);

  // A plain `fetch` with nothing but the token, because pictures are served without the version
  // header that the other calls need.
  const picture = (evidenceId: string) =>
    fetch(`${service.origin}/deliveries/${id}/cod/evidence/${evidenceId}`, {
      headers: { Authorization: `Bearer ${rider.token}` },
    });
  expect((await picture(right)).headers.get('content-type')).toBe('image/jpeg');
  expect((await picture(deleted)).status).toBe(404);
  // Riders may send photos of incidents but not of money steps, so the same call passes with
  // INCIDENT.
  expect((await sendPhoto(service, rider, id, 'ADVANCE')).status).toBe(400);
  expect((await sendPhoto(service, rider, id, 'INCIDENT')).status).toBe(200);
  expect((await confirm(intent.id, right)).status).toBe(200);
});

test('an operator settles an expired step with the amount that really changed hands', async () => {
  const { driver, id, intents, read, prepare, photo, confirm } = await atTheSender();
  const { intent } = (await prepare('ADVANCE')).body;
  const evidence = await photo('ADVANCE');
  // After twelve hours the step has expired, and even a valid photo no longer confirms it.
  await clock(12 * 3_600_000);
  expect((await confirm(intent.id, evidence)).status).toBe(409);
  // An expired step does not vanish. It stays pending with nothing booked, until an operator says
  // what happened.
  expect(await read()).toMatchObject({ cod: { state: 'PENDING_CONFIRMATION', advancedVnd: 0 } });

  await play(id, 'operator', 'settle', { actualAmountVnd: 450_000 });
  // A late confirmation is told the amount that the operator recorded. It does not book the
  // planned 500,000.
  expect((await confirm(intent.id, evidence)).body.error).toContain('450.000');
  expect(await driver.ok('GET', `${intents}/${intent.id}`)).toMatchObject({ recordedAmountVnd: 450_000 });
  const { cod } = await read();
  // The planned and the actual amount are both kept, so the difference of 50,000 stays visible.
  expect(cod).toMatchObject({
    pending: null,
    advancedVnd: 450_000,
    actualResolutions: [{ plannedAmountVnd: AMOUNT, actualAmountVnd: 450_000 }],
  });

  // Reversing removes nothing. It adds a second entry that points to the first, and the two
  // together count as 0.
  await play(id, 'operator', 'reverse', { entryId: cod?.entries[0].id });
  expect(await read()).toMatchObject({ cod: { advancedVnd: 0, entries: [{}, { reversesId: cod?.entries[0].id }] } });
  // Settling with 0 says that no money moved. The pending step is cleared and the entries stay at
  // two.
  await prepare('ADVANCE');
  await play(id, 'operator', 'settle', { actualAmountVnd: 0 });
  expect(await read()).toMatchObject({ cod: { advancedVnd: 0, pending: null, entries: { length: 2 } } });
  // The driver can start again after a reversal and a settlement with 0, and now advances the full
  // value. The second piece of evidence is the photo for this step.
  await play(id, 'driver', 'pay', { kind: 'ADVANCE' });
  expect(await read()).toMatchObject({ cod: { advancedVnd: AMOUNT, evidence: { length: 2 } } });
});

test('both sides can report a problem, and an operator closes the report', async () => {
  const { rider, driver, id, read } = await atTheSender();
  // Taken before the photo and the reports, as the base for the count of changes below.
  const { version } = await read();
  const report = {
    key: randomUUID(),
    category: 'PARTIAL_PAYMENT',
    moneyStep: 'ADVANCE',
    counterparty: 'SENDER',
    handover: 'UNKNOWN',
    principalVnd: 0,
    freightVnd: null,
    extraVnd: null,
    reason: 'Người gửi đếm thiếu',
    evidenceIds: [(await sendPhoto(service, rider, id, 'INCIDENT')).body.id],
  };
  const exceptions = `/${id}/cod/exceptions`;
  // An app that lost its answer asks by key. The 404 tells it that nothing was filed, so it may
  // send the report again.
  expect((await rider.call('GET', `${exceptions}/by-key/${report.key}`)).status).toBe(404);
  const filed = await rider.ok('POST', exceptions, report);
  // The same key returns the report already filed instead of adding another.
  expect(await rider.ok('POST', exceptions, report)).toEqual(filed);
  expect(await rider.ok('GET', `${exceptions}/by-key/${report.key}`)).toEqual(filed);
  await driver.ok('POST', exceptions, { ...report, key: randomUUID(), evidenceIds: [] });

  const closing = { state: 'CLOSED', reviewNote: 'Đã đếm lại', resolution: 'VERIFIED_RESOLVED' };
  await play(id, 'operator', 'review', { reportId: filed.id, ...closing });
  const { items } = await driver.ok('GET', exceptions);
  // The newest report comes first. Closing the rider's report leaves the driver's open.
  expect(items).toMatchObject([
    { actorRole: 'driver', state: 'OPEN' },
    { actorRole: 'rider', ...closing },
  ]);
  // Two reports and one review make three changes. The photo and the repeated report add none.
  expect((await read()).version).toBe(version + 3);

  const issue = { key: randomUUID(), reason: 'Chưa rõ tiền' };
  const opened = await rider.ok('POST', `/${id}/cod/issues`, issue);
  expect(opened).toMatchObject({ issueOpen: true, cod: { issueOpen: true, state: 'NEEDS_SUPPORT' } });
  await play(id, 'operator', 'closeIssue');
  // Sending the old key again after the case was closed must not open it a second time.
  expect(await rider.ok('POST', `/${id}/cod/issues`, issue)).toMatchObject({
    issueOpen: false,
    cod: { issueOpen: false },
  });
});

/**
 * The arguments of `play` after the order's id, so that a test can spread a move into the call.
 */
type Move = [as: string, step: string, more?: object];
/**
 * Leaves the driver even, with 500,000 advanced and 500,000 collected, and the parcel at the
 * recipient but not yet delivered.
 */
const PAID_BY_BOTH: Move[] = [
  ['driver', 'pay', { kind: 'ADVANCE' }],
  ['driver', 'PICKUP'],
  ['driver', 'ARRIVE_DROPOFF'],
  ['driver', 'pay', { kind: 'COLLECT' }],
];

// In each row the driver is owed nothing but a customer is. `transfers` are the payments that put
// this right: for the returned parcel, 500,000 back to the recipient and 500,000 back from the
// sender.
test.each<{ who: string; moves: Move[]; transfers: object[] }>([
  {
    who: 'a recipient who paid for a parcel that went back',
    moves: [...PAID_BY_BOTH, ['operator', 'return'], ['driver', 'CONFIRM_RETURN']],
    transfers: [
      { kind: 'REFUND', amountVnd: AMOUNT },
      { kind: 'RECOVER', amountVnd: AMOUNT },
    ],
  },
  {
    who: 'a recipient who paid too much',
    moves: [...PAID_BY_BOTH, ['operator', 'record', { kind: 'COLLECT', amountVnd: 50_000 }], ['driver', 'DELIVER']],
    transfers: [{ kind: 'REFUND', amountVnd: 50_000 }],
  },
  {
    who: 'a sender whom the driver never paid',
    moves: [
      ['driver', 'PICKUP', { codUnpaidHandover: true, reason: 'Chưa rõ tiền' }],
      ['operator', 'closeIssue'],
      ['driver', 'ARRIVE_DROPOFF'],
      ['driver', 'pay', { kind: 'COLLECT' }],
      ['driver', 'DELIVER'],
    ],
    transfers: [{ kind: 'ADVANCE', amountVnd: AMOUNT }],
  },
])('the case stays open until $who has got their money', async ({ moves, transfers }) => {
  const { rider, driver, id, read } = await atTheSender();
  for (const move of moves) await play(id, ...move);
  const cases = async () => (await rider.ok('GET', '/cod/cases')).items.length;
  // Nothing is outstanding for the driver, so the case is open only because of what a customer is
  // owed.
  expect(await read()).toMatchObject({ issueOpen: true, cod: { state: 'NEEDS_SUPPORT', outstandingVnd: 0 } });
  expect((await play(id, 'operator', 'closeIssue')).status).toBe(409);
  expect(await cases()).toBe(1);
  // While the case is open, neither side may delete their account.
  for (const phone of [rider, driver]) expect((await phone.send('DELETE', '/me/account')).status).toBe(409);

  // Once the missing payments are recorded, the close that was refused above succeeds, and the
  // rider may leave.
  for (const transfer of transfers) await play(id, 'operator', 'record', transfer);
  expect((await play(id, 'operator', 'closeIssue')).status).toBe(200);
  expect(await cases()).toBe(0);
  expect((await rider.send('DELETE', '/me/account')).status).toBe(200);
});

test('drivers are offered only parcels whose value they can advance', async () => {
  const rider = await connectDeliveryPhone(service, 'rider', RIDER_PHONE);
  const driver = await connectDeliveryPhone(service, 'driver', BIKE_DRIVER_PHONE);
  const offers = async () => (await driver.ok('GET', '/driver/state')).offers.length;
  const declare = (enabled: boolean, cashBudgetVnd: number) =>
    driver.call('PATCH', '/driver/cod', { enabled, cashBudgetVnd });
  // Nobody accepts this booking, so it stays an offer and each change of the budget shows in the
  // count.
  await book(rider, COD);
  expect(await offers()).toBe(1);
  // One đồng short hides the offer. A budget of exactly the value is enough, as the last
  // declaration shows.
  await declare(true, AMOUNT - 1);
  await driver.nextEvent('delivery:driverState');
  expect(await offers()).toBe(0);
  // The amount would suffice, but a driver who has switched cash orders off gets none.
  await declare(false, AMOUNT);
  expect(await offers()).toBe(0);
  await declare(true, AMOUNT);
  expect(await offers()).toBe(1);

  const account = `/__local/accounts/driver/${BIKE_DRIVER_PHONE}`;
  await service.send('PATCH', account, { codEligible: false });
  expect(await offers()).toBe(0);
  // Without the right to carry cash orders, a driver cannot switch them on but can still switch
  // them off.
  expect((await declare(true, AMOUNT)).status).toBe(403);
  expect((await declare(false, 0)).status).toBe(200);
});

test('a driver with unclear money is offered no more parcels with cash', async () => {
  const { rider, driver, id } = await atTheSender();
  // The parcel is handed over without payment and then returned. No money has moved, yet the case
  // stays open and blocks further offers of this kind.
  await play(id, 'driver', 'PICKUP', { codUnpaidHandover: true, reason: 'Chưa rõ tiền' });
  await play(id, 'operator', 'return');
  await play(id, 'driver', 'CONFIRM_RETURN');
  await book(rider, COD);
  expect((await driver.ok('GET', '/driver/state')).offers).toEqual([]);
  // Nobody is owed anything here, so the case closes without any recorded transfer and the new
  // booking is offered.
  await play(id, 'operator', 'closeIssue');
  expect((await driver.ok('GET', '/driver/state')).offers).toHaveLength(1);
});
