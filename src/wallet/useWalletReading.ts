import { useCallback, useEffect, useRef, useState } from 'react';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { type OwnVisit, startVisit } from '@/core/screen/visit';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';

/**
 * Return: the user is on the screen again. Press: they ask for it. Check: a request may have changed it. Look: something
 * else may have; without news nothing is seen of it.
 */
export type ReadingReason = 'return' | 'press' | 'check' | 'look';

interface Source<Value> {
  name: string;
  /** False: nothing is read at all. */
  enabled: boolean;
  read(signal: AbortSignal, reason: ReadingReason): Promise<Value>;
  /**
   * The title of the alert, and the text for a failure that brings none of its own. Without a title the screen tells it
   * in a way of its own. No alert tells a failed check.
   */
  failure: { title?: string; text: string };
}

interface Shown<Value> {
  owner: string | null;
  value: Value | null;
  /** Nothing can be shown yet. */
  loading: boolean;
  refreshing: boolean;
  error: string | null;
}

/**
 * Something of the signed-in account's wallet, for one screen: read at each return to the screen, one reading at a time.
 * What is shown stays until something newer is there; of another account nothing is ever shown.
 */
export function useWalletReading<Value>(source: Source<Value>) {
  const { name, enabled } = source;
  const owner = useAuthStore(signedInAccount);
  const begin = useFocusedRequestScope(`${owner}:${name}:${enabled}`);
  const latest = useLatest(source);
  const last = useRef<{ visit: OwnVisit; completion: Promise<void>; isDone: boolean }>(null);
  const [state, setState] = useState<Shown<Value>>({ ...NOTHING, owner: null });
  const shown = state.owner === owner ? state : { ...NOTHING, owner };
  const hasValue = useLatest(shown.value !== null && shown.error === null);

  /** Ends the reading under way, and the alert of one that has failed. */
  const stop = useCallback(() => last.current?.visit.end(), []);

  /** One that the user asked for ends when they leave the app. */
  const read = useCallback(
    (reason: ReadingReason): Promise<void> => {
      const isOnScreen = enabled && owner ? begin() : null;
      if (!isOnScreen) return Promise.resolve();
      if (last.current && !last.current.isDone && last.current.visit.isCurrent()) return last.current.completion;

      stop();
      const isPressed = reason === 'press';
      const isQuiet = reason === 'look' && hasValue.current;
      const visit = startVisit(isOnScreen);
      const own = { visit, completion: Promise.resolve(), isDone: false };
      const settle = (result: Partial<Shown<Value>>) =>
        setState((before) => ({ ...before, loading: false, refreshing: false, ...result }));
      const giveUp = () => {
        if (visit.isCurrent()) settle({});
        visit.end();
      };

      const run = async () => {
        const stopListening = isPressed ? onAppState((app) => app !== 'active' && giveUp()) : undefined;
        try {
          const value = await latest.current.read(visit.signal, reason);
          if (visit.isCurrent()) settle({ value, error: null });
        } catch (error) {
          if (!visit.isCurrent()) return;
          if (isQuiet) return settle({});
          const { title, text } = latest.current.failure;
          const { message } = toApiFailure(error, text);
          settle({ error: message ?? text });
          if (!title || !message || reason === 'check') return;
          void showQueuedAlert(title, message, { isCurrent: visit.isCurrent });
        } finally {
          stopListening?.();
          own.isDone = true;
        }
      };
      if (!isQuiet) setState((before) => beginning(before.owner === owner ? before : { ...NOTHING, owner }, isPressed));
      last.current = own;
      own.completion = run();
      return own.completion;
    },
    [begin, enabled, owner, latest, hasValue, stop],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `read` is another stay on the screen
  useEffect(() => stop, [stop, read]);

  /** Takes in what the server has confirmed. A reading under way may not know it yet: it is dropped. */
  const update = useCallback(
    (change: (value: Value) => Value) => {
      stop();
      setState((before) =>
        before.owner === owner && before.value !== null
          ? { owner, value: change(before.value), loading: false, refreshing: false, error: null }
          : before,
      );
    },
    [owner, stop],
  );

  const { value, refreshing, error } = shown;
  return { value, loading: enabled && shown.loading, refreshing, error, read, stop, update };
}

const NOTHING = { value: null, loading: true, refreshing: false, error: null };

/** A retry keeps the error in sight until it has ended. */
function beginning<Value>(before: Shown<Value>, isPressed: boolean): Shown<Value> {
  const error = isPressed ? before.error : null;
  const hasContent = before.value !== null || error !== null;
  return { ...before, loading: !hasContent, refreshing: hasContent, error };
}
