import { appState, onAppState } from '@/platform/appState';
import { activePopupSequence, type PopupSequence } from './popupSequence';

const POPUP_PAUSE_MS = 350;

/** Shows one popup; its result is the popup's outcome. */
export type QueuedPopup<Outcome> = () => Outcome | Promise<Outcome>;

let lastPopup: Promise<void> = Promise.resolve(); // settles when the next popup may come

/**
 * Shows a popup after all earlier ones have closed, once the app is in front and no other flow holds the queue. A popup
 * that itself needs an alert uses `presentAlertInQueue`.
 */
export async function queuePopup<Outcome>(task: QueuedPopup<Outcome>, sequence?: PopupSequence): Promise<Outcome> {
  for (let held = activePopupSequence(); held && held !== sequence; held = activePopupSequence()) await held.finished;

  const popup = lastPopup.then(waitUntilAppActive).then(task);
  lastPopup = popup.then(waitForPopupDismissal, waitForPopupDismissal);
  return popup;
}

/** The pause after a popup, in which it leaves the screen. */
export function waitForPopupDismissal(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, POPUP_PAUSE_MS));
}

export function waitUntilAppActive(): Promise<void> {
  if (appState() === 'active') return Promise.resolve();
  return new Promise((resolve) => {
    const finish = () => {
      stopListening();
      resolve();
    };
    const stopListening = onAppState((state) => {
      if (state === 'active') finish();
    });
    if (appState() === 'active') finish(); // the state may have changed before the listener was added
  });
}
