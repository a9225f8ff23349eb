// Only the navigators import this file, when one of these screens is opened.
export { DeliveryBookingScreen } from './booking/DeliveryBookingScreen';
export { DriverCodCasesScreen } from './cod/DriverCodCasesScreen';
export { RiderCodCasesScreen } from './cod/RiderCodCasesScreen';
export { DriverDeliveriesScreen } from './hub/DriverDeliveriesScreen';
export { RiderDeliveriesScreen } from './hub/RiderDeliveriesScreen';
export { DeliveryDetailsScreen } from './order/DeliveryDetailsScreen';
export { DeliveryRunScreen } from './order/DeliveryRunScreen';
