// Only the navigators load this file, when one of these screens is opened.
export { BookingScreen } from './booking/BookingScreen';
export { RiderBankHelpScreen } from './documents/RiderBankHelpScreen';
export { RiderDocumentsUpdateScreen } from './documents/RiderDocumentsUpdateScreen';
export { RiderArrivalPaymentScreen } from './payment/RiderArrivalPaymentScreen';
export { FarePreviewScreen } from './vehicles/FarePreviewScreen';
export { VoucherDetailsScreen } from './vouchers/VoucherDetailsScreen';
export { VoucherListScreen } from './vouchers/VoucherListScreen';
