import { isAxiosError } from 'axios';
import { fieldsOf } from '@/core/api/answerFields';
import { isRecord } from '@/core/api/readFields';
import type { FieldErrors } from '@/core/text/validators';
import type { DossierField } from '../fields/dossierRecords';

const KEY_MAX_LENGTH = 100;
const MESSAGE_MAX_LENGTH = 500;

/**
 * The errors by field key in the answer to a refused send. Null if there are none, so that the screen shows its general
 * text. Only these `fields` can have errors.
 */
export function driverDossierResponseErrors(error: unknown, fields: readonly DossierField[] = []): FieldErrors | null {
  const isRefusal = isAxiosError(error) && error.response?.status === 400;
  const body = fieldsOf(isRefusal ? error.response?.data : null);
  const messages = fieldsOf(error).fieldErrors ?? body.fieldErrors;
  const errors =
    messages || !Array.isArray(body.details) ? usableMessages(messages) : detailMessages(body.details, fields);
  return Object.keys(errors).length ? errors : null;
}

function usableMessages(messages: unknown): FieldErrors {
  const entries = Object.entries(isRecord(messages) ? messages : {});
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => {
      const [key, message] = entry;
      const isText = typeof message === 'string' && message !== '' && message.length <= MESSAGE_MAX_LENGTH;
      return isText && key.length <= KEY_MAX_LENGTH;
    }),
  );
}

/** The first issue of each field, in the app's own words. */
function detailMessages(details: unknown[], fields: readonly DossierField[]): FieldErrors {
  const errors: FieldErrors = {};
  for (const issue of details.map(fieldsOf)) {
    const key = Array.isArray(issue.path) ? fieldKeyAt(issue.path) : null;
    const field = fields.find((known) => known.key === key);
    if (field) errors[field.key] ??= issueMessage(field, issue);
  }
  return errors;
}

function fieldKeyAt([place, name]: unknown[]): unknown {
  if (place === 'applicantInformation') return name;
  return place === 'kycDocuments' ? `document:${name}` : place;
}

function issueMessage({ label, input }: DossierField, { code, minimum }: Record<string, unknown>): string {
  const isTooSmall = code === 'too_small' && Number.isFinite(minimum);
  if (!isTooSmall) return `Kiểm tra ${label.toLowerCase()}.`;
  return `${label} cần ít nhất ${minimum} ${input === 'images' ? 'ảnh' : 'ký tự'}.`;
}
