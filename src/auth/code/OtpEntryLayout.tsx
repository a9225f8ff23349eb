import { OTP_EMAIL_INSTRUCTION, OTP_SMS_INSTRUCTION } from '@/core/signIn/otpTexts';
import { RegistrationEntryLayout, type RegistrationEntryLayoutProps } from '../entry/RegistrationEntryLayout';

interface OtpEntryLayoutProps extends Omit<RegistrationEntryLayoutProps, 'phoneHint' | 'showNavigation'> {
  /** How the code reaches the user. */
  delivery?: string;
  /** Replaces the hint for the delivery. An empty text shows no hint. */
  instruction?: string;
}

/** The page of a code step. */
export function OtpEntryLayout({ delivery = 'sms', instruction, ...layout }: OtpEntryLayoutProps) {
  return <RegistrationEntryLayout {...layout} showNavigation phoneHint={instruction ?? deliveryHint(delivery)} />;
}

function deliveryHint(delivery: string): string {
  switch (delivery) {
    case 'fixed':
    case 'pending':
      return 'Nhập mã xác minh.';
    case 'email':
      return OTP_EMAIL_INSTRUCTION;
    default:
      return OTP_SMS_INSTRUCTION;
  }
}
