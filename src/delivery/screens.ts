// Loaded by the navigators alone, when one of these screens is opened.
export { DeliveryDetailsScreen } from './order/DeliveryDetailsScreen';
export { DeliveryRunScreen } from './order/DeliveryRunScreen';
