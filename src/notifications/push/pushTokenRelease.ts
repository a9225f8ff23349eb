import { releasePushToken } from '@/platform/notifications';
import { storage } from '@/platform/storage';

const KEY = '@zuvo/push-token-release/v1';

/** For this run of the app. The stored `KEY` says it to the next one. */
let isDue = false;
let running: Promise<void> | null = null;

/**
 * For a sign-out that the server has not confirmed. It would go on sending to this phone's token, so the phone releases
 * the token. If that fails offline, `finishPushTokenRelease` does it later. Never throws.
 */
export async function giveUpPushToken(): Promise<void> {
  isDue = true;
  await storage.set(KEY, 'due').catch(() => {});
  finishPushTokenRelease().catch(() => {}); // the sign-out does not wait for it, but the next registration does
}

/**
 * Releases the token if a sign-out has left that to do. Throws if it fails, because no account may be registered with
 * the old token. It has no time limit, because a release that ends late would take away the token of the next account.
 */
export function finishPushTokenRelease(): Promise<void> {
  running ??= release().finally(() => {
    running = null;
  });
  return running;
}

async function release(): Promise<void> {
  const noted = isDue || (await storage.get(KEY).catch(() => null));
  if (!noted && !isDue) return; // a sign-out may have set `isDue` while the storage was read
  await releasePushToken();
  isDue = false;
  await storage.remove(KEY).catch(() => {});
}
