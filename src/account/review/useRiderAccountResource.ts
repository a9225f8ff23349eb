import { useCallback, useEffect, useRef, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { runNetworkAction } from '@/core/network/networkAction';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { type OwnVisit, startVisit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';

/** Keeps a value for the other screens of a session. `set` may refuse one that is older than what it holds. */
interface ResourceCache<Value> {
  peek(token: string | null): Value | null;
  set(token: string | null, value: Value): void;
}

interface Shown<Value> {
  /** The account that it belongs to. */
  owner: string | undefined;
  data: Value | null;
  loading: boolean;
  /** Why the last read failed, in words for the user; null also where the network notice says it. */
  error: string | null;
  failed: boolean;
}

interface Read {
  visit: OwnVisit;
  isFollowed: boolean;
  done: Promise<void>;
}

/**
 * One record of the rider's account, as a screen shows it: read at each return to the screen, and kept until something
 * newer comes. `subject` names it.
 */
export function useRiderAccountResource<Value>(
  subject: string,
  load: (signal: AbortSignal) => Promise<Value>,
  cache?: ResourceCache<Value>,
) {
  const begin = useFocusedRequestScope(subject);
  const owner = useAuthStore((state) => state.profile?.id);
  const latest = useLatest({ load, cache });
  const running = useRef<Read>(null);
  const [shown, setShown] = useState<Shown<Value>>(() => {
    const { token } = useAuthStore.getState();
    return { ...nothingYet, owner, data: cache?.peek(token) ?? null };
  });

  const endReading = useCallback(() => {
    running.current?.visit.end();
    running.current = null;
  }, []);

  const take = useCallback(
    (value: Value) => {
      const { token, profile } = useAuthStore.getState();
      latest.current.cache?.set(token, value);
      const data = latest.current.cache?.peek(token) ?? value; // perhaps a newer one
      setShown({ owner: profile?.id, data, loading: false, error: null, failed: false });
    },
    [latest],
  );

  /**
   * `interactive`: the user asked for it, so it waits for the connection. A read that is running already serves this
   * call, too; with `readAgain` another one follows it, for what may have changed meanwhile.
   */
  const refresh = useCallback(
    (interactive = true, readAgain = false): Promise<void> => {
      const isOnScreen = begin();
      if (!isOnScreen) return Promise.resolve();
      if (running.current?.visit.isCurrent()) {
        running.current.isFollowed ||= readAgain;
        return running.current.done;
      }
      const visit = startVisit(isOnScreen);
      const { signal } = visit;
      const own: Read = { visit, isFollowed: false, done: Promise.resolve() };
      running.current = own;

      const { token, profile } = useAuthStore.getState();
      setShown((before) => {
        const isOurs = before.owner === profile?.id; // also in a renewed session: a form may rest on it
        const data = isOurs ? before.data : (latest.current.cache?.peek(token) ?? null);
        return { owner: profile?.id, data, loading: true, error: null, failed: interactive && isOurs && before.failed };
      });

      const read = async () => {
        const stopWatching = interactive && onAppState((state) => state !== 'active' && interrupt());
        const run = () => latest.current.load(signal);
        try {
          const value = await (interactive ? runNetworkAction(signal, run) : run());
          if (visit.isCurrent()) take(value);
        } catch (error) {
          if (!visit.isCurrent()) return;
          const message = extractFormError(error, 'Chưa tải được thông tin.');
          setShown((before) => ({ ...before, loading: false, error: message, failed: true }));
        } finally {
          if (stopWatching) stopWatching();
          if (running.current === own) running.current = null;
          if (own.isFollowed && visit.isCurrent()) void refresh(false);
        }
      };
      const interrupt = () => {
        if (running.current !== own) return;
        endReading();
        setShown((before) => ({ ...before, loading: false }));
      };
      own.done = read();
      return own.done;
    },
    [begin, endReading, latest, take],
  );

  useEffect(() => {
    void refresh(false);
    return endReading;
  }, [refresh, endReading]);

  /** Shows a value that came another way, with the answer to a change for example. */
  const replace = useCallback(
    (value: Value) => {
      if (!begin()) return;
      endReading();
      take(value);
    },
    [begin, endReading, take],
  );

  const { data, loading, error, failed } = shown.owner === owner ? shown : nothingYet;
  return { data, loading, error, failed, refresh, replace };
}

const nothingYet = { data: null, loading: true, error: null, failed: false };
