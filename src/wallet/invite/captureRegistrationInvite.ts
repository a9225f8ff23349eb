import { APP_VARIANTS } from '@/core/config/appVariant';
import { waitForPermissionActionReturn } from '@/core/permissions/permissionAction';
import { queuePopup, waitForPopupDismissal } from '@/core/popups/popupQueue';
import { appInfo, installReferrer } from '@/platform/appInfo';
import { clipboardHasText, readClipboard } from '@/platform/clipboard';
import { resolveWithin } from '@/platform/resolveWithin';
import { parseInviteFromClipboard } from './inviteCodes';
import { readRegistrationReferral, saveDeferredRegistrationReferral } from './pendingReferral';

const DEVICE_LIMIT_MS = 1_500;
const REFERRER_LIMIT_MS = 1_200;

let referrer: Promise<string> | undefined; // The store is asked once per run of the app.

/**
 * Finds the invite code for a registration if its link was not opened in the app: the web's invite page left the code
 * with the store or on the clipboard. Null if there is none or the caller has given up. Never fails.
 */
export async function captureRegistrationInvite(
  phone: string,
  signal: AbortSignal,
  isWanted: () => boolean,
): Promise<string | null> {
  const isCurrent = () => !signal.aborted && isWanted();
  const keep = (code: string, source: 'play' | 'clipboard') =>
    resolveWithin(saveDeferredRegistrationReferral(phone, code, source, isCurrent), DEVICE_LIMIT_MS, false);
  try {
    if (!isCurrent()) return null;
    const link = await resolveWithin(readRegistrationReferral(phone), DEVICE_LIMIT_MS, null);
    if (!link || !isCurrent()) return null;
    if (link.code) return link.code;

    const installed = await codeFromStore();
    if (installed && isCurrent() && (await keep(installed, 'play'))) return installed;

    if (!isCurrent() || !(await resolveWithin(clipboardHasText(), DEVICE_LIMIT_MS, false)) || !isCurrent()) return null;
    const copied = inviteCode(await readClipboardInTurn(signal, isCurrent));
    return copied && isCurrent() && (await keep(copied, 'clipboard')) ? copied : null;
  } catch {
    return null;
  }
}

/** Only the rider's app in the store is installed with a referrer. */
async function codeFromStore(): Promise<string | null> {
  if (appInfo.applicationId !== APP_VARIANTS.rider.bundleId) return null;
  referrer ??= resolveWithin(installReferrer(), REFERRER_LIMIT_MS, '');
  return inviteFromReferrer(await referrer);
}

/** The code in the entry "zuvo_invite", written as on the clipboard. Null unless there is exactly one such entry. */
function inviteFromReferrer(text: string): string | null {
  const values = text.split('&').filter((entry) => entry.startsWith(REFERRER_KEY));
  if (values.length !== 1) return null;
  try {
    return inviteCode(decodeURIComponent(values[0].slice(REFERRER_KEY.length)));
  } catch {
    return null;
  }
}

const REFERRER_KEY = 'zuvo_invite=';

function inviteCode(text: string): string | null {
  const code = parseInviteFromClipboard(text);
  return code && code.length >= 4 && code.length <= 32 ? code : null;
}

/** Some phones show a message of their own when an app reads the clipboard, so this waits its turn among our popups. */
function readClipboardInTurn(signal: AbortSignal, isCurrent: () => boolean): Promise<string> {
  return queuePopup(async () => {
    if (!isCurrent()) return '';
    try {
      return await readClipboard();
    } finally {
      await waitForPermissionActionReturn(signal).promise;
      await waitForPopupDismissal();
    }
  });
}
