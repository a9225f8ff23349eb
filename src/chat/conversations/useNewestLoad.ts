import { useCallback, useEffect, useRef, useState } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { onLineBack } from '@/core/network/onLineBack';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';

interface Failure {
  title: string;
  /** Null: there is nothing to say. */
  text: string | null;
  /** For users who have read the text and are still there, unless a later load has succeeded. */
  goOn?(): void;
}

/** Answers whether it has read: what only a user in front of the screen may see is left for their return. */
type Read = (visit: Visit) => Promise<boolean>;

/**
 * What a chat screen reads, the newest load only. The user waits for a load unless it is quiet: it then has some time to
 * find the connection, and tells when it fails. What has failed is read again once the connection is back.
 */
export function useNewestLoad(identity: string, explain: (error: unknown) => Failure) {
  const begin = useVisit(identity);
  const enter = useFocusedRequestScope(identity);
  const isAwaited = useRef(false); // also when a quiet load has taken the place of the user's
  const failedRead = useRef<Read | null>(null);
  const toldFailure = useRef<Failure | null>(null); // until a load succeeds
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);

  const load = useCallback(
    async (read: Read, quiet: boolean) => {
      const visit = begin();
      if (!visit) return;

      const tell = async (failure: Failure) => {
        const isCurrent = () => {
          if (!visit.isCurrent()) return false; // a later load has begun, and tells if it fails, too
          isAwaited.current = false;
          toldFailure.current = failure;
          return true;
        };
        if (failure.text) await showQueuedAlert(failure.title, failure.text, { isCurrent });
        else isAwaited.current = false;
        if (enter() && toldFailure.current === failure) failure.goOn?.(); // a quiet load may have ended the visit
      };

      isAwaited.current ||= !quiet;
      setLoading(true);
      setFailed(false);
      failedRead.current = null;
      try {
        const hasRead = await (quiet ? read(visit) : runNetworkAction(visit.signal, () => read(visit)));
        if (hasRead && visit.isCurrent()) {
          isAwaited.current = false;
          toldFailure.current = null;
        }
      } catch (error) {
        if (!visit.isCurrent()) return;
        setFailed(true);
        failedRead.current = read;
        if (isAwaited.current) void tell(explain(error));
      }
      if (visit.isCurrent()) setLoading(false);
    },
    [begin, enter, explain],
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
