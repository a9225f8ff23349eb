import { driverContactEmailError, driverRegistrationAgeError, parseKycDob } from '@/core/text/driverRegistrationRules';
import { BANK_NAME_RE, LICENSE_PLATE_RE, PERSON_NAME_RE, PERSONAL_TAX_CODE_RE } from '@/core/text/fieldPatterns';
import type { FieldErrors } from '@/core/text/validators';
import { vietnamCalendarYear } from '@/core/text/vietnamDay';
import { isValidRegistrationPhone } from '@/core/text/vietnamPhone';
import type { DossierField, DossierValue } from '../fields/dossierRecords';
import { isDriverContactKey } from '../fields/fieldKeys';

interface DossierValidationOptions {
  /** The day (YYYY-MM-DD) on which the age is checked. If absent, today in UTC. */
  today?: string;
  /** False: a birth date may lie outside the age limits. */
  checkAge?: boolean;
  /** The tax code is required, even if the dossier calls it optional. */
  requireIdentityTax?: boolean;
  /** The tax code must be the identity number. */
  matchIdentityTax?: boolean;
  /** The fields that rules over several fields also read. If absent, only the checked ones. */
  allFields?: readonly DossierField[];
}

const OLDEST_VEHICLE_YEAR = 2000;
const NUMBER_KEYS = ['manufactureYear', 'seatCount'];

/** The error of one field. Null if its value may be sent. */
export function driverReviewFieldError(
  field: DossierField,
  value: DossierValue = field.value,
  options: DossierValidationOptions = {},
): string | null {
  const required = !field.optional || (field.key === 'personalTaxCode' && options.requireIdentityTax === true);
  const name = field.label.toLowerCase();
  if (field.input === 'images') return photosError(field, value, required);
  if (Array.isArray(value) || (typeof value === 'number' && !NUMBER_KEYS.includes(field.key))) {
    return `Kiểm tra ${name}.`;
  }

  const text = String(value ?? '').trim();
  if (!text) return required ? `Bổ sung ${name}.` : null;
  if (field.maxLength && text.length > field.maxLength && !isApprovedBankName(field, text)) {
    return `${field.label} quá dài (tối đa ${field.maxLength} ký tự).`;
  }
  if (field.options && !isOffered(field, text)) return `Chọn ${name} hợp lệ.`;
  return textError(field, text, options);
}

function photosError(field: DossierField, value: DossierValue, required: boolean): string | null {
  const name = photosName(field);
  if (!Array.isArray(value)) return required || value ? `Bổ sung ảnh ${name}.` : null;
  if (!value.length && !required) return null;
  const { minImages, maxImages } = field;
  const isWhole = value.every((photo) => photo.trim());
  const isEnough = value.length >= (minImages ?? 1) && value.length <= (maxImages ?? 1);
  return isWhole && isEnough ? null : `Bổ sung đủ ảnh ${name}.`;
}

/** The label without the word "ảnh" at its beginning, because the messages have that word already. */
export const photosName = ({ label }: DossierField): string => label.toLowerCase().replace(/^ảnh /, '');

/** Whether this is the approved bank name. It may be longer than allowed today, as long as it stays unchanged. */
const isApprovedBankName = ({ key, approvedValue }: DossierField, text: string) =>
  key === 'bankName' && typeof approvedValue === 'string' && approvedValue.trim() === text;

/**
 * Whether the text is one of the options. BANK_HELD is no longer offered, but remains valid in dossiers that have it.
 */
const isOffered = ({ key, options, value }: DossierField, text: string) =>
  options?.some((option) => option.value === text) ||
  (key === 'vehicleDocumentStatus' && text === 'BANK_HELD' && value === 'BANK_HELD');

