// Loaded by the navigators alone, when one of these screens is opened, or an offer may come.
export { RideRequestScreen } from './screen/RideRequestScreen';
