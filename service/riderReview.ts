// The rider's reviewed values: proposed by the rider, verified or rejected by an operator.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, findAccount } from './base/accounts.ts';
import { phone, uuid } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { sendEvent } from './base/sockets.ts';
import { keep } from './base/state.ts';
import { isStoredPicture, receivePicture } from './base/uploads.ts';

/**
 * Keeps the values that a rider proposes apart from those that an operator has approved. A
 * submission names the version and fingerprints the rider saw; if these are still current and the
 * values pass, the fields become `SUBMITTED` while the approved values stay in use. The local
 * route then verifies, rejects or sets fields. Each of these changes raises the revision and
 * notifies the rider, so anything prepared from an older view is refused. A review is created the
 * first time it is needed.
 */
const KINDS = [
  { key: 'avatar', label: 'Ảnh đại diện', group: 'personal', image: true, required: false },
  { key: 'emergencyContact', label: 'Người liên hệ khẩn cấp', group: 'personal', image: false, required: false },
  { key: 'cccdNumber', label: 'Số CCCD', group: 'identity', image: false, required: true },
  { key: 'cccdFrontUrl', label: 'CCCD mặt trước', group: 'identity', image: true, required: true },
  { key: 'cccdBackUrl', label: 'CCCD mặt sau', group: 'identity', image: true, required: true },
  { key: 'personalTaxCode', label: 'Mã số thuế', group: 'tax', image: false, required: false },
  { key: 'bankName', label: 'Ngân hàng', group: 'bank', image: false, required: true },
  { key: 'bankAccount', label: 'Số tài khoản', group: 'bank', image: false, required: true },
  { key: 'bankAccountHolder', label: 'Chủ tài khoản', group: 'bank', image: false, required: true },
  { key: 'bankQr', label: 'QR nhận tiền', group: 'bank', image: true, required: true },
] as const;

/**
 * Derived from the table, as are the key schema, the initial fields and the view, so a new row
 * there reaches all of them.
 */
type Key = (typeof KINDS)[number]['key'];
type Value = string | { emergencyName: string | null; emergencyPhone: string | null } | null;

/**
 * `value` is the latest proposal and `approvedValue` the one in use. They can differ while a field
 * is submitted or rejected.
 */
interface Field {
  value: Value;
  approvedValue: Value;
  status: 'MISSING' | 'UNREVIEWED' | 'SUBMITTED' | 'VERIFIED' | 'REJECTED';
  reason: string;
  /**
   * Random, not computed from the value: every submission, decision or test setting replaces it,
   * even when the value stays the same.
   */
  fingerprint: string;
  requestId: string | null;
  /** Set by a test. Without it, `isEditable` decides. */
  editable?: boolean;
}

interface Review {
  revision: number;
  fields: Record<Key, Field>;
  submissions: Map<string, unknown>; // by request id: the answer to each submission
}

const state = keep('riderReviews', () => ({ reviews: new Map<string, Review>() }));

const keyOfField = z.enum(KINDS.map((kind) => kind.key));
const fieldValue = z.union([
  z.string(),
  z.strictObject({ emergencyName: z.string().nullable(), emergencyPhone: z.string().nullable() }),
  z.null(),
]);

const submission = z.strictObject({
  version: z.number(),
  submissionId: uuid,
  changes: z.array(z.strictObject({ key: keyOfField, value: fieldValue, fingerprint: z.string() })).min(1),
});
const decision = z.strictObject({
  as: z.literal('operator'),
  step: z.enum(['verify', 'reject']),
  keys: z.array(keyOfField).optional(), // without keys, all fields that wait for review
  reason: z.string().optional(),
});
const stateOfField = z.strictObject({
  value: fieldValue.optional(),
  approvedValue: fieldValue.optional(),
  status: z.enum(['MISSING', 'UNREVIEWED', 'SUBMITTED', 'VERIFIED', 'REJECTED']).optional(),
  reason: z.string().optional(),
  editable: z.boolean().optional(),
});
const fieldsToSet = z.strictObject({
  as: z.literal('operator'),
  step: z.literal('set'),
  fields: z.partialRecord(keyOfField, stateOfField),
});
type Changes = z.infer<typeof submission>['changes'];

