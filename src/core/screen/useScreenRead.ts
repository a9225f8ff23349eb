import { useCallback, useEffect, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useVisit } from './useVisit';
import type { Visit } from './visit';

interface FailureTexts {
  title: string;
  /** For a failure that brings no text of its own. */
  text: string;
}

/**
 * What a screen shows of the server: read at each return to the screen, and when the user asks (`refresh`). An alert
 * tells a failure, and what is already shown stays. Another subject (`identity`) begins with nothing.
 */
export function useScreenRead<Value>(
  identity: string,
  read: (visit: Visit, isRefresh: boolean) => Promise<Value>,
  failure: FailureTexts,
) {
  const begin = useVisit(identity);
  const latest = useLatest({ read, failure });
  const [shown, setShown] = useState<{ identity: string; value: Value } | null>(null);
  const [readIdentity, setReadIdentity] = useState<string | null>(null); // of the last reading that has ended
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
        if (isCurrent()) setShown({ identity, value });
      } catch (error) {
        if (!isCurrent()) return;
        setFailed(true);
        const { title, text } = latest.current.failure;
        const message = extractFormError(error, text);
        if (message) void showQueuedAlert(title, message, { isCurrent });
      }
      if (!isCurrent()) return;
      setReadIdentity(identity);
      setRefreshing(false);
    },
    [begin, identity, latest],
  );

  useEffect(() => {
    void load(false);
  }, [load]);

  const refresh = useCallback(() => load(true), [load]);
  const value = shown?.identity === identity ? shown.value : null;
  return { value, loading: readIdentity !== identity, refreshing, failed, refresh };
}
