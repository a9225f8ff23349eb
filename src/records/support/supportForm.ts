/**
 * Checks the texts of a ticket and reports the first problem as an error key, or null if it can be
 * sent. A separate lookup turns the key into the message for the user. Lengths are measured after
 * trimming, and both limits are inclusive: a subject of 4 or of 120 characters passes.
 */
export const SUPPORT_SUBJECT_MIN = 4;
export const SUPPORT_SUBJECT_MAX = 120;
export const SUPPORT_DESCRIPTION_MIN = 10;
export const SUPPORT_DESCRIPTION_MAX = 2000;

interface SupportFormFields {
  category: string | null;
  subject: string;
  description: string;
}

/**
 * The limits are written out in these texts, so a changed constant needs a changed sentence too.
 */
const MESSAGES = {
  CATEGORY_REQUIRED: 'Vui lòng chọn nhóm vấn đề cần hỗ trợ.',
  SUBJECT_TOO_SHORT: 'Tiêu đề cần ít nhất 4 ký tự.',
  SUBJECT_TOO_LONG: 'Tiêu đề không được vượt quá 120 ký tự.',
  DESCRIPTION_TOO_SHORT: 'Mô tả cần ít nhất 10 ký tự để bộ phận hỗ trợ hiểu vấn đề.',
  DESCRIPTION_TOO_LONG: 'Mô tả không được vượt quá 2.000 ký tự.',
};

type SupportFormError = keyof typeof MESSAGES;

/** What keeps a ticket from being sent. Spaces around a text do not count. */
export function validateSupportForm({ category, subject, description }: SupportFormFields): SupportFormError | null {
  const subjectLength = subject.trim().length;
  if (!category) return 'CATEGORY_REQUIRED';
  if (subjectLength < SUPPORT_SUBJECT_MIN) return 'SUBJECT_TOO_SHORT';
  if (subjectLength > SUPPORT_SUBJECT_MAX) return 'SUBJECT_TOO_LONG';
  if (isTooShortDescription(description)) return 'DESCRIPTION_TOO_SHORT';
  if (description.trim().length > SUPPORT_DESCRIPTION_MAX) return 'DESCRIPTION_TOO_LONG';
  return null;
}

export const isTooShortDescription = (description: string): boolean =>
  description.trim().length < SUPPORT_DESCRIPTION_MIN;

export const supportFormErrorMessage = (error: SupportFormError): { message: string } => ({ message: MESSAGES[error] });
