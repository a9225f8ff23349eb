/*
 * Connects the shared delivery hub to the driver's screens, which are opened through openWork.
 */
import { openWork } from '../store/openWork';
import { DeliveryHub } from './DeliveryHub';

export const DriverDeliveriesScreen = () => (
  <DeliveryHub
    driver
    open={openOrder}
    openRun={() => openWork('DriverDeliveryRun')}
    openCod={() => openWork('DriverCodCases')}
  />
);

/**
 * Being at module level, it keeps one identity across renders.
 */
const openOrder = (deliveryId: string) => openWork('DriverDelivery', { deliveryId });
