import { appState, onAppState } from './appState';
import type { Unsubscribe } from './types';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertOptions {
  /** The back button and a tap beside the alert close it. */
  cancelable?: boolean;
  onDismiss?: () => void;
}

export type ShowAlert = (title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions) => void;

/** One alert on its way to the screen. Whoever presents it calls `answer` once: with a button, or none when dismissed. */
export interface PendingAlert {
  id: number;
  title: string;
  message?: string;
  buttons: AlertButton[];
  cancelable: boolean;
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

  const enqueue: ShowAlert = (title, message, buttons, options) => {
    const alert: PendingAlert = {
      id: ++alerts,
      title,
      message,
      buttons: buttons?.length ? buttons : [{ text: 'OK' }],
      cancelable: options?.cancelable ?? false,
      answer(button) {
        if (shown !== alert) return; // every alert ends in exactly one callback
        shown = null;
        try {
          if (button) button.onPress?.();
          else options?.onDismiss?.();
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
