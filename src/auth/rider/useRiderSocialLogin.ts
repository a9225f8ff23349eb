/*
 * Takes a rider through the sign-in page of another service and exchanges the returned ticket for
 * a session, or for a link with the current account. `login` admits one attempt at a time and
 * keeps it in `running`, while `visitProvider` does the work step by step. `cancel` reads the same
 * attempt object, so the values written to it midway let the server be told of the end. Leaving
 * the screen, a session change or the time limit ends the attempt, which is why `isCurrent` is
 * checked again after a wait.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { extractApiErrorCode, extractFormError, isApiConnectionError } from '@/core/api/apiErrors';
import { isLocalApp, isRiderApp } from '@/core/config/appVariant';
import { isOnScreen, type OwnVisit, startVisit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { getAuthSessionRevision } from '@/core/session/sessionRevision';
import type { AuthSession } from '@/core/session/sessionTypes';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { showAlert } from '@/platform/alert';
import { readClipboard, setClipboard } from '@/platform/clipboard';
import { closeWebSignIn, openWebSignIn } from '@/platform/links';
import { resolveWithin } from '@/platform/resolveWithin';
import { parseInviteFromClipboard } from '@/wallet/invite/inviteCodes';
import { clearMatchingReferral, readPendingReferral, savePendingReferral } from '@/wallet/invite/pendingReferral';
import {
  createPkcePair,
  type RiderSocialCapabilities,
  riderSocialService,
  type SocialMode,
  type SocialProvider,
} from './riderSocialService';
import { isSocialCancellation, parseRiderSocialCallback, RIDER_SOCIAL_RETURN_URL } from './socialSettings';

/** One attempt to sign in on the page of the other service. */
export interface RiderSocialAttempt extends OwnVisit {
  readonly provider: SocialProvider;
  readonly mode: SocialMode;
  /**
   * Missing until `visitProvider` has created it, like `attemptId` until the server has answered
   * the start. The server can be told of the end once both are there.
   */
  verifier?: string;
  attemptId?: string;
}

/**
 * Ten minutes, counted from the press and not from the opening of the page.
 */
const ATTEMPT_LIFETIME_MS = 600_000;
const INVITE_LIMIT_MS = 1_500;

/** Signs a rider in with Google or Facebook, or links one of them to the signed-in account. */
export function useRiderSocialLogin(mode: SocialMode = 'login') {
  const navigation = useNavigation();
  const enabled = isRiderApp() && !isLocalApp();
  const [capabilities, setCapabilities] = useState<RiderSocialCapabilities | null>(null);
  const [busy, setBusy] = useState<SocialProvider | null>(null);
  const running = useRef<RiderSocialAttempt | null>(null);

  const cancel = useCallback(() => {
    const attempt = running.current;
    // Emptied first, so that a repeated call finds no attempt and neither ends it nor informs the
    // server twice.
    running.current = null;
    setBusy(null);
    if (!attempt) return;
    attempt.end();
    tellServerOfEnd(attempt);
    closeWebSignIn();
  }, []);

  useFocusEffect(
    useCallback(() => {
      if (!enabled) return;
      const reading = new AbortController();
      riderSocialService.capabilities(reading.signal).then(
        (answer) => {
          // An answer that arrives after the screen has lost focus is dropped.
          if (!reading.signal.aborted) setCapabilities(answer);
        },
        () => {}, // the buttons stay as they were
      );
      return () => {
        reading.abort();
        cancel();
      };
    }, [enabled, cancel]),
  );

  const login = async (provider: SocialProvider) => {
    const { token } = useAuthStore.getState();
    const fitsSession = mode === 'link' ? token !== null : token === null;
    // The ref changes at once, whereas `busy` is seen after the next render, so two quick presses
    // still make one attempt.
    if (!enabled || !capabilities?.[provider] || running.current || !navigation.isFocused() || !fitsSession) return;

    const revision = getAuthSessionRevision();
    const isOnEntry = isOnScreen(navigation);
    // Does not depend on the attempt itself: the support button of an alert is pressed after
    // `finally` has ended the attempt, and must still work on this screen.
    const isHere = () => isOnEntry() && getAuthSessionRevision() === revision;
    const attempt: RiderSocialAttempt = { provider, mode, ...startVisit(isHere) };
    running.current = attempt;
    setBusy(provider);
    const lifetime = setTimeout(cancel, ATTEMPT_LIFETIME_MS);
    try {
      await visitProvider(attempt, capabilities);
    } catch (error) {
      // Requests that fail because the attempt was ended reach this point as well and must not
      // raise an alert.
      if (attempt.isCurrent() && !isSocialCancellation(error)) explainFailure(error, mode, isHere);
    } finally {
      clearTimeout(lifetime);
      // Runs after success too. The comparison protects a newer attempt: if this one was cancelled
      // and another has started since, `running` holds the other one.
      if (running.current === attempt) cancel();
    }
  };

  return { capabilities, busy, login, cancel };
}

