// Loaded by the navigators alone, when one of these screens is opened.
export { TripDetailsScreen } from './details/TripDetailsScreen';
