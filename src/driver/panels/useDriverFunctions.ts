import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { toApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { DriverRoutes } from '@/core/screen/routes';
import { type ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { driverDestinationConfigured, NO_DESTINATION } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { useOwnRecord } from './useOwnRecord';

/** The driver's tools, and whether offers are chosen by where they want to go. */
export function useDriverFunctions() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { driver, failure, reading, read, fail, update } = useOwnRecord(
    'driver-functions',
    'Chưa tải được chức năng. Vui lòng thử lại.',
  );
  const action = useScreenAction('driver-functions', false, true);
  const destinationActive = driverDestinationConfigured(driver);

  const turnOff = async ({ signal, isCurrent }: ScreenActionContext) => {
    try {
      await driverService.setDestination({ enabled: false }, signal);
      if (isCurrent()) update((known) => ({ ...known, ...NO_DESTINATION }));
    } catch (error) {
      if (isCurrent()) fail(toApiFailure(error, 'Chưa tắt được điều hướng. Vui lòng thử lại.'));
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
    failure,
    reading,
    read,
    destinationActive,
    destinationBusy: reading || (action.busy && destinationActive),
    destinationDisabled: reading || action.busy || !driver || failure !== null,
    openDestination,
  };
}