function textError(field: DossierField, text: string, options: DossierValidationOptions): string | null {
  const { key, label, input } = field;
  const hasLength = (least: number, most: number) => text.length >= least && text.length <= most;
  const unless = (isFine: boolean, message: string) => (isFine ? null : message);

  switch (key) {
    case 'fullName':
    case 'emergencyName':
    case 'bankAccountHolder':
      return unless(
        hasLength(2, 255) && PERSON_NAME_RE.test(text),
        `${label} chỉ được chứa chữ và dấu tên hợp lệ, từ 2 đến 255 ký tự.`,
      );
    case 'email':
      return driverContactEmailError(text);
    case 'phone':
    case 'emergencyPhone':
      return unless(isValidRegistrationPhone(text), 'SĐT cần đúng 10 chữ số.');
    case 'idNumber':
      return unless(/^[0-9]{1,12}$/.test(text), 'Kiểm tra số CCCD (tối đa 12 số).');
    case 'personalTaxCode':
      return unless(PERSONAL_TAX_CODE_RE.test(text), 'Mã số thuế cá nhân phải gồm 10–13 chữ số.');
    case 'address':
    case 'temporaryAddress':
      return unless(hasLength(5, 300), `${label} cần từ 5 đến 300 ký tự.`);
    case 'licensePlate':
      return unless(hasLength(5, 20) && LICENSE_PLATE_RE.test(text.toUpperCase()), 'Biển số xe không đúng định dạng.');
    case 'manufactureYear': {
      const thisYear = vietnamCalendarYear();
      const isYear = /^[0-9]{4}$/.test(text) && Number(text) >= OLDEST_VEHICLE_YEAR && Number(text) <= thisYear;
      return unless(isYear, `Năm sản xuất phải từ ${OLDEST_VEHICLE_YEAR} đến ${thisYear}.`);
    }
    case 'operatingProvince':
      return unless(hasLength(2, 255), 'Tỉnh/thành hoạt động cần từ 2 đến 255 ký tự.');
    case 'cooperativeTaxCode':
      return unless(/^([0-9]{10}|[0-9]{13})$/.test(text), 'Mã số thuế HTX cần 10 hoặc 13 số.');
    case 'bankName':
      return unless(hasLength(2, 255) && BANK_NAME_RE.test(text), 'Tên ngân hàng không hợp lệ.');
    case 'bankAccount':
      return unless(/^[0-9]{8,16}$/.test(text), 'Số tài khoản cần 8–16 chữ số.');
  }
  if (input !== 'date') return null;
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text) || !parseKycDob(text)) return `Kiểm tra ${label.toLowerCase()}.`;
  return key === 'dateOfBirth' ? birthDateError(text, options) : null;
}

function birthDateError(day: string, options: DossierValidationOptions): string | null {
  const today = options.today ?? new Date().toISOString().slice(0, 10);
  if (day > today) return 'Ngày sinh không được lớn hơn ngày hiện tại.';
  return options.checkAge === false ? null : driverRegistrationAgeError(day, today);
}

/** The errors of these fields, including those between them. */
export function driverReviewFieldsErrors(
  fields: readonly DossierField[],
  options: DossierValidationOptions = {},
): FieldErrors {
  const errors: FieldErrors = {};
  for (const field of fields) {
    const error = driverReviewFieldError(field, field.value, options);
    if (error) errors[field.key] = error;
  }
  const textOf = (key: string) => {
    const value = (options.allFields ?? fields).find((field) => field.key === key)?.value;
    return Array.isArray(value) ? '' : String(value ?? '').trim();
  };
  if (fields.some(({ key }) => isDriverContactKey(key))) Object.assign(errors, contactErrors(textOf));
  if (options.matchIdentityTax) Object.assign(errors, identityTaxErrors(textOf));
  return errors;
}

type ReadText = (key: string) => string;

/** The contact is optional, but must be complete if it is given. */
function contactErrors(textOf: ReadText): FieldErrors {
  const [name, phone] = [textOf('emergencyName'), textOf('emergencyPhone')];
  const errors: FieldErrors = {};
  if (!name && !phone) return errors;
  if (!name) errors.emergencyName = 'Nhập tên người liên hệ.';
  if (!phone) errors.emergencyPhone = 'Nhập SĐT người liên hệ.';
  else if (phone === textOf('phone')) errors.emergencyPhone = 'SĐT người liên hệ phải khác SĐT đăng ký.';
  return errors;
}

function identityTaxErrors(textOf: ReadText): FieldErrors {
  const [idNumber, taxCode] = [textOf('idNumber'), textOf('personalTaxCode')];
  const errors: FieldErrors = {};
  if (!/^[0-9]{12}$/.test(idNumber)) errors.idNumber = 'Số CCCD cần đủ 12 chữ số để dùng làm mã số thuế.';
  if (!taxCode || taxCode !== idNumber) errors.personalTaxCode = 'Mã số thuế phải trùng số CCCD đủ 12 chữ số.';
  return errors;
}
