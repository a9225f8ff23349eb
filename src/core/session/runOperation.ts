import { extractFormError } from '../api/apiErrors';
import type { AuthStoreAccess } from './sessionTypes';

/** Runs one request of a sign-in screen, which shows `loading` and `error`. A failure sets `error` and is thrown. */
export async function runOperation<Answer>(
  { set }: AuthStoreAccess,
  failureText: string,
  run: () => Promise<Answer>,
): Promise<Answer> {
  set({ loading: true, error: null });
  try {
    const answer = await run();
    set({ loading: false });
    return answer;
  } catch (error) {
    set({ loading: false, error: extractFormError(error, failureText) });
    throw error;
  }
}

export const isBusyOrAborted = ({ get }: AuthStoreAccess, signal?: AbortSignal) =>
  get().loading || Boolean(signal?.aborted);
