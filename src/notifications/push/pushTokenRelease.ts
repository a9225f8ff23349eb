import { releasePushToken } from '@/platform/notifications';
import { storage } from '@/platform/storage';

const KEY = '@zuvo/push-token-release/v1';

/** Of this run. The note on the phone tells the next one. */
let isDue = false;
let running: Promise<void> | null = null;

/**
 * For a sign-out that the server may not have heard of: it goes on sending to the phone's token, so the phone gives that
 * one up. Without a connection it cannot, and `finishPushTokenRelease` does it later. Never fails.
 */
export async function giveUpPushToken(): Promise<void> {
  isDue = true;
  await storage.set(KEY, 'due').catch(() => {});
  finishPushTokenRelease().catch(() => {}); // no sign-out waits for it, but the next registration does
}

/**
 * Does what is left to do. Fails while the phone cannot: nobody may be registered with that token. Without a time limit,
 * for a release that ends late would take the token of the next account.
 */
export function finishPushTokenRelease(): Promise<void> {
  running ??= release().finally(() => {
    running = null;
  });
  return running;
}

async function release(): Promise<void> {
  const noted = isDue || (await storage.get(KEY).catch(() => null));
  if (!noted && !isDue) return; // a sign-out may have come meanwhile
  await releasePushToken();
  isDue = false;
  await storage.remove(KEY).catch(() => {});
}
