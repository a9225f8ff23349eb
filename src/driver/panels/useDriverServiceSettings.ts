import { useState } from 'react';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { actionConnectionMessage } from '@/core/network/actionFailures';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useLatest } from '@/platform/useLatest';
import {
  canDisableDriverServicePreference,
  type DriverProfile,
  type DriverServicePreference,
} from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';

type RecordChange = (driver: DriverProfile) => DriverProfile;

/** Which rides the driver takes. A change shows at once, one at a time, and is undone if the server refuses it. */
export function useDriverServiceSettings() {
  const record = useServerRecord({
    subject: 'driver-services',
    read: ({ signal }) => driverService.getMe({ signal }),
    failure: { title: 'Chưa thể hoàn tất', text: 'Không tải được dịch vụ. Thử lại sau.' },
  });
  const latest = useLatest(record);
  const action = useScreenAction('driver-services', { networkAware: true });
  /** The change that is being sent, also after `action` has ended because the driver looks at another app. */
  const [wish, setWish] = useState<RecordChange | null>(null);
  const driver = record.value && wish ? wish(record.value) : record.value;

  const save = async (change: RecordChange, send: () => Promise<RecordChange>) => {
    if (wish) return;
    await action.run(async ({ isCurrent }) => {
      setWish(() => change);
      try {
        const confirmed = await send();
        const { value, loading, take, readAgain } = latest.current;
        if (value) take(confirmed(value));
        if (loading) void readAgain(); // the reading under way may not contain the change yet
        setWish(null);
      } catch (error) {
        setWish(null);
        if (isOutcomeUnknown(error)) void latest.current.readAgain();
        const text = extractFormError(error, 'Thử lại sau.') ?? actionConnectionMessage(error, true);
        if (text && isCurrent()) await showQueuedAlert('Không cập nhật được', text, { isCurrent });
      }
    });
  };

  return {
    driver,
    loading: record.loading,
    failed: record.error !== null,
    refresh: record.refresh,
    saving: action.busy || wish !== null,

    toggleService(service: DriverServicePreference, enabled: boolean) {
      if (!enabled && !canDisableDriverServicePreference(driver, service.serviceCode)) return;
      const { serviceCode } = service;
      return save(withPreference({ ...service, enabled }), async () =>
        withPreference(await driverService.setServicePreference(serviceCode, enabled)),
      );
    },

    toggleAuto(autoAcceptEnabled: boolean) {
      if (!driver?.isOnline) return;
      return save(withAutoAccept({ autoAcceptEnabled }), async () =>
        withAutoAccept(await driverService.setAutoAccept(autoAcceptEnabled)),
      );
    },
  };
}

const withAutoAccept =
  ({ autoAcceptEnabled }: { autoAcceptEnabled: boolean }): RecordChange =>
  (driver) => ({ ...driver, autoAcceptEnabled });

const withPreference =
  (changed: DriverServicePreference): RecordChange =>
  (driver) => ({
    ...driver,
    servicePreferences: driver.servicePreferences?.map((known) =>
      known.serviceCode === changed.serviceCode ? changed : known,
    ),
  });
