import { useCallback, useEffect, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useVisit } from './useVisit';
import type { Visit } from './visit';

/** The alert that tells a failure. */
interface FailureTexts {
  title: string;
  /** For a failure that brings no text of its own. */
  text: string;
}

/**
 * What a screen shows of the server: read at each return to the screen, and when the user asks (`refresh`). An alert
 * tells a failure, unless the screen does it in a way of its own (null), and what is already shown stays. Another
 * subject begins with nothing.
 */
export function useScreenRead<Value>(
  subject: string,
  read: (visit: Visit, isRefresh: boolean) => Promise<Value>,
  failure: FailureTexts | null,
) {
  const begin = useVisit(subject);
  const latest = useLatest({ read, failure });
  const [shown, setShown] = useState<{ subject: string; value: Value } | null>(null);
  const [readSubject, setReadSubject] = useState<string | null>(null); // of the last reading that has ended
  const [failed, setFailed] = useState(false);
  const [refreshing, setRefreshing] = useState(false);

  const load = useCallback(
    async (isRefresh: boolean) => {
      const visit = begin();
      if (!visit) return;
      const { isCurrent } = visit;
      if (isRefresh) setRefreshing(true);
      setFailed(false);
      try {
        const value = await latest.current.read(visit, isRefresh);
        if (isCurrent()) setShown({ subject, value });
      } catch (error) {
        if (!isCurrent()) return;
        setFailed(true);
        const alert = latest.current.failure;
        const message = alert && extractFormError(error, alert.text);
        if (message) void showQueuedAlert(alert.title, message, { isCurrent });
      }
      if (!isCurrent()) return;
      setReadSubject(subject);
      setRefreshing(false);
    },
    [begin, subject, latest],
  );

  useEffect(() => {
    void load(false);
  }, [load]);

  const refresh = useCallback(() => load(true), [load]);
  const value = shown?.subject === subject ? shown.value : null;
  return { value, loading: readSubject !== subject, refreshing, failed, refresh };
}
