import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import { followSocket } from '../api/followSocket';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { onReturnToApp } from './onReturnToApp';
import { useFocusedRequestScope } from './useFocusedRequestScope';
import { type OwnVisit, startVisit, type Visit } from './visit';

interface Source<Value> {
  /** What the record is of. Another subject, or another account, begins with what is `known`. Null: nothing is read. */
  subject: string | null;
  /** `isAsked`: the user waits for it. */
  read(visit: Visit, isAsked: boolean): Promise<Value>;
  /** What another screen already knows of it. */
  known?: () => Value | null;
  /** Whether a record that comes late is older than the one shown. */
  isOlder?(next: Value, shown: Value): boolean;
  /** Socket events after which the server has something newer. */
  events?: Readonly<Record<string, (event: unknown) => boolean>>;
}

interface Shown<Value> {
  subject: string;
  value: Value | null;
  loading: boolean;
  error: unknown;
}

interface Reading {
  visit: OwnVisit;
  /** Something has changed since the request was sent: another one follows. */
  isStale: boolean;
  done: Promise<void>;
}

const atStart = <Value>(subject: string, source: Source<Value>): Shown<Value> => ({
  subject,
  value: source.known?.() ?? null,
  loading: source.subject !== null,
  error: null,
});

/**
 * A record of the server on a screen. It is read at each return to the screen or the app, after a lost connection and after
 * its events, one request at a time. What is shown stays until something newer comes, also when a reading fails.
 */
export function useServerRecord<Value>(source: Source<Value>) {
  const account = useAuthStore(signedInAccount);
  const subject = `${account}:${source.subject}`;
  const begin = useFocusedRequestScope(subject);
  const latest = useLatest(source);
  const running = useRef<Reading>(null);
  const [held, setHeld] = useState(() => atStart(subject, source));
  const shown = held.subject === subject ? held : atStart(subject, source);

  const show = useCallback(
    (change: Partial<Shown<Value>>) =>
      setHeld((last) => {
        const before = last.subject === subject ? last : atStart(subject, latest.current);
        const isLate = change.value && before.value && latest.current.isOlder?.(change.value, before.value);
        return { ...before, ...change, ...(isLate && { value: before.value }) };
      }),
    [subject, latest],
  );

  const end = useCallback(() => {
    running.current?.visit.end();
    running.current = null;
  }, []);

  const read = useCallback(
    (isAsked: boolean, isNews: boolean): Promise<void> => {
      const isOnScreen = latest.current.subject === null ? null : begin();
      if (!isOnScreen) return Promise.resolve();
      if (running.current?.visit.isCurrent()) {
        running.current.isStale ||= isNews;
        return running.current.done;
      }
      const own: Reading = { visit: startVisit(isOnScreen), isStale: false, done: Promise.resolve() };
      const { isCurrent } = own.visit;
      const untilCurrent = async () => {
        show({ loading: true, ...(!isAsked && { error: null }) });
        do {
          own.isStale = false;
          const outcome = await latest.current.read(own.visit, isAsked).then(
            (value) => ({ value, error: null }),
            (error: unknown) => ({ error }),
          );
          if (!isCurrent()) return;
          show(outcome);
        } while (own.isStale);
        running.current = null;
        show({ loading: false });
      };
      running.current = own;
      own.done = untilCurrent();
      return own.done;
    },
    [begin, latest, show],
  );

  useEffect(() => {
    void read(false, false);
    const readAgain = () => void read(false, true);
    const events = Object.entries(latest.current.events ?? {}).map(([name, isMeant]) => [
      name,
      (event: unknown) => isMeant(event) && readAgain(),
    ]);
    const stops = [followSocket(Object.fromEntries(events), readAgain), onReturnToApp(readAgain), end];
    return () => {
      for (const stop of stops) stop();
    };
  }, [read, latest, end]);

  return {
    value: shown.value,
    loading: shown.loading,
    error: shown.error,
    /** For the user. */
    refresh: useCallback(() => read(true, false), [read]),
    /** Something has changed: a reading under way may not know it, and is followed by another. */
    readAgain: useCallback(() => read(false, true), [read]),
    /** Shows what the server has confirmed another way. Where `isOlder` cannot tell, a reading under way is dropped. */
    take: useCallback(
      (value: Value) => {
        if (!begin()) return;
        if (!latest.current.isOlder) end();
        show({ value, error: null, loading: Boolean(running.current) });
      },
      [begin, end, latest, show],
    ),
  };
}
