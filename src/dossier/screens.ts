/** What the driver's stack opens of this feature; only navigators load this file. */

export { DriverBankProfileEditScreen } from './bank/DriverBankProfileEditScreen';
export { DriverReceivingAccount } from './bank/DriverReceivingAccount';
