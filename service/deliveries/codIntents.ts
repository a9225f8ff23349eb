// The calls by which a driver prepares a money step, and confirms or cancels it.
import { z } from 'zod';
import { uuid, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { deliveryCalls, typedText } from './calls.ts';
import { type CodOrder, codOrderOf } from './codChanging.ts';
import { openFor } from './codLedger.ts';
import { cancelStep, confirmStep, prepareStep } from './codSteps.ts';
import { goodsOf } from './codView.ts';
import { checkVersions } from './commands.ts';
import { orderFor } from './orderView.ts';

const version = z.int().positive();
/**
 * `expectedRunVersion` is optional because only orders on a run need it. `faultOf` demands it for
 * those, since the schema cannot see the order.
 */
const preparation = z.strictObject({
  kind: z.enum(['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND']),
  amountVnd: vnd.positive(),
  exception: z.boolean(),
  reason: typedText(0, 300),
  expectedVersion: version,
  expectedCodVersion: version,
  expectedRunVersion: version.optional(),
  key: uuid,
});
type Preparation = z.infer<typeof preparation>;

export const codIntents: Resource = {
  routes(routes) {
    const { driver } = deliveryCalls(routes);

    driver.post('/deliveries/:id/cod/intents', { body: preparation }, ({ account, params, body, request }) => {
      const order = codOrderOf(account, params.id);
      // Apps choose the key, so a call whose answer got lost can be repeated. Using a known key
      // for another kind or amount is refused as faulty. A different reason is not compared.
      const known = order.cod.intents.get(body.key);
      if (known && (known.kind !== body.kind || known.amountVnd !== body.amountVnd)) {
        refuseFaulty(request, 'A changed step needs a new key.');
      }
      // Must come before the version checks: the repeated call names the versions from before the
      // step and would otherwise be refused. The step is returned as it is now, perhaps already
      // confirmed.
      if (known) return { intent: known, order: orderFor(order) };

      // An outdated app gets a conflict here, before `faultOf` compares its amount with what is
      // open now. Otherwise it would be blamed for a fault that is only a late view.
      checkVersions(order, body);
      if (body.expectedCodVersion !== order.cod.version) refuse(409, 'Tiền hàng vừa thay đổi. Vui lòng kiểm tra lại.');
      const fault = faultOf(order, body);
      if (fault) refuseFaulty(request, fault);
      const intent = prepareStep(order, account, body);
      return { intent, order: orderFor(order) };
    });

    // Lets an app find out whether a lost call prepared the step, before it knows the step's id.
    driver.get('/deliveries/:id/cod/intents/by-key/:key', {}, ({ account, params }) => {
      const { intents } = codOrderOf(account, params.id).cod;
      return intents.get(params.key) ?? refuse(404, 'Không tìm thấy bước tiền.');
    });

    driver.get('/deliveries/:id/cod/intents/:intentId', {}, ({ account, params }) =>
      intentOf(codOrderOf(account, params.id), params.intentId),
    );

    driver.post(
      '/deliveries/:id/cod/intents/:intentId/confirm',
      { body: z.strictObject({ evidenceId: uuid }) },
      ({ account, params, body }) => {
        const order = codOrderOf(account, params.id);
        confirmStep(order, account, intentOf(order, params.intentId), body.evidenceId);
        return orderFor(order);
      },
    );

    // The caller must state explicitly that no money changed hands: any value other than `true`
    // fails the schema.
    driver.post(
      '/deliveries/:id/cod/intents/:intentId/cancel',
      { body: z.strictObject({ moneyNotExchanged: z.literal(true), reason: typedText(3, 300) }) },
      ({ account, params, body }) => {
        const order = codOrderOf(account, params.id);
        cancelStep(order, account, intentOf(order, params.intentId), body.reason);
        return orderFor(order);
      },
    );
  },
};

/** The rules that the schema cannot express. Returns the one that is broken, or null. */
function faultOf(order: CodOrder, { kind, amountVnd, exception, reason, expectedRunVersion }: Preparation) {
  // What is still to be paid for this kind at the order's present status. The amount is judged
  // against it.
  const openVnd = openFor(kind, order.cod, goodsOf(order));
  if (expectedRunVersion === undefined && order.runId !== null) return 'expectedRunVersion is missing.';
  // `exception` must be true exactly when the amount differs from the open one. With 500,000 open,
  // paying 200,000 needs true and paying 500,000 needs false.
  if (exception !== (amountVnd !== openVnd)) return `exception is wrong: ${openVnd} is open.`;
  // A refund needs a reason even for exactly the open amount. The schema admits an empty text,
  // because ordinary steps need none.
  if ((exception || kind === 'REFUND') && reason.length < 3) return 'A reason is missing.';
  return null;
}

/**
 * The map is keyed by the app's key and not by the step's id, so this has to search the values.
 */
function intentOf({ cod }: CodOrder, id: string) {
  const intent = [...cod.intents.values()].find((one) => one.id === id);
  return intent ?? refuse(404, 'Không tìm thấy bước tiền.');
}