export const riderReview: Resource = {
  routes({ rider, local }) {
    rider.get('/me/rider-review', {}, ({ account }) => viewOf(account));
    rider.post('/me/rider-identity/uploads', {}, ({ request }) => receivePicture(request, 'rider-identity'));

    rider.post('/me/rider-review', { body: submission }, ({ account, body }) => {
      const review = reviewOf(account);
      const earlier = review.submissions.get(body.submissionId);
      // A repeated submission gets its first answer again. This must precede the version check:
      // the first attempt raised the revision, say from 1 to 2, so the repeat would otherwise be
      // refused as outdated.
      if (earlier) return earlier;

      // One outdated change refuses the whole submission. The version catches changes anywhere in
      // the profile, the fingerprint those to a single field.
      if (body.version !== review.revision || body.changes.some((change) => isOutdated(review, change))) {
        refuse(409, 'Hồ sơ vừa thay đổi. Vui lòng kiểm tra lại rồi gửi.');
      }
      // Runs before the first write, so a refused submission changes nothing.
      checkValues(review, body.changes);
      for (const { key, value } of body.changes) {
        const { approvedValue } = review.fields[key];
        // `newField` starts with no approved value, so the old one is put back; otherwise merely
        // proposing a new value would withdraw the one in use.
        review.fields[key] = { ...newField(value, 'SUBMITTED'), approvedValue, requestId: body.submissionId };
      }
      // Raised before the view is built, so the answer carries the version that the rider's next
      // submission must name.
      review.revision += 1;
      const view = viewOf(account);
      // The view holds copies of the fields, so later decisions do not alter this stored answer.
      review.submissions.set(body.submissionId, view);
      sendEvent(account, 'rider:profileReviewUpdated');
      return view;
    });

    rider.get('/me/rider-review/submissions/:submissionId', {}, ({ account, params }) => {
      const view = reviewOf(account).submissions.get(params.submissionId);
      return view ? { id: params.submissionId, view } : refuse(404, 'Không tìm thấy lần gửi này.');
    });

    local.post('/__local/rider-reviews/:phone/play', { body: z.union([decision, fieldsToSet]) }, ({ params, body }) => {
      const account = findAccount('rider', phone.parse(params.phone)) ?? refuse(404, 'There is no such rider.');
      if (body.step === 'set') setFields(account, body.fields);
      else decide(account, body);
      return { ok: true };
    });
  },
};

/** The values in use, approved by an operator. */
export const approvedRiderValue = (account: Account, key: Key) => reviewOf(account).fields[key].approvedValue;

/** The review's view also shows the account's name, phone and e-mail, so it has changed with them. */
export function accountChanged(account: Account) {
  // Without this, `reviewOf` would create a rider's review for a driver.
  if (account.role !== 'rider') return;
  reviewOf(account).revision += 1;
  sendEvent(account, 'rider:profileReviewUpdated');
}

function decide(account: Account, { step, keys, reason }: z.infer<typeof decision>) {
  const { fields } = reviewOf(account);
  // Keys that are named are decided whatever their status; without keys, only submitted fields
  // are.
  const decided = keys ?? KINDS.map(({ key }) => key).filter((key) => fields[key].status === 'SUBMITTED');
  for (const key of decided) {
    const field = fields[key];
    if (step === 'reject') {
      // Leaves `approvedValue` alone, so the previously approved value stays in use after a
      // rejection.
      Object.assign(field, { status: 'REJECTED', reason: reason ?? 'Ảnh hoặc thông tin chưa rõ. Vui lòng gửi lại.' });
    } else if (isEmpty(field.value)) {
      // Verifying an empty value approves its removal, so the field returns to `MISSING` instead
      // of `VERIFIED`.
      Object.assign(field, { value: null, approvedValue: null, status: 'MISSING', reason: '' });
    } else {
      Object.assign(field, { approvedValue: field.value, status: 'VERIFIED', reason: '' });
    }
    field.fingerprint = randomUUID();
  }
  fieldsChanged(account, decided);
}

/** Lets tests set states that no call of this file leads to. Fields that are not named stay as they are. */
function setFields(account: Account, told: z.infer<typeof fieldsToSet>['fields']) {
  const { fields } = reviewOf(account);
  const keys = Object.keys(told) as Key[];
  // Only the properties that were sent are overwritten. The fingerprint changes even for an empty
  // entry.
  for (const key of keys) Object.assign(fields[key], told[key], { fingerprint: randomUUID() });
  fieldsChanged(account, keys);
}

function fieldsChanged(account: Account, keys: Key[]) {
  // The account shows the approved picture, not the proposed one, so it is copied only after a
  // decision or a test setting, and before the rider is notified.
  if (keys.includes('avatar')) account.avatar = reviewOf(account).fields.avatar.approvedValue as string | null;
  accountChanged(account);
}

/** A rider who removes the emergency contact sends one without name and phone. */
const isEmpty = (value: Value) =>
  value === null || (typeof value === 'object' && !value.emergencyName && !value.emergencyPhone);

