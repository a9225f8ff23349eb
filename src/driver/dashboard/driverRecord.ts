import { useNavigation } from '@react-navigation/native';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { isApiConnectionError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { followSocket } from '@/core/api/followSocket';
import { onSocketLifecycle } from '@/core/api/socket';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { DRIVER_ONBOARDING_UPDATED_EVENT } from '@/dossier/fields/fieldKeys';
import { appState, onAppState } from '@/platform/appState';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { absenceSettled } from '../dispatch/absence';

const FIRST_RETRY_MS = 5_000;
const LONGEST_RETRY_MS = 30_000;

export interface RecordRead {
  driver: DriverProfile & { isOnline: boolean };
  before: DriverProfile | null;
}

export type DriverRecord = ReturnType<typeof createDriverRecord>;

/** The driver's own record. Only the answer to the newest request counts, whichever screen is in front. */
export function createDriverRecord() {
  let driver: DriverProfile | null = null;
  let newestRead = 0;
  let isReading = false;
  let isHeld = false;
  let hasMissedRead = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  const drawings = new Set<() => void>();
  const refreshListeners = new Set<(read: RecordRead) => void>();
  const readListeners = new Set<(read: RecordRead) => void>();

  const take = (next: DriverProfile | null) => {
    driver = next;
    for (const draw of drawings) draw();
  };

  /** Null if a newer request has started or the switch is being moved. Throws if the request fails. */
  const read = async (): Promise<RecordRead | null> => {
    if (isHeld) {
      hasMissedRead = true;
      return null;
    }
    clearTimeout(retry);
    newestRead += 1;
    const number = newestRead;
    const isSameSession = captureApiAuthSession();
    const isCurrent = () => number === newestRead && isSameSession() && !isSignOutInProgress();
    isReading = true;
    try {
      await absenceSettled(); // before that, the server may still call the driver online
      const answer = isCurrent() ? await driverService.getMe({ silent: true }) : null;
      if (!answer || !isCurrent()) return null;
      const before = driver;
      const isOnline = answer.isOnline ?? before?.isOnline;
      if (typeof isOnline !== 'boolean') throw new Error('The record does not tell whether the driver is online.');
      failures = 0;
      const next = { ...answer, isOnline };
      take(before?.isOnline === next.isOnline ? { ...before, ...next } : next);
      const result = { driver: next, before };
      for (const listener of readListeners) listener(result);
      return result;
    } catch (error) {
      if (!isCurrent()) return null;
      // The record is read because it may have changed. Until that succeeds, the switch may be wrong, so try again.
      retry = setTimeout(refreshDriverProfile, Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** failures));
      failures += 1;
      throw error;
    } finally {
      if (number === newestRead) isReading = false;
    }
  };

  /**
   * Reads the record because it may have changed. Then its listeners may bring the driver back online. Failures are silent.
   */
  const refreshDriverProfile = async (): Promise<void> => {
    const result = await read().catch(() => null);
    if (result) for (const listener of refreshListeners) listener(result);
  };

  return {
    get: () => driver,
    subscribe: (draw: () => void) => listen(drawings, draw),
    read,
    refreshDriverProfile,
    /** Calls back for each record that was read. */
    onRead: (listener: (read: RecordRead) => void) => listen(readListeners, listener),
    /** Calls back for records that were read by `refreshDriverProfile` only. */
    onRefresh: (listener: (read: RecordRead) => void) => listen(refreshListeners, listener),

    replace: take,
    /** Replaces some fields of the record. */
    change(fields: Partial<DriverProfile>): void {
      if (driver) take({ ...driver, ...fields });
    },

    /** Ignores all answers until the returned function is called: they may be older than the move of the switch. */
    hold(): () => void {
      isHeld = true;
      hasMissedRead = isReading;
      newestRead += 1;
      return () => {
        isHeld = false;
        if (hasMissedRead) void refreshDriverProfile();
      };
    },

    stop(): void {
      newestRead += 1;
      clearTimeout(retry);
    },
  };
}

function listen<Listener>(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export type HomeRecord = ReturnType<typeof useDriverRecord>;

/** The driver's own record. It is read again whenever it may have changed on the server. */
export function useDriverRecord() {
  const navigation = useNavigation();
  const account = useAuthStore(signedInAccount);
  const [record] = useState(createDriverRecord);
  const driver = useSyncExternalStore(record.subscribe, record.get);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each account starts anew
  useEffect(() => {
    const stopWatching = refreshOnChanges(record.refreshDriverProfile);
    return () => {
      stopWatching();
      record.stop();
    };
  }, [record, account]);

  return useMemo(() => {
    /** Reads the record after the driver has moved the switch. An alert tells them of a failure. */
    const loadDriverProfile = async (): Promise<void> => {
      try {
        await record.read();
      } catch (error) {
        if (isApiConnectionError(error)) return;
        void showQueuedAlert('Lỗi', 'Không tải được hồ sơ tài xế.', { isCurrent: navigation.isFocused });
      }
    };
    return { ...record, driver, loadDriverProfile };
  }, [record, driver, navigation]);
}

function refreshOnChanges(refresh: () => Promise<void>): () => void {
  const refreshIfActive = () => {
    if (appState() === 'active') void refresh();
  };
  const stops = [
    onAppState(refreshIfActive),
    followSocket({
      [DRIVER_ONBOARDING_UPDATED_EVENT]() {
        driverService.invalidateProfile();
        refreshIfActive();
      },
    }),
    onSocketLifecycle((kind) => {
      if (kind === 'disconnect' || kind === 'connect_error') return;
      if (kind === 'driverAvailabilityChanged') driverService.invalidateProfile();
      refreshIfActive();
    }),
    useNetworkNoticeStore.subscribe((now, before) => {
      if (before.incidentActive && !now.incidentActive) refreshIfActive();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
