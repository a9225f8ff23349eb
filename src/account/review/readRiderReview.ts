/*
 * Turns an untyped server answer into a review. The essentials are checked first, then one table
 * of readers converts the view and another each of its fields, where a value may be a text or a
 * contact.
 */
import { textIn } from '@/core/api/answerFields';
import {
  flag,
  isRecord,
  isTrue,
  type Readers,
  readFields,
  readText,
  record,
  requiredText,
} from '@/core/api/readFields';
import type { ProfileReviewField, ProfileReviewView, RiderReviewValue } from './riderReviewModel';

const value = (answer: unknown): RiderReviewValue =>
  isRecord(answer)
    ? { emergencyName: textIn(answer.emergencyName), emergencyPhone: textIn(answer.emergencyPhone) }
    : readText(answer);

const FIELD: Readers<ProfileReviewField> = {
  key: requiredText,
  label: requiredText,
  group: requiredText<ProfileReviewField['group']>,
  value,
  approvedValue: value,
  required: isTrue,
  editable: isTrue,
  image: isTrue,
  imageUrl: textIn,
  approvedImageUrl: textIn,
  status: requiredText<ProfileReviewField['status']>,
  reason: requiredText,
  fingerprint: requiredText,
  requestId: textIn,
};

const VIEW: Readers<ProfileReviewView> = {
  userId: requiredText,
  // A number stays a number, because the version is sent back with each submission.
  version: (answer) => (typeof answer === 'number' ? answer : requiredText(answer)),
  revision: Number,
  name: textIn,
  phone: textIn,
  email: textIn,
  documentsPending: isTrue,
  documentGroupsPending: record({ identity: flag, tax: flag, bank: flag }),
  // Entries that are not records are dropped. The cast relies on the array check in
  // `readRiderReview`.
  fields: (answer) => (answer as unknown[]).filter(isRecord).map((field) => readFields(field, FIELD)),
};

/** Throws if the answer holds no review, because it is then unknown what became of a change. */
export function readRiderReview(answer: unknown): ProfileReviewView {
  // `Number.isFinite` does not convert, so a revision of "2" is rejected here. An empty list of
  // fields passes.
  const isReview =
    isRecord(answer) && textIn(answer.userId) && Number.isFinite(answer.revision) && Array.isArray(answer.fields);
  if (!isReview) throw new Error('Chưa xác nhận được kết quả cập nhật.');
  return readFields(answer, VIEW);
}
