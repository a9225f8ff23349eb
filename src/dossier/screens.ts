/** What the driver's stack opens of this feature; only navigators load this file. */

export { DriverReceivingAccount } from './bank/DriverReceivingAccount';
export { DriverProfileEditHelpScreen } from './edit/DriverProfileEditHelpScreen';
export { DriverProfileEditScreen } from './edit/DriverProfileEditScreen';
