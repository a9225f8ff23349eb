/*
 * Shows the code entry or the new PIN form for one phone number, with a single hook behind both.
 * The route's params get their defaults and go to `Steps`, where the `step` from
 * `useForgotPassword` picks the view. Back from the PIN form returns to the code, whereas back
 * from the code calls `leave`.
 */
import { Text } from 'react-native';
import { getLockedAppRole } from '@/core/config/appVariant';
import { OTP_STAFF_INSTRUCTION } from '@/core/signIn/otpTexts';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import type { AuthScreenProps } from '../authNavigation';
import { AuthScreenShell, authFormStyles } from '../code/AuthScreenShell';
import { OtpResetAction } from '../code/OtpActions';
import { OtpEntryLayout } from '../code/OtpEntryLayout';
import { PinCodeInput } from '../code/PinCodeInput';
import { useBackWithinScreen } from '../waysBack';
import { NewPinStep } from './NewPinStep';
import { type ForgotPassword, useForgotPassword } from './useForgotPassword';

/** A code for an existing account: it signs in without the PIN, or allows a new PIN. */
export function ForgotPasswordScreen({ navigation, route }: AuthScreenProps<'ForgotPassword'>) {
  // The defaults also cover a route opened without params; the locked app role is looked up only
  // if no role was passed.
  const { phone: number = '', role = getLockedAppRole(), intent, resume = false } = route.params ?? {};
  const phone = number.trim();
  const signsIn = intent === 'otpLogin';
  const forWhom = { navigation, role, phone, signsIn, resume };
  // A change of role, phone or purpose changes the key, so React mounts `Steps` anew and no digits
  // or errors carry over. Going from `otpLogin` to another intent, for example, turns the last
  // part from `true` to `false`. `resume` is not in the key, so changing it alone keeps the state.
  return <Steps key={`${role}:${phone}:${signsIn}`} {...forWhom} />;
}

function Steps(props: ForgotPassword) {
  const { navigation, phone, signsIn } = props;
  const reset = useForgotPassword(props);
  const { step, entry, returnToCode } = reset;
  // Called before the branch below so that the hook order stays the same in both steps; the
  // condition limits it to the PIN form.
  useBackWithinScreen(navigation, step === 'pin', returnToCode);

  // Only the view is swapped here. `useForgotPassword` stays mounted above the branch, so its
  // state outlives a move between the steps.
  if (step === 'pin') {
    return (
      <AuthScreenShell backLabel="‹ Quay lại" onBack={returnToCode}>
        <Text style={authFormStyles.phoneLocked}>{phone}</Text>
        <NewPinStep
          newPin={reset.newPin}
          pinLabel="Mật khẩu mới (6 số)"
          confirmationLabel="Nhập lại mật khẩu mới"
          disabled={reset.isBusy}
        />
        <Button
          modern
          title="Lưu mật khẩu mới"
          loading={reset.isSaving}
          disabled={reset.isBusy}
          onPress={reset.savePin}
        />
      </AuthScreenShell>
    );
  }

  return (
    <OtpEntryLayout
      instruction={reset.isAwaitedFromStaff ? OTP_STAFF_INSTRUCTION : ''}
      phone={formatVietnamPhone(phone)}
      busy={entry.processing}
      onBack={reset.leave}
    >
      <PinCodeInput
        ref={entry.inputRef}
        label="Mã xác minh"
        required
        autoFocus
        value={entry.code}
        onChangeText={entry.onChangeCode}
        disabled={entry.disabled}
      />
      {reset.codeError && <AnnouncedText style={authFormStyles.error}>{reset.codeError}</AnnouncedText>}
      {!signsIn && (
        <Text style={authFormStyles.phoneLocked}>
          Nếu không còn dùng số này, chọn Liên hệ chúng tôi để được hướng dẫn khôi phục.
        </Text>
      )}
      <OtpResetAction
        label={reset.resetLabel}
        remainingSeconds={reset.remainingSeconds}
        disabled={entry.resetDisabled}
        loading={entry.resetLoading}
        onPress={entry.resetCode}
      />
    </OtpEntryLayout>
  );
}
