import { ContactOtpEntry } from '../contact/ContactOtpEntry';
import { type EmailCodeOptions, useEmailCode } from './useEmailCode';

/**
 * The page where the user enters the code for one e-mail address. Its `key` must change with the address and the
 * account.
 */
export function EmailVerificationModal(options: EmailCodeOptions) {
  const { entry, waits, isOpen, cancel, askAgain } = useEmailCode(options);
  return (
    <ContactOtpEntry
      kind="email"
      target={options.email}
      code={entry.code}
      inputRef={entry.inputRef}
      busy={entry.processing}
      allowBackWhileBusy
      disabled={!isOpen}
      onBack={cancel}
      onChangeCode={entry.onChangeCode}
      onReset={askAgain}
      {...waits}
    />
  );
}
