import { steadyNow } from '@/core/clock/steadyNow';
import { type PreferenceSnapshot, useNotificationPrefsStore } from './notificationPrefsStore';
import { PREFERENCE_KEYS, type PreferenceChoices } from './preferenceChoices';
import { preferencesService } from './preferencesService';

const READ_AGAIN_AFTER_MS = 60_000;

/**
 * Synchronises the choices, or waits for a run that has begun. Returns whether it succeeded with its account still
 * selected.
 */
export type PreferencesSync = (options?: { forceRead?: boolean }) => Promise<boolean>;

let latest: { token: string; sync: PreferencesSync } | null = null;

/** Keeps the selected account's choices in step with the server, until the signal aborts or another one is selected. */
export function createAccountPreferencesSync(token: string, signal: AbortSignal): PreferencesSync {
  const { syncSnapshot, applyRemote } = useNotificationPrefsStore.getState();
  const generation = syncSnapshot()?.generation;
  let readAt: number | null = null;
  let running: Promise<boolean> | null = null;

  const current = (): PreferenceSnapshot | null => {
    const snapshot = signal.aborted ? null : syncSnapshot();
    return snapshot?.generation === generation ? snapshot : null;
  };

  /** Applies an answer, unless another account was selected since. */
  const apply = (answer: PreferenceChoices, sent?: PreferenceChoices): PreferenceSnapshot | null => {
    const snapshot = current();
    if (snapshot) applyRemote(snapshot, answer, sent);
    return snapshot;
  };

  const read = async (): Promise<void> => {
    const answer = await preferencesService.read(token, signal);
    const snapshot = apply(answer);
    if (!snapshot) return;
    readAt = steadyNow();
    const gaps = PREFERENCE_KEYS.filter(
      (key) => snapshot.values[key] !== undefined && snapshot.pending[key] === undefined && answer[key] === undefined,
    );
    if (gaps.length === 0) return;
    const known = Object.fromEntries(gaps.map((key) => [key, snapshot.values[key]]));
    apply(await preferencesService.fillGaps(token, known, signal));
  };

  /** Repeats until nothing is pending, because the user may change a choice while another one is being sent. */
  const sendPending = async (): Promise<void> => {
    const pending = () => current()?.pending ?? {};
    for (let sent = pending(); Object.keys(sent).length > 0; sent = pending()) {
      apply(await preferencesService.save(token, sent, signal), sent);
    }
  };

  const pass = async (reads: boolean): Promise<boolean> => {
    try {
      if (reads) await read();
      await sendPending();
      return current() !== null;
    } catch {
      return false; // a later run sends what is still pending
    }
  };

  const sync: PreferencesSync = async ({ forceRead = false } = {}) => {
    if (!current()) return false;
    const reads = readAt === null || (forceRead && steadyNow() - readAt >= READ_AGAIN_AFTER_MS);
    running ??= pass(reads).finally(() => {
      running = null;
    });
    return running;
  };

  const registered = { token, sync };
  latest = registered;
  signal.addEventListener('abort', () => {
    if (latest === registered) latest = null;
  });
  return sync;
}

/** Sends what the server has not confirmed, before the token ends. */
export async function flushPendingAccountPreferences(token: string): Promise<void> {
  const snapshot = useNotificationPrefsStore.getState().syncSnapshot();
  if (!snapshot || Object.keys(snapshot.pending).length === 0) return;
  if (latest?.token === token) {
    await latest.sync();
    return;
  }
  const once = new AbortController();
  await createAccountPreferencesSync(token, once.signal)();
  once.abort();
}
