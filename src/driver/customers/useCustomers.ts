import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { extractApiError, isRideConflictError } from '@/core/api/apiErrors';
import { serverNow } from '@/core/api/serverClock';
import type { DriverRoutes } from '@/core/screen/routes';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { showAlert } from '@/platform/alert';
import type { DriverCustomer, DriverCustomerRide } from '@/rides/service/driverCustomer';
import { driverService } from '@/rides/service/driverService';
import { useDriverStore } from '../dispatch/driverStore';

type OpenedRide = DriverRoutes['DriverRideRequest'];

/** The riders whom the driver knows, and a way to open the ride that one of them has. */
export function useCustomers() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const board = useServerRecord({
    subject: 'driver-customers',
    read: ({ signal }) => driverService.customers(signal),
  });
  const action = useScreenAction('customer-ride');
  const [openingRiderId, setOpeningRiderId] = useState<string | null>(null);

  const openCustomerRide = ({ rider, activeRide }: DriverCustomer) =>
    action.run(async ({ isCurrent, leave }) => {
      if (!activeRide?.tapMode) return;
      setOpeningRiderId(rider.id);
      try {
        const ride = openableRide(activeRide) ?? (await driverService.focusCustomerOffer(rider.id));
        leave(() => {
          navigation.navigate('DriverRideRequest', ride);
          useDriverStore.getState().markOfferPresented(ride.rideId);
        });
      } catch (error) {
        if (!isCurrent()) return;
        if (isRideConflictError(error))
          void board.readAgain(); // the ride has changed since the list was read
        else showAlert('Không mở được chuyến', extractApiError(error, 'Thử lại sau.'));
      }
    });

  return {
    customers: board.value?.customers ?? [],
    loading: board.value === null && board.error === null,
    refreshing: board.refreshing,
    failed: board.error !== null,
    refresh: board.refresh,
    openCustomerRide,
    isOpening: action.busy,
    openingRiderId: action.busy ? openingRiderId : null,
  };
}

/** The parameters that open the ride. Null if it first has to be offered to the driver again. */
function openableRide({
  id: rideId,
  tapMode,
  offerLive,
  offerId,
  offerExpiresAt,
}: DriverCustomerRide): OpenedRide | null {
  if (tapMode === 'trip' || tapMode === 'scheduled') return { rideId };
  // The offer may have ended since the list was read.
  const isOver = offerExpiresAt ? Date.parse(offerExpiresAt) <= serverNow() : false;
  return offerLive && offerId && !isOver ? { rideId, offerId, offerExpiresAt } : null;
}
