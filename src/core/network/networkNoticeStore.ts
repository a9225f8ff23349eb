import { create } from 'zustand';
import type { AlertButton, AlertOptions } from '@/platform/alert';
import { appState } from '@/platform/appState';
import { logWarning } from '@/platform/log';
import { steadyNow } from '../clock/steadyNow';
import type { StoreAccess } from '../storeAccess';

export const NETWORK_ERROR_MESSAGE = 'Mạng không ổn định. Vui lòng kiểm tra mạng rồi thử lại.';

const SHOWN_AT_MOST_EVERY_MS = 60_000;

export interface NetworkNotice {
  id: number;
  title: string;
  message: string;
  buttons: readonly AlertButton[];
  onDismiss?: () => void;
}

interface NetworkNoticeState {
  /** Rises with each answer of the server. A failure is ignored if its request began before the last answer. */
  recoveryVersion: number;
  /** Rises with each change of the shown screen. Failed requests of an earlier screen show no notice. */
  scopeVersion: number;
  lastShownAt: number | null;
  /** A request on this screen lost its connection, and the server has not answered since. */
  incidentActive: boolean;
  notice: NetworkNotice | null;
}

const AT_START: NetworkNoticeState = {
  recoveryVersion: 0,
  scopeVersion: 0,
  lastShownAt: null,
  incidentActive: false,
  notice: null,
};

let lastId = 0;

const operationsOf = ({ set, get }: StoreAccess<NetworkNoticeState>) => {
  /** Whether a notice would be shown now: during an incident, one at a time, at most once a minute. */
  const mayShow = () => {
    const { incidentActive, notice, lastShownAt } = get();
    const shownLately = lastShownAt !== null && steadyNow() - lastShownAt < SHOWN_AT_MOST_EVERY_MS;
    return incidentActive && !notice && !shownLately && appState() === 'active';
  };

  /** Changes the state before it calls `onDismiss`, because the callback may show the next notice. */
  const close = (change: Partial<NetworkNoticeState>) => {
    const { notice } = get();
    set({ ...change, notice: null });
    tellDismissed(notice?.onDismiss);
  };

  return {
    mayShow,

    /** Notes a connection failure; false when the connection has worked since `recoveryVersion`. */
    markFailure(recoveryVersion?: number): boolean {
      if (recoveryVersion !== undefined && recoveryVersion < get().recoveryVersion) return false;
      if (!get().incidentActive) set({ incidentActive: true });
      return true;
    },

    /** Shows the notice if it may be shown; otherwise calls `onDismiss` at once. */
    show(title: string, message: string, { buttons, onDismiss }: AlertOptions = {}) {
      if (!mayShow()) return tellDismissed(onDismiss);
      lastId += 1;
      set({
        lastShownAt: steadyNow(),
        notice: { id: lastId, title, message, buttons: buttons?.length ? buttons : [{ text: 'Đóng' }], onDismiss },
      });
    },

    /** Closes the notice, because an alert tells the user of the lost connection. */
    leaveToAlert: () => close({ lastShownAt: steadyNow() }),
    recover: () => close({ recoveryVersion: get().recoveryVersion + 1, incidentActive: false }),
    invalidateScope: () => close({ scopeVersion: get().scopeVersion + 1, incidentActive: false }),
    dismiss(id: number) {
      if (get().notice?.id === id) close({});
    },
  };
};

/** The notice of a lost connection. */
export const useNetworkNoticeStore = create<NetworkNoticeState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...AT_START,
  ...operationsOf({ set, get }),
}));

function tellDismissed(onDismiss: (() => void) | undefined): void {
  try {
    onDismiss?.();
  } catch (error) {
    logWarning('network-notice', 'Không hoàn tất được callback đóng popup.', error);
  }
}
