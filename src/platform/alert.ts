import { Alert } from 'react-native';
import { drawAlert } from './alertOnScreen';
import { type AlertButton, createAlerts, type PendingAlert } from './alertQueue';
import { EVERYWHERE, PRESS_PAUSE_MS, pausePresses } from './pressPause';

export type { AlertButton, AlertOptions, ShowAlert } from './alertQueue';

/** Android's dialog drops all further buttons. */
const SYSTEM_DIALOG_BUTTONS = 3;

export const { showAlert, interceptAlerts } = createAlerts((alert) => {
  if (alert.buttons.length > SYSTEM_DIALOG_BUTTONS || alert.dismissOn) drawAlert(alert);
  else showSystemDialog(alert);
});

function showSystemDialog(alert: PendingAlert, firstShownAt = performance.now()) {
  const { title, message, buttons, cancelable } = alert;
  const answer = (button?: AlertButton) => {
    pausePresses(EVERYWHERE); // The app does not know where the finger was on Android's dialog.
    // An answer within half a second comes from a double tap on what opened the dialog. The phone has closed the
    // dialog, so it is shown again.
    if (performance.now() - firstShownAt < PRESS_PAUSE_MS) showSystemDialog(alert, firstShownAt);
    else alert.answer(button);
  };
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ text: button.text, style: button.style, onPress: () => answer(button) })),
    { cancelable, onDismiss: () => answer() },
  );
}
