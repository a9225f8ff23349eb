/*
 * Holds and draws a new PIN that is typed twice. `useNewPin` keeps the digits, the errors and the
 * handles of both inputs, and `NewPinStep` draws from that object, so its owner can run `check`
 * before saving and have the faulty field focused. Errors appear on `check` and vanish with the
 * next edit.
 */
import { useRef, useState } from 'react';
import { isValidPin } from '@/core/signIn/initialPin';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { authFormStyles } from '../code/AuthScreenShell';
import { type CodeInputHandle, PinCodeInput } from '../code/PinCodeInput';

interface PinErrors {
  password?: string;
  confirmation?: string;
}

/** The errors of a new PIN and its repetition. */
export function pinConfirmationErrors(pin: string, confirmation: string): PinErrors {
  // Each entry is judged by itself first, and a mismatch is reported only if both are valid. So
  // 48291 with 482913 gives just the password error, and 482913 with 482914 just the mismatch.
  const errors: PinErrors = {};
  if (!isValidPin(pin)) errors.password = 'Mật khẩu gồm đúng 6 chữ số';
  if (!isValidPin(confirmation)) errors.confirmation = 'Nhập đủ 6 chữ số xác nhận mật khẩu';
  else if (isValidPin(pin) && pin !== confirmation) errors.confirmation = 'Xác nhận mật khẩu không khớp';
  return errors;
}

/** A new PIN, which is typed twice. */
export function useNewPin(onEdit = () => {}) {
  const [pin, setPin] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [errors, setErrors] = useState<PinErrors>({});
  const pinInput = useRef<CodeInputHandle>(null);
  const confirmationInput = useRef<CodeInputHandle>(null);

  return {
    pin,
    confirmation,
    errors,
    pinInput,
    confirmationInput,

    changePin(digits: string) {
      onEdit();
      setErrors({});
      setPin(digits);
      // The repetition belonged to the previous digits, so any edit of the PIN empties it.
      setConfirmation('');
      if (isValidPin(digits)) confirmationInput.current?.focus();
    },
    changeConfirmation(digits: string) {
      onEdit();
      setErrors({});
      setConfirmation(digits);
    },
    /** Whether the PIN can be saved. If not, shows why and focuses the field. */
    check(repeated = confirmation): boolean {
      // A state update is not visible before the next render, so a caller that already holds newer
      // digits can pass them as `repeated`.
      const found = pinConfirmationErrors(pin, repeated);
      setErrors(found);
      // With two errors, only the first field takes the focus.
      if (found.password) pinInput.current?.focus();
      else if (found.confirmation) confirmationInput.current?.focus();
      // Answers from `found`, because `errors` still holds the values of this render.
      return !found.password && !found.confirmation;
    },
    // Unlike the two change handlers, this does not call `onEdit`.
    clear() {
      setPin('');
      setConfirmation('');
      setErrors({});
    },
  };
}

interface NewPinStepProps {
  newPin: ReturnType<typeof useNewPin>;
  pinLabel: string;
  confirmationLabel: string;
  disabled: boolean;
}

/** The two fields of a new PIN. */
export function NewPinStep({ newPin, pinLabel, confirmationLabel, disabled }: NewPinStepProps) {
  const shared = { required: true, secure: true, refocusOnClear: false, disabled };
  return (
    <>
      <PinCodeInput
        {...shared}
        ref={newPin.pinInput}
        label={pinLabel}
        autoFocus
        value={newPin.pin}
        onChangeText={newPin.changePin}
      />
      <FieldError text={newPin.errors.password} />
      <PinCodeInput
        {...shared}
        ref={newPin.confirmationInput}
        label={confirmationLabel}
        value={newPin.confirmation}
        onChangeText={newPin.changeConfirmation}
      />
      <FieldError text={newPin.errors.confirmation} />
    </>
  );
}

/**
 * Without text nothing is drawn, so the alert element is mounted only once there is an error.
 */
function FieldError({ text }: { text?: string }) {
  return (
    text && (
      <AnnouncedText role="alert" style={authFormStyles.error}>
        {text}
      </AnnouncedText>
    )
  );
}
