import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';
import { appState } from '@/platform/appState';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useAuthStore } from '../session/authStore';
import { endWhenLeaving, isOnScreen, startVisit } from './visit';

/**
 * Shows each new error of a screen once. `onDismiss` clears the error on the screen: after the user has closed the
 * popup, and when the screen loses the focus. `subject` names the operation; another one's equal error is a new error.
 */
export function useOperationErrorPopup(
  error: string | null | undefined,
  subject = '',
  onDismiss?: () => void,
  buttonText?: string,
): void {
  const navigation = useNavigation();
  const token = useAuthStore((state) => state.token);

  const dismiss = useEffectEvent(() => onDismiss?.());
  const show = useEffectEvent((text: string, isCurrent: () => boolean) =>
    buttonText
      ? showQueuedAlert('', text, { buttons: [{ text: buttonText }], isCurrent })
      : showQueuedAlert('Chưa thể hoàn tất', text, { isCurrent }),
  );

  useEffect(() => navigation.addListener('blur', () => dismiss()), [navigation]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same text of another owner is a new error
  useEffect(() => {
    const text = withoutNetworkNotice(error ?? '');
    if (!text || !token) return;

    const visit = startVisit(isOnScreen(navigation, token));
    const end = endWhenLeaving('screen or app', navigation, visit.end);
    const isCurrent = () => visit.isCurrent() && appState() === 'active';
    if (isCurrent()) show(text, isCurrent).then(() => isCurrent() && dismiss());
    return end;
  }, [error, navigation, subject, token]);
}

/** The same under the name that the pages of the driver's dossier use. */
export const useDriverDossierError = useOperationErrorPopup;

/** A lost connection has its own notice. */
function withoutNetworkNotice(error: string): string {
  return error
    .split('\n')
    .filter((line) => line !== NETWORK_ERROR_MESSAGE)
    .join('\n');
}
