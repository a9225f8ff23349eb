import { PERSONAL_TAX_CODE_RE } from '@/core/text/fieldPatterns';
import type { FieldErrors } from '@/core/text/validators';
import { isPendingOrRejectedReview } from './profileReviewState';
import {
  type ProfileReviewField,
  type ProfileReviewView,
  RIDER_BANK_KEYS,
  RIDER_IDENTITY_KEYS,
  RIDER_REVIEW_FIELDS,
  type RiderDocumentGroup,
  type RiderDocumentSection,
  type RiderReviewChange,
  type RiderReviewValue,
  riderDocumentKeys,
} from './riderReviewModel';

const CARD_NUMBER = /^[0-9]{12}$/;
const BANK_ACCOUNT = /^[0-9]{8,16}$/;

/** A contact without name and phone counts as none. */
export const isSameReviewValue = (one: RiderReviewValue, other: RiderReviewValue): boolean =>
  JSON.stringify(orNone(one)) === JSON.stringify(orNone(other));

const orNone = (value: RiderReviewValue) =>
  typeof value === 'object' && !value?.emergencyName && !value?.emergencyPhone ? null : value;

/**
 * What is wrong with an identity card or a bank account, by field. All values of a document have to be sent together.
 */
export function riderReviewChangesError(changes: readonly RiderReviewChange[]): FieldErrors {
  const errors: FieldErrors = {};
  const proposed = (key: string) => changes.find((change) => change.key === key)?.value ?? null;
  const touches = (keys: readonly string[]) => changes.some(({ key }) => keys.includes(key));

  if (touches(RIDER_IDENTITY_KEYS)) {
    const front = proposed('cccdFrontUrl');
    const back = proposed('cccdBackUrl');
    if (!isDigits(proposed('cccdNumber'), CARD_NUMBER)) errors.cccdNumber = 'Nhập đủ 12 số CCCD.';
    if (!front) errors.cccdFrontUrl = 'Thêm ảnh CCCD.';
    if (!back) errors.cccdBackUrl = 'Thêm ảnh CCCD.';
    if (back && front === back) errors.cccdBackUrl = 'Dùng ảnh riêng cho từng mặt CCCD.';
  }
  if (touches(RIDER_BANK_KEYS)) {
    for (const key of RIDER_BANK_KEYS) if (!proposed(key)) errors[key] = 'Bổ sung thông tin ngân hàng.';
    if (!isDigits(proposed('bankAccount'), BANK_ACCOUNT)) errors.bankAccount = 'Số tài khoản cần 8–16 chữ số.';
  }
  return errors;
}

/** A complete card number needs a tax code, too. */
export function riderTaxCodeError(cardNumber: RiderReviewValue, taxCode: RiderReviewValue): string | null {
  if (taxCode === null || (typeof taxCode === 'string' && !taxCode.trim())) {
    return isDigits(cardNumber, CARD_NUMBER) ? 'Nhập mã số thuế.' : null;
  }
  const isValid = typeof taxCode === 'string' && PERSONAL_TAX_CODE_RE.test(taxCode.trim());
  return isValid ? null : 'Mã số thuế cá nhân phải gồm 10–13 chữ số.';
}

/** Whether the section waits for the operator. It cannot be edited then. */
export const riderDocumentPending = (view: ProfileReviewView, section: RiderDocumentSection): boolean =>
  isGroupPending(view, section) || (section === 'identity' && isGroupPending(view, 'tax'));

function isGroupPending(
  { documentGroupsPending, documentsPending, fields }: ProfileReviewView,
  of: RiderDocumentGroup,
) {
  const isSaidToWait = documentGroupsPending?.[of];
  if (typeof isSaidToWait === 'boolean') return isSaidToWait;
  return documentsPending || fields.some(({ group, status }) => group === of && status === 'SUBMITTED');
}

export const riderDocumentHasValues = (view: ProfileReviewView, section: RiderDocumentSection): boolean =>
  fieldsOf(view, section).some(hasText);

/** The status of a section. Its row shows some of these texts in other words. */
export function riderDocumentStatus(view: ProfileReviewView, section: RiderDocumentSection) {
  const fields = fieldsOf(view, section);
  if (riderDocumentPending(view, section)) return 'Chờ duyệt';
  if (fields.some(({ status }) => status === 'REJECTED')) return 'Cần sửa';
  if (!fields.some(hasText)) return 'Chưa bổ sung';
  if (fields.some(({ required, value }) => required && !value)) return 'Chưa đủ thông tin';
  const isSettled = ({ status, required }: ProfileReviewField) =>
    status === 'VERIFIED' || (!required && status === 'MISSING');
  return fields.every(isSettled) ? 'Đã duyệt' : 'Chưa xác minh';
}

/** Whether a menu entry warns: a required document waits for the operator or was refused. */
export const hasRequiredRiderDocumentReviewWarning = (view: ProfileReviewView | null | undefined): boolean =>
  Boolean(
    view?.fields.some(
      ({ group, required, status }) => group !== 'personal' && required && isPendingOrRejectedReview(status),
    ),
  );

/** Whether everything that is required of the rider was approved. */
export function riderAccountVerified(
  view: ProfileReviewView | null | undefined,
  userId: string | null | undefined,
): boolean {
  if (!view || !userId || view.userId !== userId) return false;
  const requiredHere = RIDER_REVIEW_FIELDS.filter(({ required }) => required).map(({ key }): string => key);
  const requiredByServer = view.fields.filter(({ required }) => required).map(({ key }) => key);
  const isVerified = (key: string) =>
    view.fields.some((field) => field.key === key && field.status === 'VERIFIED' && hasText(field));
  return [...requiredHere, ...requiredByServer].every(isVerified);
}

const fieldsOf = (view: ProfileReviewView, section: RiderDocumentSection) =>
  view.fields.filter(({ key }) => riderDocumentKeys(section).includes(key));

const hasText = ({ value }: ProfileReviewField) => typeof value === 'string' && value.trim() !== '';

const isDigits = (value: RiderReviewValue, pattern: RegExp) => typeof value === 'string' && pattern.test(value);
