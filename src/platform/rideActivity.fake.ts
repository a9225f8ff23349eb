export * from './rideActivity.web';