/**
 * Runs an attempt, from the consent to the session. Ends silently if the attempt is no longer current, or if the rider
 * has cancelled.
 */
async function visitProvider(attempt: RiderSocialAttempt, capabilities: RiderSocialCapabilities): Promise<void> {
  const { provider, mode, signal, isCurrent } = attempt;
  const inviteCode = await findInvite(mode);
  if (!isCurrent()) return;
  const { verifier, challenge } = await createPkcePair();
  // Stored before the start is sent, because `cancel` needs it together with the id.
  attempt.verifier = verifier;

  const { privacyVersion, termsVersion } = capabilities;
  const request = { provider, challenge, inviteCode, privacyVersion, termsVersion };
  const { attemptId, authorizationUrl } = await riderSocialService.start(request, mode, signal);
  attempt.attemptId = attemptId;
  // If the attempt ended while the start was under way, `cancel` had no id to send yet. The server
  // is told here instead.
  if (!isCurrent()) return tellServerOfEnd(attempt);

  const { returned } = await openWebSignIn(authorizationUrl, RIDER_SOCIAL_RETURN_URL);
  // Null means that the page closed without a return address, which counts as a quiet end and not
  // as a failure.
  if (!isCurrent() || returned === null) return;
  const { ticket } = parseRiderSocialCallback(returned, attemptId);
  const session = await exchange({ attemptId, ticket, verifier }, attempt);
  if (!isCurrent()) return;

  const { referralBinding, profile } = session;
  // With `RETRY` the pending invite is kept for a later try; a binding with another code, such as
  // `AN123`, clears it. This comes before the session is accepted, because `isCurrent` stops
  // holding once the session revision changes.
  if (inviteCode && referralBinding && referralBinding.code !== 'RETRY') {
    await clearMatchingReferral(inviteCode, profile.phone, isCurrent);
    if (!isCurrent()) return;
  }
  // The session in the answer is not accepted here, so the rider keeps their own token.
  if (mode === 'link') showAlert('Đã liên kết', 'Bạn có thể dùng tài khoản này để đăng nhập nhanh.');
  else await useAuthStore.getState().acceptRiderSocialSession(session, signal);
}

/** After a lost answer the ticket may be used up. The same exchange then returns the same session. */
async function exchange(
  body: Parameters<typeof riderSocialService.exchange>[0],
  { mode, signal, isCurrent }: RiderSocialAttempt,
): Promise<AuthSession> {
  try {
    return await riderSocialService.exchange(body, mode, signal);
  } catch (error) {
    // Only a lost connection is worth a repeat, and there is one. A refusal by the server goes
    // straight to the caller.
    if (!isApiConnectionError(error) || !isCurrent()) throw error;
    return riderSocialService.exchange(body, mode, signal);
  }
}

/** The invite code that waits for an account. Without one, the code that the invite page has left on the clipboard. */
async function findInvite(mode: SocialMode): Promise<string | undefined> {
  const pending = await resolveWithin(readPendingReferral(), INVITE_LIMIT_MS, undefined);
  // Null would mean that no invite is waiting. Undefined means that this is unknown, and going on
  // could lose the rider's invite.
  if (pending === undefined) throw new Error('The pending invite cannot be read.');
  // Linking uses a pending code if there is one but leaves the clipboard alone.
  if (pending || mode === 'link') return pending ?? undefined;

  const copied = parseInviteFromClipboard(await resolveWithin(readClipboard(), INVITE_LIMIT_MS, ''));
  if (!copied) return undefined;
  // Saved before the clipboard is emptied, so a failed save leaves the code where it was.
  await savePendingReferral(copied);
  await setClipboard('').catch(() => {});
  return copied;
}

function tellServerOfEnd({ attemptId, verifier }: RiderSocialAttempt): void {
  if (attemptId && verifier) riderSocialService.cancel(attemptId, verifier).catch(() => {});
}

function explainFailure(error: unknown, mode: SocialMode, isHere: () => boolean): void {
  const title = mode === 'link' ? 'Chưa liên kết được' : 'Chưa đăng nhập được';
  const openSupport = () => {
    if (isHere()) void openPublicUrl(PUBLIC_WEB_LINKS.support, 'Chưa mở được hỗ trợ');
  };
  if (extractApiErrorCode(error) === 'SOCIAL_ACCOUNT_LINK_REQUIRED') {
    showAlert(title, 'Gmail đã có hồ sơ. Hãy đăng nhập bằng phương thức cũ hoặc liên hệ zuvo để được hỗ trợ.', {
      buttons: [
        { text: 'Đóng', style: 'cancel' },
        { text: 'Mở hỗ trợ', onPress: openSupport },
      ],
    });
  } else {
    const text = extractFormError(error, 'Vui lòng thử lại hoặc đăng nhập bằng SĐT.');
    showAlert(title, text ?? 'Vui lòng thử lại.');
  }
}
