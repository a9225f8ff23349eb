import { useCallback, useState } from 'react';
import { extractFormError } from './apiErrors';

/** What a screen keeps of a failed request. If `message` is null, the screen stops loading and shows no text. */
export interface ApiFailure {
  message: string | null;
}

export const toApiFailure = (error: unknown, fallback: string): ApiFailure => ({
  message: extractFormError(error, fallback),
});

/** A screen's last failure. A text becomes a failure with this message; an empty text clears it. */
export function useApiFailure() {
  const [failure, setFailure] = useState<ApiFailure | null>(null);
  const keep = useCallback((next: ApiFailure | string | null | undefined) => {
    if (typeof next === 'string') setFailure(next ? { message: next } : null);
    else setFailure(next ?? null);
  }, []);
  return [failure, keep] as const;
}
