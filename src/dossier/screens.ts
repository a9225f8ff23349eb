/** The screens of the driver's stack. Only navigators import this file. */

export { DriverReceivingAccount } from './bank/DriverReceivingAccount';
export { DriverProfileEditHelpScreen } from './edit/DriverProfileEditHelpScreen';
export { DriverProfileEditScreen } from './edit/DriverProfileEditScreen';
