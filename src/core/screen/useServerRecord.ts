import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { followSocket } from '../api/followSocket';
import { runNetworkAction } from '../network/networkAction';
import { onBackOnline } from '../network/onBackOnline';
import { showQueuedAlert } from '../popups/queuedAlert';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { onReturnToApp } from './onReturnToApp';
import { useStay } from './useFocusedRequestScope';
import type { Visit } from './visit';

interface Source<Value> {
  /** What the record is of, such as a ride's id. Another subject begins anew. Null: nothing is read. */
  subject: string | null;
  read(visit: Visit): Promise<Value>;
  /**
   * The alert for a failed reading, if the user has asked for it or sees nothing yet. `text` is for failures that bring none.
   * Without an alert the screen shows `error` itself.
   */
  failure?: { title: string; text: string };
  /** What the phone knows already. It is shown until the server has answered. */
  known?: () => Value | null;
  /** For records that tell their order, by a version for example. */
  isOlder?(next: Value, shown: Value): boolean;
  /** Socket events after which the record is read again, if the function agrees. */
  events?: Readonly<Record<string, (event: unknown) => boolean>>;
}

interface Shown<Value> {
  /** The account and the subject. */
  owner: string;
  value: Value | null;
  /** The number of the question that the value answers. */
  question: number;
  loading: boolean;
  refreshing: boolean;
  error: unknown;
}

const NO_QUESTION = 0;
const SETTLED = { loading: false, refreshing: false, error: null };

const atStart = <Value>(owner: string, { subject, known }: Source<Value>): Shown<Value> => ({
  ...SETTLED,
  owner,
  value: known?.() ?? null,
  question: NO_QUESTION,
  loading: subject !== null,
});

/** The records may tell their order themselves. Where they do not, the answer to the later question is newer. */
function isLate<Value>(
  value: Value,
  question: number,
  shown: Shown<Value>,
  isOlder: Source<Value>['isOlder'],
): boolean {
  if (isOlder && shown.value !== null) {
    if (isOlder(value, shown.value)) return true;
    if (isOlder(shown.value, value)) return false;
  }
  return question !== NO_QUESTION && question < shown.question;
}

/**
 * Shows a record of the server and keeps it current: it is read at each return to the screen or the app, after a lost
 * connection and after its events. What is shown stays until something newer comes, also when a reading fails.
 *
 * A new reading does not end the one before: on a poor line, that may be the only one that is answered. An answer is dropped
 * when a newer one is shown already.
 */
export function useServerRecord<Value>(source: Source<Value>) {
  const owner = `${useAuthStore(signedInAccount)}:${source.subject}`;
  const stay = useStay(owner);
  const questions = useRef(0);
  const [shown, setShown] = useState(() => atStart(owner, source));
  if (shown.owner !== owner) setShown(atStart(owner, source));
  const latest = useLatest({ ...source, isEmpty: shown.value === null, hasFailed: shown.error !== null });

  const show = useCallback(
    (value: Value, question: number) => {
      const isNewest = question === questions.current;
      setShown((before) => {
        if (before.owner !== owner) return before;
        const next = isLate(value, question, before, latest.current.isOlder)
          ? before
          : { ...before, value, question: Math.max(question, before.question) };
        return isNewest ? { ...next, ...SETTLED } : next;
      });
    },
    [owner, latest],
  );

  const read = useCallback(
    async (isAsked: boolean) => {
      const visit = latest.current.subject === null ? null : stay();
      if (!visit) return;
      const question = ++questions.current;
      const isNewest = () => visit.isCurrent() && question === questions.current;
      const ask = () => latest.current.read(visit);
      setShown((before) => ({ ...before, loading: true, refreshing: isAsked }));
      try {
        const value = await (isAsked ? runNetworkAction(visit.signal, ask) : ask());
        if (visit.isCurrent()) show(value, question);
      } catch (error) {
        if (!isNewest()) return;
        setShown((before) => ({ ...before, ...SETTLED, error }));
        const { failure, isEmpty, hasFailed } = latest.current;
        const isNews = isAsked || (isEmpty && !hasFailed);
        const text = failure && isNews && extractFormError(error, failure.text);
        if (text) void showQueuedAlert(failure.title, text, { isCurrent: visit.isCurrent });
      }
    },
    [stay, latest, show],
  );

  const refresh = useCallback(() => read(true), [read]);
  const readAgain = useCallback(() => read(false), [read]);

  useEffect(() => {
    void readAgain();
    const events = Object.entries(latest.current.events ?? {}).map(([name, isMeant]) => [
      name,
      (event: unknown) => isMeant(event) && readAgain(),
    ]);
    const stopFollowing = followSocket(Object.fromEntries(events), readAgain);
    const stopWatchingApp = onReturnToApp(readAgain);
    const stopWatchingLine = onBackOnline(() => latest.current.hasFailed && readAgain());
    return () => {
      stopFollowing();
      stopWatchingLine();
      stopWatchingApp();
    };
  }, [readAgain, latest]);

  return {
    value: shown.value,
    /** A reading is under way. */
    loading: shown.loading,
    /** The user has asked for it. */
    refreshing: shown.refreshing,
    /** Why the last reading failed, until another has succeeded. */
    error: shown.error,
    /** For a press of the user: waits for the connection. */
    refresh,
    /** For everything else that may have changed the record. */
    readAgain,
    /**
     * Shows what the server has confirmed in another way, with the answer to a change for example. A reading under way may
     * not know it yet: it counts only for records that tell their order.
     */
    take: useCallback(
      (value: Value) => show(value, latest.current.isOlder ? NO_QUESTION : ++questions.current),
      [latest, show],
    ),
  };
}
