/** Every screen of this feature; only navigators load this file. */

export { DriverRegisterCategoryScreen } from './driver/DriverRegisterCategoryScreen';
export { LoginScreen } from './entry/LoginScreen';
export { RegistrationPhoneOtpScreen } from './entry/RegistrationPhoneOtpScreen';
export { RegistrationPhoneScreen } from './entry/RegistrationPhoneScreen';
export { DriverCreatePinScreen, RiderCreatePinScreen } from './pin/AccountCreatePinScreen';
export { ForgotPasswordScreen } from './pin/ForgotPasswordScreen';
export { PinLoginScreen } from './pin/PinLoginScreen';
export { RegisterScreen } from './pin/RegisterScreen';
export { RiderApplyScreen } from './rider/RiderApplyScreen';

const notBuilt = () => null;

// an application under review
export const RiderRegisterOtpScreen = notBuilt;
export const DriverRegisterOtpScreen = notBuilt;
export const DriverRegistrationRedirectScreen = notBuilt;

// a new driver
export const DriverPrivacyConsentScreen = notBuilt;
