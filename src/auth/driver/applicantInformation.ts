/*
 * Describes the applicant's personal data and checks it. Values stay text exactly as typed, and a
 * birthday is converted to a sortable date only for checking. The validator goes through the
 * requested keys, so a form step can check just its own fields, and returns messages under the
 * same keys. Birthday checks take the current time as a parameter and judge it by the calendar day
 * in Vietnam.
 */
import { driverRegistrationAgeError } from '@/core/text/driverRegistrationRules';
import { type FieldErrors, validators } from '@/core/text/validators';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import { calendarDateIso as applicantCalendarDateIso } from '@/ui/pickers/calendarDates';

export {
  calendarDateIso as applicantCalendarDateIso,
  formatDateInput as formatApplicantDateInput,
} from '@/ui/pickers/calendarDates';

/** The data of the applicant, as typed. */
export interface ApplicantInformation {
  fullName: string;
  /**
   * Text, because a number would lose a leading zero, as in '079090001234'.
   */
  idNumber: string;
  /** DD/MM/YYYY. */
  dateOfBirth: string;
  /**
   * A key of `DRIVER_APPLICANT_GENDER_OPTIONS`, or empty while nothing is chosen.
   */
  gender: string;
  operatingProvince: string;
}

type ApplicantField = keyof ApplicantInformation;

/**
 * The limits for the birthday and the gender follow from their formats: 'DD/MM/YYYY' has 10
 * characters and 'FEMALE', the longest key, has 6.
 */
export const DRIVER_APPLICANT_INFORMATION_FIELDS: readonly {
  key: ApplicantField;
  label: string;
  maxLength: number;
}[] = [
  { key: 'fullName', label: 'Họ tên', maxLength: 255 },
  { key: 'idNumber', label: 'Số CCCD', maxLength: 12 },
  { key: 'dateOfBirth', label: 'Ngày sinh', maxLength: 10 },
  { key: 'gender', label: 'Giới tính', maxLength: 6 },
  { key: 'operatingProvince', label: 'Tỉnh/thành hoạt động', maxLength: 255 },
];

export const DRIVER_APPLICANT_GENDER_OPTIONS = [
  { key: 'MALE', label: 'Nam' },
  { key: 'FEMALE', label: 'Nữ' },
  { key: 'OTHER', label: 'Khác' },
] as const;

/** Reads the texts from a stored record. Everything else is left empty. */
export function driverApplicantInformationDraft(stored?: unknown): ApplicantInformation {
  // Null and undefined become an empty record. The cast checks nothing, which is why `text` tests
  // the type of each value: a number in `fullName` gives an empty text.
  const record = (stored ?? {}) as Partial<Record<ApplicantField, unknown>>;
  const text = (key: ApplicantField) => (typeof record[key] === 'string' ? record[key] : '');
  return {
    fullName: text('fullName'),
    idNumber: text('idNumber'),
    dateOfBirth: text('dateOfBirth'),
    gender: text('gender'),
    operatingProvince: text('operatingProvince'),
  };
}

/** Reads a birthday in the form DD/MM/YYYY. Null if there is no such day, or if it is in the future. */
export function applicantBirthDateIso(text: string, now: Date | number = Date.now()): string | null {
  const birthDate = applicantCalendarDateIso(text);
  // Dates in the form YYYY-MM-DD sort like text, so a plain comparison is enough. If today is
  // 2026-11-02, '02/11/2026' passes and '03/11/2026' gives null.
  return birthDate && birthDate <= vietnamDateKey(now) ? birthDate : null;
}

/**
 * An unreadable or future date gets its own message, and only a real one is checked for age. Both
 * checks use the same `now`, so they can't fall on different days around midnight.
 */
export function driverApplicantBirthDateError(text: string, now: Date | number = Date.now()): string | null {
  const birthDate = applicantBirthDateIso(text, now);
  return birthDate ? driverRegistrationAgeError(birthDate, vietnamDateKey(now)) : 'Ngày sinh không hợp lệ.';
}

/**
 * A missing value is treated as empty text, and outer spaces don't count. The result holds only
 * the fields that failed, so an empty object means that all requested keys are valid.
 */
export function validateDriverApplicantInformationFields(
  information: Partial<ApplicantInformation>,
  keys: readonly ApplicantField[],
): FieldErrors {
  const errors: FieldErrors = {};
  for (const key of keys) {
    const error = applicantFieldError(key, (information[key] ?? '').trim());
    if (error) errors[key] = error;
  }
  return errors;
}

function applicantFieldError(key: ApplicantField, text: string): string | null {
  switch (key) {
    case 'fullName':
      return validators.name(text);
    case 'idNumber':
      // The pattern covers the whole text: 11 digits, or 12 with a space between them, are
      // refused.
      return /^[0-9]{12}$/.test(text) ? null : 'Kiểm tra số CCCD.';
    case 'dateOfBirth':
      return driverApplicantBirthDateError(text);
    case 'gender':
      return DRIVER_APPLICANT_GENDER_OPTIONS.some((option) => option.key === text) ? null : 'Vui lòng chọn giới tính.';
    case 'operatingProvince':
      return text.length >= 2 && text.length <= 255 ? null : 'Nhập tỉnh/thành hoạt động (2–255 ký tự).';
    default:
      return null;
  }
}
