/** Every screen of this feature; only navigators load this file. */

export { DriverPrivacyConsentScreen } from './driver/DriverPrivacyConsentScreen';
export { DriverRegisterCategoryScreen } from './driver/DriverRegisterCategoryScreen';
export { DriverRegistrationRedirectScreen } from './driver/DriverRegistrationRedirectScreen';
export { LoginScreen } from './entry/LoginScreen';
export { RegistrationPhoneOtpScreen } from './entry/RegistrationPhoneOtpScreen';
export { RegistrationPhoneScreen } from './entry/RegistrationPhoneScreen';
export { DriverCreatePinScreen, RiderCreatePinScreen } from './pin/AccountCreatePinScreen';
export { ForgotPasswordScreen } from './pin/ForgotPasswordScreen';
export { PinLoginScreen } from './pin/PinLoginScreen';
export { RegisterScreen } from './pin/RegisterScreen';
export { DriverRegisterOtpScreen, RiderRegisterOtpScreen } from './registration/SignUpCodeScreen';
export { RiderApplyScreen } from './rider/RiderApplyScreen';
