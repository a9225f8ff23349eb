/*
 * Makes up push tokens in memory; each release changes the next one, until a test reset.
 */
import { onTestReset, testSetting } from './testDevice';

export * from './notifications.web';

let releases = 0;
onTestReset(() => {
  releases = 0;
});

export async function pushToken(projectId: string): Promise<string> {
  if (!projectId) throw new Error('This build has no push project.');
  // Counting goes on at 2: one release gives `token 2 of …`.
  return releases === 0 ? `token of ${projectId}` : `token ${releases + 1} of ${projectId}`;
}

export async function releasePushToken(): Promise<void> {
  if (testSetting('online') === false) throw new Error('The push service cannot be reached.');
  releases += 1;
}
