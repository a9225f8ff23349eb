/** All secrets of the apps. Everything else is kept in `storage`, in plain text. */
export type SecretKey =
  | 'auth_token'
  | 'driver_direct_registration_attempt'
  | 'camera_draft'
  | '@zuvo:registration-phone-pending:v1'
  | '@zuvo:login-otp-pending:v1'
  | `@zuvo/contact-field/v1/${string}`
  | 'zuvo.driver.login.device';

/**
 * The phone's key store allows only letters, digits, `.`, `-` and `_`. In names with other characters, these and `.`
 * become `.` and two hex digits.
 */
export function vaultKey(name: SecretKey): string {
  if (/^[\w.-]+$/.test(name)) return name;
  return Array.from(new TextEncoder().encode(name), (byte) => {
    const sign = String.fromCharCode(byte);
    return /[\w-]/.test(sign) ? sign : `.${byte.toString(16).toUpperCase().padStart(2, '0')}`;
  }).join('');
}
