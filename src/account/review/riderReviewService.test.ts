import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { Unconfirmed } from '@/core/api/apiErrors';
import { scriptServer } from '@/core/api/scriptedServer';
import { subscribeRiderReview } from './riderReviewBroadcast';
import type { ProfileReviewView, RiderReviewChange } from './riderReviewModel';
import { RiderReviewConflictError, riderReviewService } from './riderReviewService';
import { aRiderReview } from './testReviews';

const READ = 'GET /me/rider-review';
const SEND = 'POST /me/rider-review';
const SUBMISSION = '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b003';
const RECEIPT = `GET /me/rider-review/submissions/${SUBMISSION}`;

const before = aRiderReview();
const taxCode: RiderReviewChange[] = [{ key: 'personalTaxCode', value: '0123456789' }];
const sent = { value: '0123456789', status: 'SUBMITTED', requestId: SUBMISSION } as const;
const after = aRiderReview({ personalTaxCode: sent }, { revision: 2, version: 2 });

const told = jest.fn<(view?: ProfileReviewView) => void>();
let stopListening: () => void;
beforeEach(() => {
  told.mockClear();
  stopListening = subscribeRiderReview(told);
});
afterEach(() => stopListening());

const submitTaxCode = (base = before) =>
  riderReviewService.submitBatch(base, taxCode, SUBMISSION, new AbortController().signal, () => true);

test.each([
  ['no answer', 'lost'],
  ['trouble of the server', { status: 503 }],
  ['an answer without the review', { data: null }],
] as const)('a change without a clear outcome is looked up: %s', async (_, answer) => {
  const server = scriptServer({
    [READ]: { data: before },
    [SEND]: answer,
    [RECEIPT]: { data: { id: SUBMISSION, view: after } },
  });
  expect(await submitTaxCode()).toEqual(after);
  expect(server.requests[1].body).toEqual({
    version: 1,
    submissionId: SUBMISSION,
    changes: [{ ...taxCode[0], fingerprint: 'personalTaxCode-1' }],
  });
  expect(told.mock.calls).toEqual([[after]]);
});

test.each([
  ['the server does not know it', { status: 404 }],
  ['it is the receipt of another', { data: { id: 'other', view: after } }],
  ['the receipt is empty', { data: { id: SUBMISSION, view: null } }],
])('a change that is not on record stays unconfirmed: %s', async (_, receipt) => {
  scriptServer({ [READ]: { data: before }, [SEND]: { status: 503 }, [RECEIPT]: receipt });
  await expect(submitTaxCode()).rejects.toThrow(Unconfirmed);
  expect(told).not.toHaveBeenCalled();
});

test('a refusal is final', async () => {
  const server = scriptServer({ [READ]: { data: before }, [SEND]: { status: 409 } });
  await expect(submitTaxCode()).rejects.toMatchObject({ response: { status: 409 } });
  expect(server.calls()).toEqual([READ, SEND]);
});

test('a change that has arrived is not sent again, unless it came with an earlier submission that was refused', async () => {
  const server = scriptServer({ [READ]: { data: after }, [SEND]: { data: after } });
  expect(await submitTaxCode()).toEqual(after);
  expect(server.calls()).toEqual([READ]);

  const refused = aRiderReview({ personalTaxCode: { ...sent, status: 'REJECTED', requestId: 'earlier' } });
  server.answer(READ, { data: refused });
  await submitTaxCode(refused);
  expect(server.calls()).toEqual([READ, READ, SEND]);
});

test.each([
  ['changed meanwhile', aRiderReview({ personalTaxCode: { fingerprint: 'newer' } }), RiderReviewConflictError],
  ['waits for review', aRiderReview({ personalTaxCode: { editable: false } }), RiderReviewConflictError],
  ['older than what was edited', aRiderReview({}, { revision: 0 }), 'Chưa xác nhận được kết quả cập nhật.'],
  ['of somebody else', aRiderReview({}, { userId: 'rider-2' }), 'Chưa xác nhận được kết quả cập nhật.'],
])('nothing is sent when the review on the server is another: %s', async (_, now, error) => {
  const server = scriptServer({ [READ]: { data: now } });
  await expect(submitTaxCode()).rejects.toThrow(error);
  expect(server.calls()).toEqual([READ]);
});

test('a value that is sent again keeps its submission id, until a hundred others have followed', async () => {
  const server = scriptServer({ [READ]: { data: before }, [SEND]: { data: after } });
  const submit = (value: string) =>
    riderReviewService.submit(before, 'avatar', value, new AbortController().signal, () => true);
  await submit('/a');
  await submit('/a');
  for (let number = 0; number < 100; number++) await submit(`/${number}`);
  await submit('/a');

  const ids = server.requests.filter(({ call }) => call === SEND).map(({ body }) => Object(body).submissionId);
  expect(ids[1]).toBe(ids[0]);
  expect(new Set(ids).size).toBe(102);
});
