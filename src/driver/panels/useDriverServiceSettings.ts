import { useState } from 'react';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { actionConnectionMessage } from '@/core/network/actionFailures';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { canDisableDriverServicePreference, type DriverServicePreference } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { type RecordChange, useOwnRecord } from './useOwnRecord';

/** Which rides the driver takes. A change shows at once, one at a time, and is undone when the server refuses it. */
export function useDriverServiceSettings() {
  const record = useOwnRecord('driver-services', 'Không tải được dịch vụ. Thử lại sau.');
  const action = useScreenAction('driver-services', false, true);
  /** Stands until its answer is there, also when the driver looks at another app meanwhile and the action ends. */
  const [wish, setWish] = useState<{ change: RecordChange } | null>(null);
  const driver = record.driver && wish ? wish.change(record.driver) : record.driver;

  const save = async (change: RecordChange, send: () => Promise<RecordChange>) => {
    if (wish) return;
    await action.run(async ({ isCurrent }) => {
      setWish({ change });
      try {
        record.update(await send()); // also for a driver who has left the page: it was carried out
        setWish(null);
      } catch (error) {
        setWish(null);
        if (isOutcomeUnknown(error)) void record.read();
        const text = extractFormError(error, 'Thử lại sau.') ?? actionConnectionMessage(error, true);
        if (text && isCurrent()) await showQueuedAlert('Không cập nhật được', text, { isCurrent });
      }
    });
  };

  return {
    driver,
    failure: record.failure,
    reading: record.reading,
    read: record.read,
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
