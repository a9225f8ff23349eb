import { appState, onAppState } from './appState';
import type { Unsubscribe } from './types';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertOptions {
  /** Default: one button, "OK". */
  buttons?: readonly AlertButton[];
  /** Whether the back button and a tap beside the alert close it. */
  cancelable?: boolean;
  onDismiss?: () => void;
  /**
   * Aborting this signal dismisses the alert. The app then draws the alert itself: it cannot close Android's dialog.
   */
  dismissOn?: AbortSignal;
  /** The alert stays until the user answers, whatever else is to be shown. For help in danger. */
  staysOpen?: boolean;
}

/**
 * Shows an alert as soon as no other one is open. It is meant for the answer to a press. An alert that may come at any
 * time, or only while the user is on a screen, goes to the queue of popups: `showQueuedAlert`.
 *
 * In the running app an alert with a message is shown without its title, so the message must say by itself what
 * happened. The title is put before it only if the title alone asks the question ("Huỷ chuyến?"), or if the message is
 * mere advice ("Vui lòng thử lại.").
 */
export type ShowAlert = (title: string, message?: string, options?: AlertOptions) => void;

/**
 * An alert that waits or is shown. When it closes, `answer` must be called: with the pressed button, or without one.
 */
export interface PendingAlert {
  id: number;
  title: string;
  message?: string;
  buttons: readonly AlertButton[];
  cancelable: boolean;
  dismissOn?: AbortSignal;
  answer(button?: AlertButton): void;
}

/**
 * On Android, a second dialog can close the first one, and a dialog that is opened while the app is paused can vanish
 * without a callback. So alerts wait for each other and until the app is in front.
 */
export function createAlerts(present: (alert: PendingAlert) => void) {
  const waiting: PendingAlert[] = [];
  let alerts = 0;
  let shown: PendingAlert | null = null;
  let stopWaitingForForeground: Unsubscribe | null = null;

  const presentNext = () => {
    if (shown || waiting.length === 0) return;
    if (appState() !== 'active') {
      stopWaitingForForeground ??= onAppState(presentNext);
      return;
    }
    stopWaitingForForeground?.();
    stopWaitingForForeground = null;
    shown = waiting.shift() ?? null;
    if (shown) present(shown);
  };

  const enqueue: ShowAlert = (title, message, { buttons, cancelable = false, onDismiss, dismissOn } = {}) => {
    const alert: PendingAlert = {
      id: ++alerts,
      title,
      message,
      buttons: buttons?.length ? buttons : [{ text: 'OK' }],
      cancelable,
      dismissOn,
      answer(button) {
        if (shown !== alert) return; // Each alert calls exactly one callback.
        shown = null;
        try {
          if (button) button.onPress?.();
          else onDismiss?.();
        } finally {
          presentNext();
        }
      },
    };
    waiting.push(alert);
    presentNext();
  };

  const layers: ShowAlert[] = [enqueue];

  return {
    showAlert: ((...alert) => layers[layers.length - 1]?.(...alert)) satisfies ShowAlert as ShowAlert,

    /**
     * Adds a layer that gets later alerts first; the newest layer comes first. Returns the function that removes it.
     */
    interceptAlerts(around: (next: ShowAlert) => ShowAlert): Unsubscribe {
      const layer = around((...alert) => layers[Math.max(0, layers.indexOf(layer) - 1)]?.(...alert));
      layers.push(layer);
      return () => {
        const place = layers.indexOf(layer);
        if (place > 0) layers.splice(place, 1);
      };
    },
  };
}
