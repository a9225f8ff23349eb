import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { DriverRoutes } from '@/core/screen/routes';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { driverDestinationConfigured, NO_DESTINATION } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';

/** The driver's tools. The destination is one of them: while it is on, it decides which offers they get. */
export function useDriverFunctions() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const record = useServerRecord({
    subject: 'driver-functions',
    read: ({ signal }) => driverService.getMe({ signal }),
    failure: { title: 'Chưa tải được chức năng', text: 'Chưa tải được chức năng. Vui lòng thử lại.' },
  });
  const { value: driver, loading } = record;
  const action = useScreenAction('driver-functions', { networkAware: true });
  const destinationActive = driverDestinationConfigured(driver);

  const turnOff = async ({ signal, isCurrent }: ScreenActionContext) => {
    try {
      await driverService.setDestination({ enabled: false }, signal);
      if (isCurrent() && driver) record.take({ ...driver, ...NO_DESTINATION });
    } catch (error) {
      if (!isCurrent()) return;
      void record.readAgain();
      const text = extractFormError(error, 'Chưa tắt được điều hướng. Vui lòng thử lại.');
      if (text) await showQueuedAlert('Chưa tắt được điều hướng', text, { isCurrent });
    }
  };

  const openDestination = () =>
    action.run((context) => {
      if (destinationActive) return turnOff(context);
      if (driver?.isOnline) return context.leave(() => navigation.navigate('DriverDestination'));
      const { isCurrent } = context;
      return showQueuedAlert('Chưa bật hoạt động', 'Hãy bật hoạt động trước khi dùng điều hướng.', { isCurrent });
    });

  return {
    driver,
    loading,
    failed: record.error !== null,
    refresh: record.refresh,
    destinationActive,
    destinationBusy: loading || (action.busy && destinationActive),
    destinationDisabled: loading || action.busy || !driver || record.error !== null,
    openDestination,
  };
}
