// Random actions of drivers, operators and the network: the ledger must always agree with the money that changed hands.
import { randomNumbers } from '@/core/api/randomNumbers';
import type { CodIntent, CodStepKind } from '@/delivery/model/codRecords';
import { codActions } from '@/delivery/model/codRules';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { BIKE_DRIVER_PHONE } from '../base/accounts.ts';
import { closePhones } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';
import { commandOn, connectDeliveryPhone, type DeliveryPhone, preparationOn, sendPhoto } from './testPhones.ts';

const ORDERS = Number(process.env.PARCELS ?? 60);
const MOVES = 25;
const KINDS: CodStepKind[] = ['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND'];
const NEXT: Record<string, string> = {
  ACCEPTED: 'ARRIVE_PICKUP',
  ARRIVED_PICKUP: 'PICKUP',
  PICKED_UP: 'ARRIVE_DROPOFF',
  ARRIVED_DROPOFF: 'DELIVER',
  RETURNING: 'CONFIRM_RETURN',
};

const HANDOVERS = ['ARRIVED_PICKUP', 'ARRIVED_DROPOFF', 'RETURNING'];

const service = serviceForTests();

afterEach(closePhones);

/** Carries one parcel, with random trouble. Counts the money that people really hand each other in `moved`. */
async function carry(driver: DeliveryPhone, seed: number) {
  const { upTo, oneOf } = randomNumbers(seed + 1);
  const someAmount = () => 50_000 * (1 + upTo(12));
  const play = (step: string, more: object = {}) =>
    service.send('POST', `/__local/deliveries/${id}/play`, { as: 'operator', step, ...more });
  const booking = { serviceLevel: 'INSTANT', codAmountVnd: 100_000 * (1 + upTo(9)) };
  const { id } = (await service.send('POST', '/__local/deliveries', booking)).body;
  await play('accept', { as: 'driver', phone: BIKE_DRIVER_PHONE });

  const moved = { ADVANCE: 0, COLLECT: 0, RECOVER: 0, REFUND: 0 };
  /** The money that changed hands at the pending step. The ledger has no entry for it yet. */
  let handed: { stepId: string; amountVnd: number } | null = null;
  const seen: DeliveryOrder[] = [];
  const sent: { path: string; body: object }[] = [];

  /** Sends a request. Returns whether it was carried out, or null if that is unknown. */
  async function send(path: string, body: object) {
    sent.push({ path, body });
    const answer = await driver.call('POST', `/${id}${path}`, body).catch(() => null);
    return !answer || answer.status >= 500 ? null : answer.status === 200;
  }

  /** Reads the order, and compares its ledger with the money in people's hands. */
  async function look() {
    const order: DeliveryOrder = await driver.ok('GET', `/${id}`);
    const cod = order.cod ?? fail();
    if (handed?.stepId !== cod.pending?.id) handed = null;
    for (const kind of KINDS) {
      const booked = cod.entries.reduce((sum, entry) => sum + (entry.kind === kind ? entry.amountVnd : 0), 0);
      const notYetBooked = handed && cod.pending?.kind === kind ? handed.amountVnd : 0;
      expect([seed, kind, booked + notYetBooked]).toEqual([seed, kind, moved[kind]]);
    }
    const { ADVANCE, COLLECT, RECOVER, REFUND } = moved;
    if (!handed) expect(cod.outstandingVnd).toBe(Math.max(0, ADVANCE - RECOVER - (COLLECT - REFUND)));

    const last = seen.at(-1);
    if (last && JSON.stringify(last.cod?.entries) !== JSON.stringify(cod.entries)) {
      expect(order.version).toBeGreaterThan(last.version);
      expect(cod.version).toBeGreaterThan(last.cod?.version ?? 0);
    }
    seen.push(order);
    // If neither sender nor recipient is owed or owes anything, the driver has got all their own money back.
    const isSettled = Object.values(lackingAtTheEnd(order)).every((amountVnd) => amountVnd === 0);
    if (!NEXT[order.status] && !isSettled) expect([seed, await isFollowed()]).toEqual([seed, true]);
    return { order, cod, pending: cod.pending, isSettled };
  }

  /** What sender and recipient are still owed if the parcel stays where it is. Negative: they have too much. */
  function lackingAtTheEnd({ status, cod }: DeliveryOrder) {
    const priceVnd = status === 'DELIVERED' ? (cod?.amountVnd ?? 0) : 0;
    return {
      senderVnd: priceVnd - (moved.ADVANCE - moved.RECOVER),
      recipientVnd: moved.COLLECT - moved.REFUND - priceVnd,
    };
  }

  /** Whether the order is in the list of unsettled orders. */
  const isFollowed = async () =>
    (await driver.ok('GET', '/cod/cases')).items.some((one: DeliveryOrder) => one.id === id);

  function handOver({ id: stepId, kind }: CodIntent, amountVnd: number) {
    handed = { stepId, amountVnd };
    moved[kind] += amountVnd;
  }

  async function confirm(step: CodIntent) {
    const { body } = await sendPhoto(service, driver, id, step.kind);
    await send(`/cod/intents/${step.id}/confirm`, { evidenceId: body.id });
  }

  const settle = () => play('settle', { actualAmountVnd: handed?.amountVnd ?? 0 });

  /** Takes the next step of an honest driver. Returns false if nothing is left to do. */
  async function goOn() {
    const { order, pending } = await look();
    const [kind] = codActions(order);
    if (pending && !handed) handOver(pending, pending.amountVnd);
    else if (pending && handed?.amountVnd === pending.amountVnd) await confirm(pending);
    else if (pending) await settle();
    else if (kind) await send('/cod/intents', preparationOn(order, kind));
    else if (NEXT[order.status]) await send('/commands', commandOn(order, NEXT[order.status], { codVersion: 1 }));
    else return false;
    return true;
  }

  const mishaps = {
    async oldDialog() {
      const { order } = await look();
      const shown = oneOf(...seen);
      const isDone = await send('/cod/intents', preparationOn(shown, oneOf(...KINDS), someAmount()));
      if (shown.version < order.version) expect(isDone).not.toBe(true);
    },
    async pressedAgain() {
      const { pending } = await look();
      // Repeats an earlier request, but not one for the pending step: its outcome is not decided yet.
      const known = sent.filter(({ path }) => !pending || !path.includes(pending.id));
      if (known.length === 0) return;
      const { path, body } = oneOf(...known);
      await send(path, body);
    },
    async partOfTheMoney() {
      const { order, pending } = await look();
      const kind = oneOf(...KINDS);
      if (pending && !handed) handOver(pending, someAmount());
      else if (!pending) await send('/cod/intents', preparationOn(order, kind, someAmount()));
    },
    async noMoney() {
      const { pending } = await look();
      const reason = { moneyNotExchanged: true, reason: 'Chưa trao' };
      if (pending && !handed) await send(`/cod/intents/${pending.id}/cancel`, reason);
    },
    async tooLate() {
      const { pending } = await look();
      if (!pending) return;
      await service.send('POST', '/__local/clock', { aheadMs: 12 * 3_600_000 });
      await confirm(pending);
      await settle();
    },
    async unpaidHandover() {
      const { order } = await look();
      const unpaid = { codVersion: 1, codUnpaidHandover: true, reason: 'Tiền chưa rõ' };
      if (HANDOVERS.includes(order.status)) await send('/commands', commandOn(order, NEXT[order.status], unpaid));
    },
    async swipedOn() {
      const { order } = await look();
      if (NEXT[order.status]) await send('/commands', commandOn(order, NEXT[order.status], { codVersion: 1 }));
    },
    closedTooEarly: () => play('closeIssue'),
    wayBack: () => play(oneOf('return', 'cancel')),
  };

  for (let count = 0; count < MOVES; count++) await (upTo(10) < 6 ? goOn() : oneOf(...Object.values(mishaps))());
  for (let count = 0; await goOn(); count++) if (count > 50) throw new Error(`Parcel ${seed} has no end.`);

  // An operator cannot close the case before everybody has got their money.
  const { order, cod, isSettled } = await look();
  await play('closeIssue');
  expect([seed, await isFollowed()]).toEqual([seed, !isSettled]);
  const { senderVnd, recipientVnd } = lackingAtTheEnd(order);
  const putRight = async (kind: CodStepKind, amountVnd: number) =>
    amountVnd > 0 && (await play('record', { kind, amountVnd }));
  await putRight('ADVANCE', senderVnd);
  await putRight('RECOVER', -senderVnd);
  await putRight('REFUND', recipientVnd);
  await putRight('COLLECT', -recipientVnd);
  await play('closeIssue');
  expect([seed, await isFollowed()]).toEqual([seed, false]);
  return cod.entries.length;
}

test(`${ORDERS} parcels with outdated dialogs, repeated keys and lost answers: no money appears or disappears`, async () => {
  const driver = await connectDeliveryPhone(service, 'driver', BIKE_DRIVER_PHONE);
  const paths = ['', '/*/confirm', '/*/cancel'].map((below) => `/deliveries/*/cod/intents${below}`);
  await service.send('PUT', '/__local/weather', {
    seed: 20,
    paths: [...paths, '/deliveries/*/commands'],
    cutBefore: 0.1,
    cutAfter: 0.15,
    fail: 0.05,
  });
  let entries = 0;
  for (let seed = 0; seed < ORDERS; seed++) entries += await carry(driver, seed);
  expect(entries).toBeGreaterThan(ORDERS);
}, 600_000);
