import { Alert } from 'react-native';
import { drawAlert } from './alertOnScreen';
import { createAlerts, type PendingAlert } from './alertQueue';

export type { AlertButton, AlertOptions, ShowAlert } from './alertQueue';

/** The system dialog drops every further button. */
const SYSTEM_DIALOG_BUTTONS = 3;

export const { showAlert, interceptAlerts } = createAlerts((alert) => {
  if (alert.buttons.length > SYSTEM_DIALOG_BUTTONS || alert.dismissOn) drawAlert(alert);
  else showSystemDialog(alert);
});

function showSystemDialog({ title, message, buttons, cancelable, answer }: PendingAlert) {
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ text: button.text, style: button.style, onPress: () => answer(button) })),
    { cancelable, onDismiss: () => answer() },
  );
}
