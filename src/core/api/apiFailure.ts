import { useCallback, useState } from 'react';
import { extractFormError } from './apiErrors';

/** What a screen keeps of a failed request. Without a message it shows none, but it does leave its loading state. */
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