function reviewOf(account: Account): Review {
  const known = state.reviews.get(account.id);
  if (known) return known;
  const fields = Object.fromEntries(KINDS.map(({ key }) => [key, newField(null, 'MISSING')])) as Record<Key, Field>;
  // A picture the account already has counts as approved. This happens only when the review is
  // created.
  if (account.avatar) fields.avatar = { ...newField(account.avatar, 'VERIFIED'), approvedValue: account.avatar };
  const review = { revision: 1, fields, submissions: new Map() };
  state.reviews.set(account.id, review);
  return review;
}

const newField = (value: Value, status: Field['status']): Field => ({
  value,
  approvedValue: null,
  status,
  reason: '',
  fingerprint: randomUUID(),
  requestId: null,
});

const isPending = (review: Review, group: string) =>
  KINDS.some((kind) => kind.group === group && review.fields[kind.key].status === 'SUBMITTED');

/** A document cannot be edited while any of its group is under review; avatar and emergency contact stand alone. */
function isEditable(review: Review, { key, group }: (typeof KINDS)[number]) {
  const { editable, status } = review.fields[key];
  // `??` lets an explicit `false` from a test win too. Otherwise, with `bankName` submitted,
  // `bankQr` is closed as well, while a submitted avatar leaves the emergency contact open.
  return editable ?? (group === 'personal' ? status !== 'SUBMITTED' : !isPending(review, group));
}

function isOutdated(review: Review, { key, fingerprint }: Changes[number]) {
  const kind = KINDS.find((known) => known.key === key);
  return review.fields[key].fingerprint !== fingerprint || !kind || !isEditable(review, kind);
}

/**
 * Gathers the errors of all fields and refuses once at the end, so the rider sees them together. A
 * later check may replace the message of an earlier one for the same key.
 */
function checkValues(review: Review, changes: Changes) {
  const fieldErrors: Record<string, string> = {};
  // If a key is sent twice, the last value counts, just as the last one wins when the changes are
  // written.
  const sent = new Map(changes.map(({ key, value }) => [key, value]));
  const check = (key: Key, pattern: RegExp, message: string) => {
    const value = sent.get(key);
    // Null and unsent values pass, but an empty string fails each of the patterns, so clearing the
    // tax code takes null.
    if (typeof value === 'string' && !pattern.test(value)) fieldErrors[key] = message;
  };
  check('cccdNumber', /^[0-9]{12}$/, 'Số CCCD gồm 12 chữ số.');
  check('bankAccount', /^[0-9]{8,16}$/, 'Số tài khoản gồm 8 đến 16 chữ số.');
  check('personalTaxCode', /^[0-9]{10,13}$/, 'Mã số thuế gồm 10 đến 13 chữ số.');

  for (const { key, image, label } of KINDS) {
    const value = sent.get(key);
    // A picture must be the field's current value or a stored upload. Null is let through below,
    // so the avatar can be removed.
    const isKnown = value === review.fields[key].value || (typeof value === 'string' && isStoredPicture(value));
    if (image && value && !isKnown) fieldErrors[key] = `${label}: vui lòng chọn lại ảnh.`;
  }
  for (const group of ['identity', 'bank']) {
    const keys = KINDS.filter((kind) => kind.group === group).map((kind) => kind.key);
    const missing = keys.filter((key) => !sent.get(key));
    // A group that is not mentioned at all is skipped. Once one of its keys is sent, all must come
    // with values: `bankAccount` alone brings errors for `bankName`, `bankAccountHolder` and
    // `bankQr`.
    if (missing.length === keys.length && !keys.some((key) => sent.has(key))) continue;
    for (const key of missing) fieldErrors[key] = 'Vui lòng bổ sung thông tin này.';
  }
  if (Object.keys(fieldErrors).length > 0) refuse(422, 'Thông tin chưa hợp lệ.', undefined, { fieldErrors });
}

function viewOf(account: Account) {
  const review = reviewOf(account);
  const pending = {
    identity: isPending(review, 'identity'),
    tax: isPending(review, 'tax'),
    bank: isPending(review, 'bank'),
  };
  return {
    userId: account.id,
    version: review.revision,
    revision: review.revision,
    name: account.name,
    phone: account.phone,
    email: account.email,
    documentsPending: pending.identity || pending.tax || pending.bank,
    documentGroupsPending: pending,
    fields: KINDS.map((kind) => {
      const field = review.fields[kind.key];
      // The order matters: `field` may carry a test's `editable`, and the computed one after it
      // replaces it, so the view always holds a definite boolean.
      return {
        ...kind,
        ...field,
        editable: isEditable(review, kind),
        imageUrl: kind.image ? field.value : null,
        approvedImageUrl: kind.image ? field.approvedValue : null,
      };
    }),
  };
}
