// Loaded by the navigators alone, when one of these screens is opened.
export { DeliveryBookingScreen } from './booking/DeliveryBookingScreen';
export { DriverDeliveriesScreen } from './hub/DriverDeliveriesScreen';
export { RiderDeliveriesScreen } from './hub/RiderDeliveriesScreen';
export { DeliveryDetailsScreen } from './order/DeliveryDetailsScreen';
export { DeliveryRunScreen } from './order/DeliveryRunScreen';
