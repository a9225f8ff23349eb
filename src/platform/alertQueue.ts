import { appState, onAppState } from './appState';
import type { Unsubscribe } from './types';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertOptions {
  /** "OK" when left out. */
  buttons?: readonly AlertButton[];
  /** The back button and a tap beside the alert close it. */
  cancelable?: boolean;
  onDismiss?: () => void;
  /**
   * The alert is dismissed as soon as this aborts. The app draws such an alert itself: a dialog of the system stays until
   * the user answers.
   */
  dismissOn?: AbortSignal;
  /** For help in danger: whatever comes up meanwhile, the alert stays until the user answers. */
  staysOpen?: boolean;
}

/**
 * Shows an alert as soon as no other one is open: the answer to what the user just pressed. What may come at any time, or
 * only while the user is still there, waits in the app's queue of popups: `showQueuedAlert`.
 *
 * In the running app a title beside a message is left out, so the message must say by itself what happened. Only a
 * question ("Huỷ chuyến?") is put above a message that asks nothing.
 */
export type ShowAlert = (title: string, message?: string, options?: AlertOptions) => void;

/** One alert on its way to the screen. Whoever presents it calls `answer` once: with a button, or none when dismissed. */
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
 * Android lets a second dialog close the first, and one raised while the app is paused can vanish without any callback.
 * So alerts wait for one another and for the foreground.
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
        if (shown !== alert) return; // every alert ends in exactly one callback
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

    /** Puts a layer before every alert to come; the newest layer sees it first. The answer takes the layer away. */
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
