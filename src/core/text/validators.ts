import { driverContactEmailError } from './driverRegistrationRules';
import { BANK_NAME_RE, LICENSE_PLATE_RE, PERSON_NAME_RE, PERSONAL_TAX_CODE_RE } from './fieldPatterns';
import { vietnamCalendarYear } from './vietnamDay';
import { isValidRegistrationPhone } from './vietnamPhone';

/** The server's code for a registration whose e-mail address already has an account. */
export const REGISTRATION_EMAIL_CONFLICT_CODE = 'EMAIL_ALREADY_REGISTERED';

const MAX_LENGTH = 255;
const OLDEST_VEHICLE_YEAR = 2000;
const GMAIL_RE = /^[^\s@]+@gmail\.com$/i;

/** The message of each refused field, in the order in which the fields were checked. */
export type FieldErrors = Partial<Record<string, string>>;
type FieldValues = Readonly<Record<string, string | null | undefined>>;
/** What a form shows under a field, or null when the text is fine. */
type Verdict = string | null;

export const validators = {
  phone(text: string): Verdict {
    if (isBlank(text)) return 'Nhập số điện thoại.';
    return isValidRegistrationPhone(text) ? null : 'SĐT cần đúng 10 chữ số.';
  },

  email(text: string): Verdict {
    const email = text.trim();
    if (!email) return 'Nhập Gmail.';
    if (email.length > MAX_LENGTH) return `Gmail quá dài (tối đa ${MAX_LENGTH} ký tự).`;
    return GMAIL_RE.test(email) ? null : 'Gmail chưa đúng định dạng (vd tenban@gmail.com).';
  },

  /** `label` begins with a capital letter. */
  name(text: string, label = 'Họ tên'): Verdict {
    const name = text.trim();
    const lengthError = checkLength(name, label, 2);
    if (lengthError) return lengthError;
    return PERSON_NAME_RE.test(name) ? null : `${label} chỉ được chứa chữ và dấu tên hợp lệ.`;
  },

  licensePlate(text: string): Verdict {
    const plate = text.trim().toUpperCase();
    if (!plate) return 'Nhập biển số.';
    if (plate.length < 5) return 'Biển số không hợp lệ (tối thiểu 5 ký tự).';
    return LICENSE_PLATE_RE.test(plate) ? null : 'Biển số xe không đúng định dạng.';
  },

  bankAccount(text: string): Verdict {
    const account = text.trim();
    if (!account) return 'Nhập số tài khoản.';
    return /^[0-9]{8,16}$/.test(account) ? null : 'Số tài khoản cần 8–16 chữ số.';
  },
};

/** The verdict on one field of any form; undefined for a key without a rule. */
export function validateField(field: string, value: string): Verdict | undefined {
  switch (field) {
    case 'phone':
      return validators.phone(value);
    case 'email':
      return validators.email(value);
    case 'applicantName':
      return validators.name(value);
    case 'licensePlate':
      return validators.licensePlate(value);
    case 'bankName':
      return bankNameError(value.trim());
    case 'bankAccount':
      return validators.bankAccount(value);
    case 'bankAccountHolder':
      return validators.name(value, 'Tên chủ tài khoản');
    case 'emergencyName':
      return validators.name(value, 'Họ tên người thân');
    case 'emergencyPhone':
      if (isBlank(value)) return 'Nhập SĐT người thân.';
      return isValidRegistrationPhone(value) ? null : 'SĐT người thân cần đúng 10 chữ số.';
    case 'vehicleBrand':
      return checkLength(value.trim(), 'Hãng xe');
    case 'vehicleModel':
      return checkLength(value.trim(), 'Dòng xe');
    case 'vehicleColor':
      return checkLength(value.trim(), 'Màu xe');
    case 'manufactureYear':
      return manufactureYearError(value.trim());
    case 'personalTaxCode':
      return PERSONAL_TAX_CODE_RE.test(value.trim()) ? null : 'Mã số thuế cá nhân phải gồm 10–13 chữ số.';
  }
}

export function validateFields(values: FieldValues): FieldErrors {
  const errors: FieldErrors = {};
  for (const [field, value] of Object.entries(values)) {
    const error = validateField(field, value ?? '');
    if (error) errors[field] = error;
  }
  if (namesOwnPhone(values)) errors.emergencyPhone = 'SĐT người thân phải khác SĐT đăng ký.';
  return errors;
}

/** Sign-up of a rider: the Gmail address may stay empty. */
export function validateRegistrationField(field: string, value: string): Verdict | undefined {
  return field === 'email' && isBlank(value) ? null : validateField(field, value);
}

export function validateRegistrationFields(values: FieldValues): FieldErrors {
  const errors = validateFields(values);
  if (isBlank(values.email)) delete errors.email;
  return errors;
}

/** Sign-up of a driver: an e-mail address of any domain, and an emergency contact that is complete or missing. */
export function validateDriverRegistrationField(field: string, value: string): Verdict | undefined {
  if (field === 'email') return driverContactEmailError(value);
  const optional = field === 'emergencyName' || field === 'emergencyPhone';
  return optional && isBlank(value) ? null : validateRegistrationField(field, value);
}

export function validateDriverRegistrationFields(values: FieldValues): FieldErrors {
  const { email, emergencyName, emergencyPhone, ...others } = values;
  const hasContact = !isBlank(emergencyName) || !isBlank(emergencyPhone);
  const errors = validateFields(hasContact ? { ...others, emergencyName, emergencyPhone } : others);
  const emailError = driverContactEmailError(email ?? '');
  if (emailError) errors.email = emailError;
  return errors;
}

/** All messages of a form in one text, each once; empty when there is none. */
export function formValidationMessage(errors: Readonly<Record<string, string | null | undefined>>): string {
  const messages = new Set(Object.values(errors).filter(Boolean));
  return [...messages].map((message) => `• ${message}`).join('\n');
}

function isBlank(text: string | null | undefined): boolean {
  return !text?.trim();
}

function checkLength(text: string, label: string, least = 1): Verdict {
  if (!text) return `Nhập ${label.toLowerCase()}.`;
  if (text.length < least) return `${label} quá ngắn (tối thiểu ${least} ký tự).`;
  return text.length > MAX_LENGTH ? `${label} quá dài (tối đa ${MAX_LENGTH} ký tự).` : null;
}

function bankNameError(name: string): Verdict {
  const lengthError = checkLength(name, 'Tên ngân hàng', 2);
  if (lengthError) return lengthError;
  return BANK_NAME_RE.test(name) ? null : 'Tên ngân hàng không hợp lệ.';
}

function manufactureYearError(year: string): Verdict {
  if (!year) return 'Nhập năm sản xuất.';
  const currentYear = vietnamCalendarYear();
  const valid = /^[0-9]{4}$/.test(year) && Number(year) >= OLDEST_VEHICLE_YEAR && Number(year) <= currentYear;
  return valid ? null : `Năm sản xuất phải từ ${OLDEST_VEHICLE_YEAR} đến ${currentYear}.`;
}

function namesOwnPhone({ phone, emergencyPhone }: FieldValues): boolean {
  return isValidRegistrationPhone(phone ?? '') && phone?.trim() === emergencyPhone?.trim();
}
