import { ContactOtpEntry } from '../contact/ContactOtpEntry';
import { type EmailCodeOptions, useEmailCode } from './useEmailCode';

/** The entry of the code that proves one e-mail address. Another address or session needs another one. */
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
