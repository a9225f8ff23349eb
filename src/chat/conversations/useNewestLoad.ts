import { useCallback, useEffect, useRef, useState } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { onLineBack } from '@/core/network/onLineBack';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';

interface Failure {
  title: string;
  /** Null: there is nothing to say. */
  text: string | null;
  /** For users who have read the text and are still there. */
  goOn?(): void;
}

type Read = (visit: Visit) => Promise<void>;

/**
 * What a chat screen reads, the newest load only. The user waits for a load unless it is quiet: it then has some time to
 * find the connection, and tells when it fails. What has failed is read again once the connection is back.
 */
export function useNewestLoad(identity: string, explain: (error: unknown) => Failure) {
  const begin = useVisit(identity);
  const isAwaited = useRef(false); // also when a quiet load has taken the place of the user's
  const failedRead = useRef<Read | null>(null);
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);

  const load = useCallback(
    async (read: Read, quiet: boolean) => {
      const visit = begin();
      if (!visit) return;
      isAwaited.current ||= !quiet;
      setLoading(true);
      setFailed(false);
      failedRead.current = null;
      try {
        await (quiet ? read(visit) : runNetworkAction(visit.signal, () => read(visit)));
      } catch (error) {
        if (!visit.isCurrent()) return;
        setFailed(true);
        failedRead.current = read;
        const { title, text, goOn } = explain(error);
        if (text && isAwaited.current) {
          void showQueuedAlert(title, text, { isCurrent: visit.isCurrent }).then(() => visit.isCurrent() && goOn?.());
        }
      }
      if (!visit.isCurrent()) return;
      isAwaited.current = false;
      setLoading(false);
    },
    [begin, explain],
  );

  useEffect(
    () =>
      onLineBack(() => {
        if (failedRead.current) void load(failedRead.current, true);
      }),
    [load],
  );
  return { loading, failed, load };
}
