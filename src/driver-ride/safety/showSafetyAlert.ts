import { presentAlertInQueue } from '@/core/popups/queuedAlert';
import type { AlertButton } from '@/platform/alert';
import { tripAudioErrorText } from './tripAudioRules';

/**
 * Answers a press on a safety button, without a place in the queue of popups. Neither the alert nor its buttons do
 * anything for a user who has moved on. Settles once it has closed.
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

/** Says why a press did nothing: in words of our own, or with the fallback. */
export const explainSafetyFailure = (error: unknown, fallback: string, isCurrent: () => boolean): Promise<void> =>
  showSafetyAlert('Không thực hiện được', tripAudioErrorText(error, fallback), [{ text: 'Đóng' }], isCurrent);
