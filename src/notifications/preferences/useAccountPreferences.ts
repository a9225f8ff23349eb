import { useEffect } from 'react';
import { onSocketLifecycle } from '@/core/api/socket';
import type { PreferenceAccount } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { appState, onAppState } from '@/platform/appState';
import { createAccountPreferencesSync, type PreferencesSync } from './accountPreferencesSync';
import { useNotificationPrefsStore } from './notificationPrefsStore';
import { preferenceAccountSelected } from './selectPreferenceAccount';

const CHOICE_DELAY_MS = 300; // a switch turned off and on again is one change

/** Keeps the signed-in account's notification choices in step with the server. Mounted once, for the whole app. */
export function useAccountPreferences(): void {
  const token = useAuthStore((state) => state.token);
  const role = useAuthStore((state) => state.role);
  const id = useAuthStore((state) => state.profile?.id);

  useEffect(() => {
    if (token && id) return followPreferences(token, { id, role });
  }, [token, id, role]);
}

function followPreferences(token: string, account: PreferenceAccount): () => void {
  const end = new AbortController();
  const { selectAccount } = useNotificationPrefsStore.getState();
  let sync: PreferencesSync | null = null;
  let sending: ReturnType<typeof setTimeout> | undefined;

  const isInFront = () => appState() === 'active';
  const synchronise = () => {
    if (isInFront()) void sync?.({ forceRead: true });
  };
  const send = () => {
    if (isInFront()) void sync?.();
  };

  const start = async () => {
    // A restored account is selected at the start of the app, and may take over old choices: wait for that.
    await preferenceAccountSelected();
    if (end.signal.aborted) return;
    await selectAccount(account);
    if (end.signal.aborted) return;
    sync = createAccountPreferencesSync(token, end.signal);
    synchronise();
  };
  void start();

  const stopFollowing = [
    useNotificationPrefsStore.subscribe((now, before) => {
      if (now.editRevision === before.editRevision) return;
      clearTimeout(sending);
      sending = setTimeout(send, CHOICE_DELAY_MS);
    }),
    onAppState((state) => {
      if (state === 'active') synchronise();
      else clearTimeout(sending);
    }),
    onSocketLifecycle((kind) => {
      if (kind === 'connect') synchronise();
    }),
  ];

  return () => {
    end.abort();
    clearTimeout(sending);
    for (const stop of stopFollowing) stop();
  };
}
