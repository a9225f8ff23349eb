// Random deliveries with cash, in which answers get lost, buttons are pressed twice and outdated dialogs are used. In
// the end the app, the ledger and the driver's cash must agree. `SEQUENCES=1000` tries that many.
import type { CodIntent, CodStepKind } from '@/delivery/model/codRecords';
import type { DeliveryWish } from '@/delivery/model/deliveryCommand';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { BIKE_DRIVER_PHONE } from '../base/accounts.ts';
import { serviceForTests } from '../testClient.ts';
import { sendPhoto } from './testPhones.ts';

/**
 * Also the highest seed, since the seeds count up from 1.
 */
const SEQUENCES = Number(process.env.SEQUENCES ?? 15);
const MOST_PRESSES = 150;
const VALUE_VND = 500_000;

// Five seconds for each sequence and thirty for the start: 15 sequences get 105 seconds.
jest.setTimeout(SEQUENCES * 5_000 + 30_000);

const service = serviceForTests();

/**
 * Throws if a control request is refused, so that a failed preparation is not mistaken for a fault
 * in the delivery.
 */
const control = async (path: string, body?: object) => {
  const answer = await service.send('POST', `/__local/${path}`, body);
  if (answer.status >= 300) throw new Error(`${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
  return answer.body;
};

/** The driver's app, with the rules by which its screens offer the next step. */
async function startDriverApp() {
  // The modules of the app are loaded with import() further down, because static imports would be
  // evaluated before startApp has run.
  await service.startApp({ appVariant: 'driver' });
  (await import('@/platform/appInfo')).appInfo.applicationId = 'com.kivra.driver.local';
  const { useAuthStore } = await import('@/core/session/authStore');
  await useAuthStore.getState().login(BIKE_DRIVER_PHONE, '123456', 'driver');
  const { token, profile } = useAuthStore.getState();
  return {
    token: token as string,
    driverId: profile?.id as string,
    ...(await import('@/delivery/model/codRules')),
    ...(await import('@/delivery/model/deliveryActions')),
    ...(await import('@/delivery/model/deliveryCommand')),
    ...(await import('@/delivery/model/deliveryStatus')),
    ...(await import('@/delivery/store/codService')),
    ...(await import('@/delivery/store/deliveryService')),
    store: (await import('@/delivery/store/deliveryStore')).useDeliveryStore.getState,
  };
}
type App = Awaited<ReturnType<typeof startDriverApp>>;

/** Random choices that are the same for the same seed. */
function dice(seed: number) {
  let state = seed;
  const roll = () => {
    // Math.imul and the bitwise operators keep the state within 32 bits, so a seed gives the same
    // sequence on any machine.
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x6d2b79f5) | 0;
    // The shift makes the number unsigned, and the division puts it from 0 up to but not including
    // 1. An index made from it stays inside the list.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32;
  };
  return {
    chance: (share: number) => roll() < share,
    pick: <Choice>(choices: readonly Choice[]) => choices[Math.floor(roll() * choices.length)],
  };
}

/** Carries one parcel from the offer to its end. */
async function carryParcel(app: App, seed: number) {
  const { chance, pick } = dice(seed);
  const feePayer = pick(['SENDER', 'RECIPIENT']);
  const { id } = await control('deliveries', { serviceLevel: 'INSTANT', feePayer, codAmountVnd: VALUE_VND });

  const purse = new Map<string, { kind: CodStepKind; vnd: number }>(); // what really changed hands, by step
  // Open keys by the content of their request.
  const keys = new Map<string, string>();
  // Earlier readings of the order, from which outdated dialogs are played.
  const seen: DeliveryOrder[] = [];
  // What happened so far, for the message of a failing sequence.
  const story: string[] = [];

  /** Sends a request, sometimes twice at once. The request or its answer may get lost. */
  async function press<Answer>(name: string, path: string, send: () => Promise<Answer>): Promise<Answer | null> {
    // In four of ten presses something goes wrong: the request is lost, its answer is lost, or the
    // service answers with an error.
    const trouble = chance(0.4) ? pick([{ cut: 'before' }, { cut: 'after' }, { status: 503 }, { status: 408 }]) : null;
    if (trouble) await control('answers', { method: 'POST', path, ...trouble });
    // In about 12 percent of all presses, reading the order fails too, so the app cannot simply
    // look up what became of its request.
    if (trouble && chance(0.3)) await control('answers', { method: 'GET', path: `/deliveries/${id}`, status: 500 });
    const times = chance(0.15) ? 2 : 1;
    // allSettled waits for both presses even if one fails, so nothing is still under way when the
    // next step begins.
    const answers = await Promise.allSettled(Array.from({ length: times }, send));
    // Removes trouble that no request has met, or it would hit a later, unrelated one.
    await service.send('DELETE', '/__local/answers');
    // One success is enough: of two presses, one may fail while the other is answered.
    const answer = answers.find(({ status }) => status === 'fulfilled') as PromiseFulfilledResult<Answer> | undefined;
    story.push(`${name} ×${times} ${JSON.stringify(trouble)}: ${answer ? 'done' : 'failed'}`);
    return answer?.value ?? null;
  }

  /** Sends a request with its key. It keeps the key until it has been answered. */
  async function withKey<Answer>(request: object, send: (key: string) => Promise<Answer | null>) {
    // The versions are part of the request, so the same wish on a newer order gets a new key,
    // while an unchanged retry keeps the old one.
    const identity = JSON.stringify(request);
    const key = keys.get(identity) ?? crypto.randomUUID();
    keys.set(identity, key);
    const answer = await send(key);
    // After a failure the key stays, because the request may have been carried out. Otherwise the
    // retry would count as a second one.
    if (answer && chance(0.8)) keys.delete(identity); // sometimes kept, as by an outdated dialog
    return answer;
  }

  const command = (shown: DeliveryOrder, wish: DeliveryWish) => {
    const request = app.deliveryCommand(shown, wish, true);
    return withKey({ id, ...request }, (key) =>
      press(`${wish.action} on ${shown.version}`, '/deliveries/*/commands', () =>
        app.deliveryService.command(id, { ...request, key }),
      ),
    );
  };

  async function prepare(shown: DeliveryOrder, kind: CodStepKind) {
    const openVnd = shown.cod ? app.codRemaining(kind, shown.cod) : 0;
    // Sometimes half of the open amount, rounded up: 250,000 of 500,000. A part must be marked as
    // an exception and needs a reason.
    const amountVnd = chance(0.3) ? Math.ceil(openVnd / 2) : openVnd;
    const exception = amountVnd !== openVnd;
    const request = {
      kind,
      amountVnd,
      exception,
      reason: exception || kind === 'REFUND' ? 'Trao một phần' : '',
      expectedVersion: shown.version,
      expectedCodVersion: shown.cod?.version ?? 0,
      ...(shown.runVersion !== null && { expectedRunVersion: shown.runVersion }),
    };
    const prepared = await withKey({ id, ...request }, (key) =>
      press(`${kind} ${amountVnd} on ${shown.version}`, '/deliveries/*/cod/intents', () =>
        app.deliveryCodService.prepare(id, { ...request, key }),
      ),
    );
    return prepared?.order ?? null;
  }

  /** Confirms a step. The money changes hands once, however often the driver presses. */
  async function confirm({ id: stepId, kind, amountVnd }: CodIntent) {
    const isPending = seen.at(-1)?.cod?.pending?.id === stepId; // an outdated dialog may confirm a step that has ended
    // Noted before the request is sent: the cash has been handed over even if the confirmation
    // gets lost. A second press finds the step in the purse and adds nothing.
    if (isPending && !purse.has(stepId)) purse.set(stepId, { kind, vnd: amountVnd });
    // A new photo for each attempt, so a repeated confirmation may name another one.
    const photo = await sendPhoto(service, app, id, kind);
    return press(`confirm ${kind}`, '/deliveries/*/cod/intents/*/confirm', () =>
      app.deliveryCodService.confirm(id, stepId, photo.body.id),
    );
  }

  const cancel = ({ id: stepId }: CodIntent) =>
    press('cancel step', '/deliveries/*/cod/intents/*/cancel', () =>
      app.deliveryCodService.cancelIntent(id, stepId, 'Chưa trao tiền'),
    );

  /** Plays an operator, who settles the pending step or sends the parcel back. */
  async function operate({ status, cod }: DeliveryOrder) {
    const play = (step: string, more: object = {}) =>
      control(`deliveries/${id}/play`, { as: 'operator', step, ...more });
    if (cod?.pending) {
      const { id: stepId, kind, amountVnd } = cod.pending;
      // If the cash has changed hands, the operator must settle with that amount. Otherwise it is
      // nothing or half, for example 250,000 of 500,000.
      const given = purse.get(stepId) ?? { kind, vnd: pick([0, Math.floor(amountVnd / 2)]) };
      // The purse takes over the settled amount, so that it can be compared with the ledger at the
      // end.
      purse.set(stepId, given);
      story.push(`settled with ${given.vnd}`);
      await play('settle', { actualAmountVnd: given.vnd });
    } else if (status === 'PICKED_UP' || status === 'ARRIVED_DROPOFF') {
      story.push('sent back');
      await play('return');
    }
  }

  /** The steps that the screens offer for this order. */
  function nextSteps(shown: DeliveryOrder): (() => Promise<DeliveryOrder | null>)[] {
    const pending = shown.cod?.pending;
    if (pending && app.codCanConfirmPending(pending, app.driverId)) {
      // Once the cash has been handed over, cancelling is not offered, as the ledger would then
      // miss it. Before that, one choice in five is to cancel.
      return purse.has(pending.id) || chance(0.8) ? [() => confirm(pending)] : [() => cancel(pending)];
    }
    // The main button counts as a step only if the app does not block it. An empty list therefore
    // means that the screens offer nothing.
    const action = app.deliveryPrimaryAction(shown);
    const isBlocked = !action || app.deliveryPrimaryBlockReason(shown, action.action) !== null;
    return [
      ...app.codActions(shown).map((kind) => () => prepare(shown, kind)),
      ...(isBlocked ? [] : [() => command(shown, { action: action.action, cashCollected: action.collectsFee })]),
    ];
  }

  const read = async () => {
    const order = await app.deliveryService.read(id);
    app.store().acceptOrder(order);
    // Kept for outdated dialogs. The last entry also tells confirm which step is pending now.
    seen.push(order);
    return order;
  };

  await app.store().refresh('driver');
  const offer = app.store().driverState?.offers.find(({ order }) => order.id === id);
  if (!offer) throw new Error('The driver has no offer.');
  const accept = () =>
    press('accept', '/deliveries/offers/*/accept', () =>
      app.deliveryService.accept(offer.id, id, app.driverId, () => true),
    );
  // Accepting is repeated until an answer arrives. Each attempt adds a line to the story, so the
  // loop gives up after 21 failures.
  while (!(await accept())) {
    if (story.length > 20) throw new Error(`The offer cannot be accepted.\n${story.join('\n')}`);
  }

  let order = await read();
  for (let presses = 0; presses < MOST_PRESSES; presses += 1) {
    await app.store().refresh('driver');
    const isOpen = app.deliveryIsOpen(order.status);
    const steps = nextSteps(order);
    // An open order must offer a step and must be the one that the app holds as active, or the
    // driver would be stuck.
    if (isOpen && (steps.length === 0 || app.store().active?.id !== id)) {
      throw new Error(`No next step.\n${story.join('\n')}`);
    }
    // A closed order can still have steps, such as money to give back, so the sequence ends only
    // when none are left.
    if (!isOpen && steps.length === 0) {
      // A driver with an open case is offered no more parcels with cash.
      if (order.cod?.issueOpen) await control(`deliveries/${id}/play`, { as: 'operator', step: 'closeIssue' });
      break;
    }

    // The steps were worked out before this, so after the operator acts the driver presses a
    // button of an outdated screen.
    if (chance(0.05)) await operate(order);
    // In one of five turns the steps come from an earlier reading. If that one offers none, the
    // current steps are used.
    const old = chance(0.2) ? nextSteps(pick(seen)) : [];
    const answer = await pick(old.length > 0 ? old : steps)();
    if (answer) app.store().acceptOrder(answer);
    // Read again even after a failure, since the request may have been carried out without its
    // answer. If the presses run out, the checks of the test judge the order as it is.
    order = await read();
  }
  return { order, purse: [...purse.values()], story };
}

test('no money gets lost, and the driver always has a next step', async () => {
  const app = await startDriverApp();
  for (let seed = 1; seed <= SEQUENCES; seed += 1) {
    const { order, purse, story } = await carryParcel(app, seed);
    // Adds up the cash of one kind of step from the purse, independently of the ledger.
    const changedHands = (wanted: CodStepKind) =>
      purse.reduce((sum, { kind, vnd }) => (kind === wanted ? sum + vnd : sum), 0);
    const { cod, status } = order;
    const result = {
      status,
      advancedVnd: cod?.advancedVnd,
      collectedVnd: cod?.collectedVnd,
      refundedVnd: cod?.refundedVnd,
      outstandingVnd: cod?.outstandingVnd,
    };
    // The ledger must show what really changed hands, with nothing outstanding, whether the parcel
    // was delivered or returned.
    const wanted = {
      status: expect.stringMatching(/^(DELIVERED|RETURNED)$/),
      advancedVnd: changedHands('ADVANCE'),
      collectedVnd: changedHands('COLLECT'),
      refundedVnd: changedHands('REFUND'),
      outstandingVnd: 0,
    };
    try {
      expect(result).toEqual(wanted);
      // The driver pays out advances and refunds and takes in collections and recoveries. Both
      // sides must be equal: 500,000 advanced and 500,000 collected leave the driver with no gain
      // or loss.
      expect(changedHands('ADVANCE') + changedHands('REFUND')).toBe(changedHands('COLLECT') + changedHands('RECOVER'));
    } catch (error) {
      // Names the seed and adds the story, so that the failing sequence can be followed press by
      // press.
      throw new Error(`Sequence ${seed}: ${(error as Error).message}\n${story.join('\n')}`);
    }
  }
});
