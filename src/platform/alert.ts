import { Alert } from 'react-native';
import { drawAlert } from './alertOnScreen';
import { type AlertButton, createAlerts, type PendingAlert } from './alertQueue';
import { PRESS_PAUSE_MS, pausePresses } from './pressPause';

export type { AlertButton, AlertOptions, ShowAlert } from './alertQueue';

/** The system dialog drops every further button. */
const SYSTEM_DIALOG_BUTTONS = 3;

export const { showAlert, interceptAlerts } = createAlerts((alert) => {
  if (alert.buttons.length > SYSTEM_DIALOG_BUTTONS || alert.dismissOn) drawAlert(alert);
  else showSystemDialog(alert);
});

function showSystemDialog(alert: PendingAlert) {
  const { title, message, buttons, cancelable } = alert;
  const shownAt = performance.now();
  const answer = (button?: AlertButton) => {
    pausePresses();
    alert.answer(button);
  };
  const press = (button: AlertButton) => {
    // The second tap on what opened it. The system's dialog is gone then, and nobody has read it.
    if (performance.now() - shownAt < PRESS_PAUSE_MS) showSystemDialog(alert);
    else answer(button);
  };
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ text: button.text, style: button.style, onPress: () => press(button) })),
    { cancelable, onDismiss: () => answer() },
  );
}
