import { extractApiError } from '@/core/api/apiErrors';
import { ACTION_CONNECTION_MESSAGE, isActionConnectionFailure } from '@/core/network/actionFailures';
import { showAlert } from '@/platform/alert';

/** Why the app itself places no call. The status says, as an answer's would, whether the attempt failed. */
export class CallRefusal extends Error {
  readonly status: number;

  constructor(text: string, status: number) {
    super(text);
    this.status = status;
  }
}

/** What the user reads of a failed press. Whether a call rings all the same, they see. */
export function callFailureText(error: unknown, fallback: string): string {
  if (error instanceof CallRefusal) return error.message;
  return isActionConnectionFailure(error) ? ACTION_CONNECTION_MESSAGE : extractApiError(error, fallback);
}

export const explainCallFailure = (title: string, error: unknown, fallback: string): void =>
  showAlert(title, callFailureText(error, fallback), { buttons: [{ text: 'Đóng' }] });
