import { useNavigation } from '@react-navigation/native';
import { useEffect, useMemo, useRef, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { endWhenLeaving } from '@/core/screen/visit';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';

export interface RunningRequest {
  signal: AbortSignal;
  /** Check this after every `await`. False once the driver has left the home, unless `keepAnswer` was called before. */
  isWanted(): boolean;
  /** Call this before asking the server: then the answer counts whichever screen is in front. */
  keepAnswer(): void;
}

export interface HomeRequest {
  busy: boolean;
  isRunning(): boolean;
  /** Runs a task. Returns null at once if another task is running or nobody is signed in. */
  run<Result>(task: (request: RunningRequest) => Promise<Result>): Promise<Result | null>;
}

/** The home asks for one thing at a time: to go online or offline, or for the position. */
export function useHomeRequest(): HomeRequest {
  const navigation = useNavigation();
  const account = useAuthStore(signedInAccount);
  const running = useRef<{ end: AbortController; keepsAnswer: boolean }>(null);
  const [busy, setBusy] = useState(false);

  useEffect(
    () =>
      endWhenLeaving('screen', navigation, () => {
        if (!running.current?.keepsAnswer) running.current?.end.abort();
      }),
    [navigation],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a request ends with the session of its account
  useEffect(() => () => running.current?.end.abort(), [account]);

  return useMemo(
    () => ({
      busy,
      isRunning: () => running.current !== null,
      async run(task) {
        if (running.current || !account || isSignOutInProgress()) return null;
        const isSameSession = captureApiAuthSession();
        const end = new AbortController();
        const request = { end, keepsAnswer: false };
        running.current = request;
        setBusy(true);
        try {
          return await task({
            signal: end.signal,
            isWanted: () => !end.signal.aborted && !isSignOutInProgress() && isSameSession(),
            keepAnswer() {
              request.keepsAnswer = true;
            },
          });
        } finally {
          running.current = null;
          setBusy(false);
        }
      },
    }),
    [busy, account],
  );
}
