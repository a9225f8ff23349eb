/*
 * Checks what a driver is told when the server's answer to a money step or a report is lost, late
 * or unreadable. A scripted server answers each route, the real services run against it, and
 * `outcome` turns the result into a value or an error text. Fake timers let the waiting pass at
 * once.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { blankCodExceptionDraft, codExceptionInput } from '../model/codExceptionDraft';
import type { CodIntent } from '../model/codRecords';
import type { CodIntentRequest } from '../model/codRequests';
import { aCod, aCodIntent, aDelivery } from '../model/testDeliveries';
import { deliveryCodExceptionService } from './codExceptionService';
import { deliveryCodService } from './codService';
import { deliveryFailureText } from './deliveryFailures';

const intent = aCodIntent();
/**
 * At version 7 the order is one ahead of the `expectedVersion` 6 in the request, as after a
 * recorded step.
 */
const order = aDelivery({ version: 7, cod: aCod({ pending: intent }) });
const PATH = `/deliveries/${order.id}`;
const PREPARE = `POST ${PATH}/cod/intents`;
const PREPARED = `GET ${PATH}/cod/intents/by-key/key-1`;
const CONFIRM = `POST ${PATH}/cod/intents/${intent.id}/confirm`;
const INTENT = `GET ${PATH}/cod/intents/${intent.id}`;
const READ = `GET ${PATH}`;
const FAILED = 'Chưa xác nhận được; không trao tiền lần nữa.';

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

/** The answer, or the error text for the driver. */
async function outcome<Answer>(sent: Promise<Answer>): Promise<Answer | string | null> {
  // The catch is attached before the clock moves, so that a rejection during those 90 seconds is
  // already handled.
  const settled = sent.catch((error) => deliveryFailureText(error, FAILED));
  // Lets time limits and pauses run out. A silent server would otherwise leave the promise
  // pending.
  await jest.advanceTimersByTimeAsync(90_000);
  return settled;
}

const request: CodIntentRequest = {
  kind: 'ADVANCE',
  amountVnd: 500_000,
  exception: false,
  reason: '',
  expectedVersion: 6,
  expectedCodVersion: 1,
  key: 'key-1',
};

// Each row has the answer to the sending, the answer to the lookup by key, and whether the step
// counts as prepared. In the unreadable row the order is missing beside the intent. The 408 row
// must fail although the lookup would find the intent.
test.each<[string, ScriptedAnswer, ScriptedAnswer, boolean]>([
  ['busy, but it was prepared', { status: 502 }, { data: intent }, true],
  ['lost, but it was prepared', 'lost', { data: intent }, true],
  ['unreadable, but it was prepared', { data: { intent } }, { data: intent }, true],
  ['lost, and it never arrived', 'lost', { status: 404 }, false],
  ['too late', { status: 408 }, { data: intent }, false],
])('a money step whose preparation is answered with %s', async (_, answer, lookup, isPrepared) => {
  scriptServer({ [PREPARE]: answer, [PREPARED]: lookup, [READ]: { data: order } });
  const prepared = await outcome(deliveryCodService.prepare(order.id, request));
  expect(prepared).toEqual(isPrepared ? { intent, order } : FAILED);
});

const otherAmount = (recorded: string) => `Bước tiền đã được xác minh ${recorded}đ. Số dự kiến là 500.000đ.`;
const done = { state: 'CONFIRMED', recordedAmountVnd: 500_000 } as const;

// Each row has the answer to the confirmation, what the step looks like when read afterwards, and
// the end result. The fields are laid over the prepared intent, so an empty object leaves it as it
// was. A recorded 0 is a real amount and must be reported as such. After the 409 the server's own
// text wins, although the step would read as done.
test.each<[string, ScriptedAnswer, Partial<CodIntent> | 'lost', unknown]>([
  ['silence, but the money is recorded', 'silent', done, order],
  [
    'busy, and another amount is recorded',
    { status: 500 },
    { ...done, recordedAmountVnd: 450_000 },
    otherAmount('450.000'),
  ],
  ['busy, and an operator has found another amount', { status: 408 }, { recordedAmountVnd: 0 }, otherAmount('0')],
  ['lost, and the step still waits', 'lost', {}, FAILED],
  ['lost, and the step is another one', 'lost', { ...done, id: 'intent-2' }, FAILED],
  ['lost, and the step cannot be read', 'lost', 'lost', FAILED],
  ['a refusal', { status: 409, data: { error: 'Bước tiền đã hết hạn.' } }, done, 'Bước tiền đã hết hạn.'],
])('a money step whose confirmation is answered with %s', async (_, answer, found, end) => {
  const server = scriptServer({
    [CONFIRM]: answer,
    [INTENT]: found === 'lost' ? 'lost' : { data: { ...intent, ...found } },
    [READ]: { data: order },
  });
  expect(await outcome(deliveryCodService.confirm(order.id, intent.id, 'photo-1'))).toEqual(end);
  // However the first attempt ends, the confirmation is posted once. The outcome is learnt by
  // reading the step.
  expect(server.calls().filter((call) => call === CONFIRM)).toHaveLength(1);
});

test('a report without an answer is looked for by its key', async () => {
  const report = codExceptionInput(
    { ...blankCodExceptionDraft(), reason: 'Thiếu 50.000đ', principal: '450.000' },
    'key-1',
  );
  // The stored report in this test has no key, so the key is split off and serves for the lookup
  // path.
  const { key, ...statement } = report;
  const stored = {
    ...statement,
    id: 'report-1',
    state: 'OPEN',
    createdAt: '2026-01-31T01:30:00.000Z',
    actorRole: 'driver',
    reviewNote: '',
    resolution: null,
    reviewEvidenceIds: [],
  };
  const server = scriptServer({
    [`POST ${PATH}/cod/exceptions`]: { status: 503 },
    [`GET ${PATH}/cod/exceptions/by-key/${key}`]: { data: stored },
  });
  expect(await outcome(deliveryCodExceptionService.report(order.id, report))).toEqual(stored);

  // The lookup still has the report, but a 408 does not lead to it, unlike the 503 above.
  server.answer(`POST ${PATH}/cod/exceptions`, { status: 408 });
  expect(await outcome(deliveryCodExceptionService.report(order.id, report))).toBe(FAILED);
});
