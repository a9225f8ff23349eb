import { useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import { authService } from '@/core/signIn/authService';
import { imposedWaitMs, type OtpAvailabilityState } from '@/core/signIn/otpRequests';
import { appState } from '@/platform/appState';
import { type AvailabilitySnapshot, availabilitySnapshot, expired, hasLapsed, nextSnapshot } from './otpAvailability';

interface Query {
  answer: Promise<OtpAvailabilityState | undefined>;
  stop: AbortController;
}

const SECOND_MS = 1_000;
const ASK_AGAIN_MS = 10_000;

/**
 * The server's state of the code that was sent last. It is read when the screen opens, after a return to the app, when
 * the code expires, and by `refresh`. A request is repeated only if it got no answer.
 */
export function useOtpAvailability(
  phone: string,
  role: UserRole,
  purpose: 'reset' | 'register',
  navigation: { isFocused(): boolean },
  enabled = true,
  initialState?: OtpAvailabilityState,
) {
  const identity = [role, purpose, phone].join(':');
  const [{ snapshot, now }, show] = useState(() => ({
    snapshot: initialState ? availabilitySnapshot(identity, initialState) : null,
    now: steadyNow(),
  }));
  const latest = useRef(snapshot);
  const query = useRef<Query | null>(null);
  const [failure, setFailure] = useState<unknown>(null); // of the last request

  const keep = useCallback((next: AvailabilitySnapshot | null) => {
    latest.current = next;
    show({ snapshot: next, now: steadyNow() });
  }, []);

  const stopQuery = useCallback(() => {
    query.current?.stop.abort();
    query.current = null;
  }, []);

  /** Takes over a state that the screen already has. Without one, the status becomes PENDING: a code is on its way. */
  const update = useCallback(
    (state?: OtpAvailabilityState) => {
      stopQuery(); // its answer would be older
      const onItsWay = { status: 'PENDING', expiresAt: null, serverTime: new Date().toISOString() } as const;
      keep(nextSnapshot(latest.current, identity, state ?? onItsWay));
    },
    [identity, keep, stopQuery],
  );

  const refresh = useCallback(
    async ({ throwRequestErrors = false, isRepeated = false } = {}): Promise<OtpAvailabilityState | undefined> => {
      if (!enabled || !navigation.isFocused() || appState() !== 'active') return undefined;

      const ask = async (stop: AbortController) => {
        setFailure(null);
        try {
          const state = await authService.otpStatus(phone, role, purpose, stop.signal, isRepeated);
          if (stop.signal.aborted) return undefined;
          update(state);
          return state;
        } catch (error) {
          if (stop.signal.aborted) return undefined;
          query.current = null;
          setFailure(error);
          throw error;
        }
      };
      if (!query.current) {
        const stop = new AbortController();
        query.current = { stop, answer: ask(stop) };
      }
      try {
        return await query.current.answer;
      } catch (error) {
        if (throwRequestErrors) throw error;
        return undefined;
      }
    },
    [phone, role, purpose, enabled, navigation, update],
  );

  const isFocused = useIsFocused();
  const isAppActive = useAppActive();
  const isActive = enabled && isFocused && isAppActive;
  useEffect(() => {
    if (!isActive) return;
    keep(latest.current); // updates `now`
    void refresh();
    return stopQuery;
  }, [isActive, refresh, keep, stopQuery]);

  useEffect(() => {
    if (!isActive || !failure) return;
    const waitMs = Math.max(ASK_AGAIN_MS, imposedWaitMs(failure));
    const timer = setTimeout(() => void refresh({ isRepeated: true }), waitMs);
    return () => clearTimeout(timer);
  }, [isActive, failure, refresh]);

  const current = snapshot?.identity === identity ? snapshot : null;
  useEffect(() => {
    if (!isActive || !current || current.deadline === null || current.state.status === 'EXPIRED') return;
    const leftMs = Math.max(0, current.deadline - now);
    const isCountedDown = current.state.status === 'ACTIVE';
    const timer = setTimeout(
      () => {
        const lapsed = hasLapsed(current);
        keep(lapsed ? expired(current) : current);
        if (lapsed) void refresh();
      },
      isCountedDown ? Math.min(leftMs, SECOND_MS) : leftMs,
    );
    return () => clearTimeout(timer);
  }, [isActive, current, now, keep, refresh]);

  const newest = () => (latest.current?.identity === identity ? latest.current : null);
  const canRequestCodeNow = () => {
    const known = newest();
    return known === null || known.state.status === 'UNAVAILABLE' || hasLapsed(known);
  };

  const isCounting = current?.state.status === 'ACTIVE' && current.deadline !== null;
  return {
    availability: current?.state,
    status: current?.state.status,
    remainingSeconds: isCounting ? Math.max(0, Math.ceil(((current.deadline ?? 0) - now) / SECOND_MS)) : 0,
    canResend: current !== null && hasLapsed(current, now),
    canRequestCodeNow,
    /** Whether staff have to give the code out and have not done so yet. */
    isAwaitedFromStaff: () => newest()?.state.status === 'PENDING',
    refresh,
    /**
     * Asks the server first, because staff may have given the code out since then, or it has expired before they did.
     */
    async mayRequest(): Promise<boolean> {
      if (!(await refresh({ throwRequestErrors: true }))) throw new Error('The state of the code is unknown');
      return canRequestCodeNow();
    },
    update,
  };
}
