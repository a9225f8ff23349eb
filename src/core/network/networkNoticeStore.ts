import { create } from 'zustand';
import type { AlertButton, AlertOptions } from '@/platform/alert';
import { appState } from '@/platform/appState';
import { logWarning } from '@/platform/log';
import { steadyNow } from '../clock/steadyNow';

export const NETWORK_ERROR_MESSAGE = 'Mạng không ổn định. Vui lòng kiểm tra mạng rồi thử lại.';

const SHOWN_AT_MOST_EVERY_MS = 60_000;

export interface NetworkNotice {
  id: number;
  title: string;
  message: string;
  buttons: readonly AlertButton[];
  onDismiss?: () => void;
}

interface NetworkNoticeStore {
  /** Rises with each answer of the server. A failure is ignored if its request began before the last answer. */
  recoveryVersion: number;
  /** Rises with each change of the shown screen. Failed requests of an earlier screen show no notice. */
  scopeVersion: number;
  lastShownAt: number | null;
  /** A request on this screen lost its connection, and the server has not answered since. */
  incidentActive: boolean;
  notice: NetworkNotice | null;

  /** Notes a connection failure; false when the connection has worked since `recoveryVersion`. */
  markFailure(recoveryVersion?: number): boolean;
  /** Whether a notice would be shown now: during an incident, one at a time, at most once a minute. */
  mayShow(): boolean;
  /** Shows the notice if it may be shown; otherwise calls `onDismiss` at once. */
  show(title: string, message: string, options?: AlertOptions): void;
  /** Closes the notice, because an alert tells the user of the lost connection. */
  leaveToAlert(): void;
  recover(): void;
  invalidateScope(): void;
  dismiss(id: number): void;
}

let lastId = 0;

export const useNetworkNoticeStore = create<NetworkNoticeStore>((set, get) => {
  /** Changes the state before it calls `onDismiss`, because the callback may show the next notice. */
  const close = (change: Partial<NetworkNoticeStore>) => {
    const { notice } = get();
    set({ ...change, notice: null });
    tellDismissed(notice?.onDismiss);
  };

  return {
    recoveryVersion: 0,
    scopeVersion: 0,
    lastShownAt: null,
    incidentActive: false,
    notice: null,

    markFailure(recoveryVersion) {
      if (recoveryVersion !== undefined && recoveryVersion < get().recoveryVersion) return false;
      if (!get().incidentActive) set({ incidentActive: true });
      return true;
    },

    mayShow() {
      const { incidentActive, notice, lastShownAt } = get();
      const shownLately = lastShownAt !== null && steadyNow() - lastShownAt < SHOWN_AT_MOST_EVERY_MS;
      return incidentActive && !notice && !shownLately && appState() === 'active';
    },

    show(title, message, { buttons, onDismiss } = {}) {
      if (!get().mayShow()) return tellDismissed(onDismiss);
      lastId += 1;
      set({
        lastShownAt: steadyNow(),
        notice: { id: lastId, title, message, buttons: buttons?.length ? buttons : [{ text: 'Đóng' }], onDismiss },
      });
    },

    leaveToAlert: () => close({ lastShownAt: steadyNow() }),
    recover: () => close({ recoveryVersion: get().recoveryVersion + 1, incidentActive: false }),
    invalidateScope: () => close({ scopeVersion: get().scopeVersion + 1, incidentActive: false }),
    dismiss(id) {
      if (get().notice?.id === id) close({});
    },
  };
});

function tellDismissed(onDismiss: (() => void) | undefined): void {
  try {
    onDismiss?.();
  } catch (error) {
    logWarning('network-notice', 'Không hoàn tất được callback đóng popup.', error);
  }
}
