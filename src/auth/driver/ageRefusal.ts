/*
 * Recognises an age refusal in a failed request, either by its own error code or by a validation
 * detail that carries the age message for the birthday.
 */
import { isAxiosError } from 'axios';
import type { ApiErrorBody } from '@/core/api/apiErrors';
import { DRIVER_REGISTRATION_AGE_CODE, DRIVER_REGISTRATION_AGE_MESSAGE } from '@/core/text/driverRegistrationRules';

/** Whether the server refused an applicant for being too young or too old. */
export function isAgeRefusal(error: unknown): boolean {
  if (!isAxiosError<ApiErrorBody | undefined>(error)) return false;
  // Without a response, as when the network is down, both values are undefined and the answer is
  // false.
  const { code, details } = error.response?.data ?? {};
  if (code === DRIVER_REGISTRATION_AGE_CODE) return true;
  return (
    Array.isArray(details) &&
    details.some(
      ({ path, message }) =>
        path?.[0] === 'applicantInformation' &&
        path[1] === 'dateOfBirth' &&
        message === DRIVER_REGISTRATION_AGE_MESSAGE,
    )
  );
}
