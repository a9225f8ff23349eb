// Only the navigators load this file, when the screen is opened, or when an offer may come.
export { RideRequestScreen } from './screen/RideRequestScreen';
