import { useCallback, useRef, useState } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';

interface Failure {
  title: string;
  /** Null: there is nothing to say. */
  text: string | null;
}

/**
 * What a chat screen reads, the newest load only. The user waits for a load unless it is quiet: it then has some time to
 * find the connection, and tells when it fails.
 */
export function useNewestLoad(identity: string, explain: (error: unknown) => Failure) {
  const begin = useVisit(identity);
  const isAwaited = useRef(false); // also when a quiet load has taken the place of the user's
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);

  const load = useCallback(
    async (read: (visit: Visit) => Promise<void>, quiet: boolean) => {
      const visit = begin();
      if (!visit) return;
      isAwaited.current ||= !quiet;
      setLoading(true);
      setFailed(false);
      try {
        await (quiet ? read(visit) : runNetworkAction(visit.signal, () => read(visit)));
      } catch (error) {
        if (!visit.isCurrent()) return;
        setFailed(true);
        const { title, text } = explain(error);
        if (text && isAwaited.current) void showQueuedAlert(title, text, { isCurrent: visit.isCurrent });
      }
      if (!visit.isCurrent()) return;
      isAwaited.current = false;
      setLoading(false);
    },
    [begin, explain],
  );
  return { loading, failed, load };
}
