import { useNavigation } from '@react-navigation/native';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { isApiConnectionError } from '@/core/api/apiErrors';
import { followSocket } from '@/core/api/followSocket';
import { onSocketLifecycle } from '@/core/api/socket';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { DRIVER_ONBOARDING_UPDATED_EVENT } from '@/dossier/fields/fieldKeys';
import { appState, onAppState } from '@/platform/appState';
import { driverService } from '@/rides/service/driverService';
import { createDriverRecord } from './driverRecord';

export type HomeRecord = ReturnType<typeof useDriverRecord>;

/** The driver's own record, read again whenever it may have changed without this phone. */
export function useDriverRecord() {
  const navigation = useNavigation();
  const account = useAuthStore(signedInAccount);
  const [record] = useState(createDriverRecord);
  const driver = useSyncExternalStore(record.subscribe, record.get);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another account begins anew
  useEffect(() => {
    const stopWatching = refreshOnChanges(record.refreshDriverProfile);
    return () => {
      stopWatching();
      record.stop();
    };
  }, [record, account]);

  return useMemo(() => {
    /** After the switch was moved: the driver hears of a failure. */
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
