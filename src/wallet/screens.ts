// Loaded by the navigators alone, when one of these screens is opened.
export { WalletScreen } from './driverWallet/WalletScreen';
export { DriverTopupScreen } from './topup/DriverTopupScreen';
