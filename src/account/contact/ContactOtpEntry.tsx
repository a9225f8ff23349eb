import type { Ref } from 'react';
import { OtpResetAction } from '@/auth/code/OtpActions';
import { OtpEntryLayout } from '@/auth/code/OtpEntryLayout';
import { type CodeInputHandle, PinCodeInput } from '@/auth/code/PinCodeInput';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { type CodeWaits, codeResetControl } from './codeWaits';
import type { ContactKind } from './contactVerificationService';

interface ContactOtpEntryProps extends CodeWaits {
  kind: ContactKind;
  /** The new number or address, to which the code went. */
  target: string;
  code: string;
  inputRef?: Ref<CodeInputHandle>;
  busy: boolean;
  disabled: boolean;
  allowBackWhileBusy?: boolean;
  onBack: () => void;
  onChangeCode: (code: string) => void;
  /** The user pressed the button below the code, to get another one or to try the last step again. */
  onReset: () => void;
}

/** The page where the user enters the six digits that prove a new phone number or e-mail address. */
export function ContactOtpEntry({
  kind,
  target,
  code,
  inputRef,
  busy,
  disabled,
  allowBackWhileBusy = false,
  onBack,
  onChangeCode,
  onReset,
  ...waits
}: ContactOtpEntryProps) {
  const { label, waitSeconds } = codeResetControl(waits);
  const isClosed = disabled || busy || Boolean(waits.recovering) || Boolean(waits.lockSeconds);

  return (
    <OtpEntryLayout
      instruction={kind === 'email' ? 'Vui lòng nhập mã xác minh email' : 'Vui lòng nhập mã xác minh SMS'}
      phone={kind === 'email' ? target : formatVietnamPhone(target)}
      busy={busy}
      allowBackWhileBusy={allowBackWhileBusy}
      onBack={onBack}
    >
      <PinCodeInput
        ref={inputRef}
        label="Mã xác minh"
        showLabel={false}
        required
        autoFocus
        value={code}
        onChangeText={(text) => !isClosed && onChangeCode(text)}
        disabled={isClosed}
      />
      <OtpResetAction
        showHelp={false}
        label={label}
        remainingSeconds={waitSeconds}
        disabled={busy}
        loading={busy}
        onPress={onReset}
      />
    </OtpEntryLayout>
  );
}
