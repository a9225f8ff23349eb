import { extractApiError } from '@/core/api/apiErrors';
import { ACTION_CONNECTION_MESSAGE, isActionConnectionFailure } from '@/core/network/actionFailures';
import { showAlert } from '@/platform/alert';

/**
 * The app itself refuses to place a call. As in a server's answer, `status` tells whether the attempt counts as failed.
 */
export class CallRefusal extends Error {
  readonly status: number;

  constructor(text: string, status: number) {
    super(text);
    this.status = status;
  }
}

/** The text for a failed press. It does not say whether the call rings all the same: the user sees that. */
export function callFailureText(error: unknown, fallback: string): string {
  if (error instanceof CallRefusal) return error.message;
  return isActionConnectionFailure(error) ? ACTION_CONNECTION_MESSAGE : extractApiError(error, fallback);
}

export const explainCallFailure = (title: string, error: unknown, fallback: string): void =>
  showAlert(title, callFailureText(error, fallback), { buttons: [{ text: 'Đóng' }] });
