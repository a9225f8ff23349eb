import { useEffect, useEffectEvent, useState } from 'react';
import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { actionConnectionMessage } from '@/core/network/actionFailures';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import {
  canDisableDriverServicePreference,
  type DriverProfile,
  type DriverServicePreference,
} from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { driverServiceTitle } from './driverServiceTitle';

type RecordChange = (driver: DriverProfile) => DriverProfile;

/** A change that is being sent. */
interface RunningChange {
  wish: RecordChange;
  /** The change as the server has confirmed it. */
  answer: Promise<RecordChange>;
  isSameSession(): boolean;
}

/** Outlives the page: until the answer comes, the driver's record may or may not contain the change. */
let latestChange: RunningChange | null = null;

const runningChange = () => (latestChange?.isSameSession() ? latestChange : null);

function startChange(wish: RecordChange, send: () => Promise<RecordChange>): RunningChange {
  const change = { wish, answer: send(), isSameSession: captureApiAuthSession() };
  const end = () => {
    if (latestChange === change) latestChange = null;
  };
  latestChange = change;
  change.answer.then(end, end);
  return change;
}

/**
 * Which rides the driver takes. A change shows at once, one at a time, and is undone if the server refuses it. It is still
 * shown if the driver leaves the page or the app and comes back. If it fails, they are told on another page, too.
 */
export function useDriverServiceSettings() {
  const record = useServerRecord({
    subject: 'driver-services',
    read: ({ signal }) => driverService.getMe({ signal }),
    failure: { title: 'Chưa thể hoàn tất', text: 'Không tải được dịch vụ. Thử lại sau.' },
  });
  const action = useScreenAction('driver-services', { networkAware: true });
  const begin = useFocusedRequestScope('driver-services');
  const [running, setRunning] = useState(runningChange);
  const driver = record.value && running ? running.wish(record.value) : record.value;

  const onAnswer = useEffectEvent((confirmed: RecordChange) => {
    if (record.value) record.take(confirmed(record.value));
    if (record.loading) void record.readAgain(); // the reading under way may not contain the change yet
    setRunning(null);
  });
  const onFailed = useEffectEvent((error: unknown) => {
    if (isOutcomeUnknown(error)) void record.readAgain();
    setRunning(null);
  });
  useEffect(() => {
    running?.answer.then(onAnswer, onFailed);
  }, [running]);

  /** `name`: the title of the switch, for a driver who is on another page by then. */
  const save = async (name: string, wish: RecordChange, send: () => Promise<RecordChange>) => {
    if (running) return;
    const isOnPage = begin();
    await action.run(async ({ isCurrent }) => {
      const change = startChange(wish, send);
      setRunning(change);
      try {
        await change.answer;
      } catch (error) {
        const text = extractFormError(error, 'Thử lại sau.') ?? actionConnectionMessage(error, true);
        if (!text) return;
        if (isCurrent()) return showQueuedAlert(FAILED, text, { isCurrent });
        const { isSameSession } = change;
        if (isOnPage?.() || !isSameSession()) return; // back from another app, the driver sees it at the switch
        const news = isOutcomeUnknown(error)
          ? `Chưa rõ "${name}" đã đổi hay chưa. Mở "Dịch vụ" để kiểm tra.`
          : `${FAILED} "${name}". ${text}`;
        void showQueuedAlert(FAILED, news, { isCurrent: isSameSession });
      }
    });
  };

  return {
    driver,
    loading: record.loading,
    failed: record.error !== null,
    refresh: record.refresh,
    saving: action.busy || running !== null,

    toggleService(service: DriverServicePreference, enabled: boolean) {
      if (!enabled && !canDisableDriverServicePreference(driver, service.serviceCode)) return;
      const { serviceCode } = service;
      const name = driverServiceTitle(serviceCode, driver?.vehicleType);
      return save(name, withPreference({ ...service, enabled }), async () =>
        withPreference(await driverService.setServicePreference(serviceCode, enabled)),
      );
    },

    toggleAuto(autoAcceptEnabled: boolean) {
      if (!driver?.isOnline) return;
      return save('Tự nhận chuyến', withAutoAccept({ autoAcceptEnabled }), async () =>
        withAutoAccept(await driverService.setAutoAccept(autoAcceptEnabled)),
      );
    },
  };
}

const FAILED = 'Không cập nhật được';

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
