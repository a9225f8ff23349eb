// Only the navigators import this file, when one of these screens is first opened.
export { WalletScreen } from './driverWallet/WalletScreen';
export { DriverEarningsScreen } from './earnings/DriverEarningsScreen';
export { ReferralRewardRatesScreen } from './referral/ReferralRewardRatesScreen';
export { ReferralWalletScreen } from './referral/ReferralWalletScreen';
export { DriverTopupScreen } from './topup/DriverTopupScreen';
