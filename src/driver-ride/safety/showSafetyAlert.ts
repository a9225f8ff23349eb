import { presentAlertInQueue } from '@/core/popups/queuedAlert';
import type { AlertButton } from '@/platform/alert';
import { tripAudioErrorText } from './tripAudioRules';

/**
 * Answers a press on a safety button at once, without waiting for other popups. If the user has moved on (`isCurrent`),
 * neither the alert nor its buttons do anything. Resolves when the alert has closed.
 */
export function showSafetyAlert(
  title: string,
  message: string,
  buttons: readonly AlertButton[],
  isCurrent: () => boolean,
): Promise<void> {
  const guarded = buttons.map((button) => ({ ...button, onPress: () => void (isCurrent() && button.onPress?.()) }));
  return presentAlertInQueue(title, message, { buttons: guarded, isCurrent });
}

/** Says why a press had no effect. The fallback is for errors without a text for the user. */
export const explainSafetyFailure = (error: unknown, fallback: string, isCurrent: () => boolean): Promise<void> =>
  showSafetyAlert('Không thực hiện được', tripAudioErrorText(error, fallback), [{ text: 'Đóng' }], isCurrent);
