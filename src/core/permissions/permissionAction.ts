import { useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { appState, onAppState } from '@/platform/appState';
import { endWhenLeaving, type OwnVisit, startVisit } from '../screen/visit';
import { signedInAccount, useAuthStore } from '../session/authStore';

const RETURN_LIMIT_MS = 300_000;

/** A visit in the form that permission flows and photo pickers take. `shouldContinue` is its `isCurrent`. */
export interface PermissionActionScope {
  signal: AbortSignal;
  shouldContinue: () => boolean;
}

interface SystemPermissionAction<Value> extends Partial<PermissionActionScope> {
  /** The step itself, with the system prompt. Null if it is not possible. */
  request(): Promise<Value | null>;
  /** The same step without a prompt. */
  read(): Promise<Value | null>;
  /** Offers the settings page. Calls `onOpenSettings` just before it opens, and returns false if the user declines. */
  remind?(onOpenSettings: () => void): Promise<boolean>;
}

/** Runs a step that needs a permission. If the user goes to the settings for it, the step goes on when they return. */
export async function continueSystemPermissionAction<Value>(
  action: SystemPermissionAction<Value>,
): Promise<Value | null> {
  const { request, read, remind, signal, shouldContinue = () => true } = action;
  const isCurrent = () => !signal?.aborted && shouldContinue();
  const readIfCurrent = async () => {
    const value = isCurrent() ? await read() : null;
    return isCurrent() ? value : null;
  };
  if (!isCurrent()) return null;

  let comeback = undefined as PermissionActionReturn | undefined;
  try {
    const value = await request();
    if (!isCurrent()) return null;

    if (appState() === 'active') {
      if (value !== null || !remind) return value;
      const accepted = await remind(() => {
        comeback ??= waitForPermissionActionReturn(signal, true);
      });
      if (!accepted) return null;
      if (!comeback) return await readIfCurrent(); // the permission was granted before the settings opened
    } else {
      comeback = waitForPermissionActionReturn(signal); // the prompt covered the app, or the user left it
    }
    return (await comeback.promise) ? await readIfCurrent() : null;
  } finally {
    comeback?.cancel();
  }
}

interface PermissionActionReturn {
  promise: Promise<boolean>;
  cancel: () => void;
}

/** Waits until the user returns to the app. False if the wait is cancelled, or after 5 minutes. */
export function waitForPermissionActionReturn(signal?: AbortSignal, needBackground = false): PermissionActionReturn {
  const startedAt = performance.now();
  let wasAway = !needBackground || appState() === 'background';
  let cancel = () => {};

  const promise = new Promise<boolean>((resolve) => {
    const end = (returned: boolean) => {
      clearTimeout(timer);
      stopListening();
      signal?.removeEventListener('abort', cancel);
      resolve(returned);
    };
    cancel = () => end(false);
    const endIfBack = () => {
      const inTime = performance.now() - startedAt < RETURN_LIMIT_MS; // the timer does not run in the background
      if (wasAway && appState() === 'active') end(inTime);
    };

    const timer = setTimeout(cancel, RETURN_LIMIT_MS);
    const stopListening = onAppState((state) => {
      if (state === 'background') wasAway = true;
      endIfBack();
    });
    signal?.addEventListener('abort', cancel);
    if (signal?.aborted) cancel();
    else endIfBack();
  });
  return { promise, cancel };
}

/**
 * Returns a function that starts a flow that needs a permission, and ends the flow before. A flow also ends when the
 * user leaves the screen, and when its subject (a ride, a conversation) or the account changes. It goes on while the
 * app is in the background, because system prompts bring the app there, and with a renewed token.
 */
export function usePermissionAction(subject?: string | null): () => PermissionActionScope {
  const navigation = useNavigation();
  const account = useAuthStore(signedInAccount);
  const running = useRef<OwnVisit>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another subject or account is another stay
  const stay = useMemo(() => ({ isOver: false }), [navigation, subject, account]);

  useEffect(() => {
    stay.isOver = false;
    const end = endWhenLeaving('screen', navigation, () => running.current?.end());
    return () => {
      stay.isOver = true;
      end();
    };
  }, [navigation, stay]);

  return useCallback(() => {
    running.current?.end();
    const isSameAccount = () => signedInAccount(useAuthStore.getState()) === account;
    const visit = startVisit(() => !stay.isOver && navigation.isFocused() && isSameAccount());
    running.current = visit;
    return { signal: visit.signal, shouldContinue: visit.isCurrent };
  }, [navigation, account, stay]);
}
