import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef } from 'react';
import { appState } from '@/platform/appState';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import { showQueuedAlert } from '../popups/queuedAlert';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { endWhenLeaving, isOnScreen, startVisit } from './visit';

/**
 * Shows each new error of a screen once, in a popup. The popup closes by itself when the screen has no error any more.
 * `onDismiss` clears the error on the screen. It is called when the user has closed the popup, and when the screen
 * loses the focus. `subject` names the operation: the same text for another operation is a new error.
 */
export function useOperationErrorPopup(
  error: string | null | undefined,
  subject = '',
  onDismiss?: () => void,
  buttonText?: string,
): void {
  const navigation = useNavigation();
  const account = useAuthStore(signedInAccount);
  const text = withoutNetworkNotice(error ?? '');
  const hasError = text !== '';
  const errorGone = useRef<AbortSignal>(undefined);

  const dismiss = useEffectEvent(() => onDismiss?.());
  const show = useEffectEvent((isCurrent: () => boolean) => {
    const options = { isCurrent, dismissOn: errorGone.current };
    return buttonText
      ? showQueuedAlert('', text, { ...options, buttons: [{ text: buttonText }] })
      : showQueuedAlert('Chưa thể hoàn tất', text, options);
  });

  useEffect(() => navigation.addListener('blur', () => dismiss()), [navigation]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another operation has errors of its own
  useEffect(() => {
    if (!hasError) return;
    const untilGone = new AbortController();
    errorGone.current = untilGone.signal;
    return () => untilGone.abort();
  }, [hasError, subject]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same text for another subject is a new error
  useEffect(() => {
    if (!text || account === null) return;

    const visit = startVisit(isOnScreen(navigation, account));
    const end = endWhenLeaving('screen or app', navigation, visit.end);
    const isCurrent = () => visit.isCurrent() && appState() === 'active';
    let isSameError = true;
    let wasShown = false;
    const mayShow = () => {
      wasShown = isCurrent();
      return wasShown;
    };
    // If the user looks at another app while the popup is open, it stays open, and closing it still clears the error.
    if (isCurrent()) show(mayShow).then(() => wasShown && isSameError && navigation.isFocused() && dismiss());
    return () => {
      isSameError = false;
      end();
    };
  }, [text, navigation, subject, account]);
}

/** The same under the name that the pages of the driver's dossier use. */
export const useDriverDossierError = useOperationErrorPopup;

/** Removes the text of a lost connection, because the network notice shows it. */
function withoutNetworkNotice(error: string): string {
  return error
    .split('\n')
    .filter((line) => line !== NETWORK_ERROR_MESSAGE)
    .join('\n');
}
