import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { extractFormError } from '../api/apiErrors';
import { followSocket } from '../api/followSocket';
import { runNetworkAction } from '../network/networkAction';
import { onBackOnline } from '../network/onBackOnline';
import { showQueuedAlert } from '../popups/queuedAlert';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { onReturnToApp } from './onReturnToApp';
import { useSharedVisit } from './useFocusedRequestScope';
import type { Visit } from './visit';

interface Source<Value> {
  /** What the record belongs to, such as a ride's id. Another subject begins anew. Null: nothing is read. */
  subject: string | null;
  read(visit: Visit): Promise<Value>;
  /**
   * Shows an alert when a reading fails that the user has asked for, or when there is nothing to show yet. `text` is for
   * failures that have none of their own. Without this option, the screen shows `error` itself.
   */
  failure?: { title: string; text: string };
  /** What the phone knows of the record. It is shown until the server has answered. */
  known?: () => Value | null;
  /** For records that tell which one is older, by a version for example. */
  isOlder?(next: Value, shown: Value): boolean;
  /** Socket events after which the record is read again, if the function returns true. */
  events?: Readonly<Record<string, (event: unknown) => boolean>>;
}

interface Shown<Value> {
  /** The account and the subject. */
  owner: string;
  value: Value | null;
  /** The number of the request that the value answers. Later requests have higher numbers. */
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

/** Whether `value` is older than the shown one. If `isOlder` cannot tell, the answer to the later request is newer. */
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
 * A new reading does not abort the one before: on a poor connection, the earlier one may be the only one with an
 * answer. An answer is dropped if a newer one is shown.
 */
export function useServerRecord<Value>(source: Source<Value>) {
  const owner = `${useAuthStore(signedInAccount)}:${source.subject}`;
  const currentVisit = useSharedVisit(owner);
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
      const visit = latest.current.subject === null ? null : currentVisit();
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
    [currentVisit, latest, show],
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
    /** A reading is under way that the user has asked for. */
    refreshing: shown.refreshing,
    /** Why the last reading failed, until another has succeeded. */
    error: shown.error,
    /** For a press of the user: waits for the connection. */
    refresh,
    /** For any other sign that the record may have changed. */
    readAgain,
    /**
     * Shows a record that came in another way, for example in the answer to a change. The answer to a reading under way
     * may be older than this record. It is dropped, unless `isOlder` can tell.
     */
    take: useCallback(
      (value: Value) => show(value, latest.current.isOlder ? NO_QUESTION : ++questions.current),
      [latest, show],
    ),
  };
}
