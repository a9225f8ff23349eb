// Only navigators load this file, when one of these screens is opened.
export { TripDetailsScreen } from './details/TripDetailsScreen';
export { RideTransportContractScreen } from './documents/RideTransportContractScreen';
export { DriverHistoryScreen } from './history/DriverHistoryScreen';
export { HistoryScreen } from './history/HistoryScreen';
export { SupportTicketDetailsScreen } from './support/SupportTicketDetailsScreen';
export { SupportCenterScreen } from './supportCenter/SupportCenterScreen';
