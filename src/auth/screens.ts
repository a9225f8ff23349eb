/** Every screen of the two sign-in stacks; only they load this file. */

export { LoginScreen } from './entry/LoginScreen';
export { PinLoginScreen } from './pin/PinLoginScreen';
export { RegisterScreen } from './pin/RegisterScreen';

const notBuilt = () => null;

// proof of a new phone number
export const RegistrationPhoneScreen = notBuilt;
export const RegistrationPhoneOtpScreen = notBuilt;

// sign-in
export const ForgotPasswordScreen = notBuilt;

// a new rider
export const RiderApplyScreen = notBuilt;
export const RiderRegisterOtpScreen = notBuilt;

// codes of applications under review

// a new driver
export const DriverPrivacyConsentScreen = notBuilt;
export const DriverRegisterCategoryScreen = notBuilt;
export const DriverRegistrationRedirectScreen = notBuilt;
export const DriverRegisterOtpScreen = notBuilt;
