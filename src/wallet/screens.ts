// Loaded by the navigators alone, when one of these screens is opened.
export { WalletScreen } from './driverWallet/WalletScreen';
export { DriverEarningsScreen } from './earnings/DriverEarningsScreen';
export { ReferralRewardRatesScreen } from './referral/ReferralRewardRatesScreen';
export { ReferralWalletScreen } from './referral/ReferralWalletScreen';
export { DriverTopupScreen } from './topup/DriverTopupScreen';
