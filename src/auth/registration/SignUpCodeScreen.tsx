/*
 * Shows the code step and then the PIN step of a sign-up, for riders and drivers alike. The two
 * route screens differ in the role and in the service that resends the code; both pass these to
 * SignUpCodeScreen. There useSignUpCode holds the state and the actions of both steps, and its
 * step value decides which layout is drawn.
 */
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { Button } from '@/ui/controls/Button';
import type { AuthScreenProps } from '../authNavigation';
import { AuthScreenShell } from '../code/AuthScreenShell';
import { RegistrationOtpActionRow } from '../code/OtpActions';
import { OtpEntryLayout } from '../code/OtpEntryLayout';
import { PinCodeInput } from '../code/PinCodeInput';
import { driverApplicationService } from '../driver/driverApplicationService';
import { NewPinStep } from '../pin/NewPinStep';
import { riderApplicationService } from '../rider/riderApplicationService';
import { useBackWithinScreen } from '../waysBack';
import { type SignUpCode, useSignUpCode } from './useSignUpCode';

export function RiderRegisterOtpScreen({ navigation, route }: AuthScreenProps<'RiderRegisterOtp'>) {
  const { phone } = route.params;
  const application = { role: 'rider', phone, resendOtp: riderApplicationService.resendOtp } as const;
  // The key remounts the screen for another phone number, so digits, a PIN or a step from the
  // previous number cannot carry over.
  return <SignUpCodeScreen key={phone} navigation={navigation} {...application} />;
}

export function DriverRegisterOtpScreen({ navigation, route }: AuthScreenProps<'DriverRegisterOtp'>) {
  const { phone } = route.params;
  // as const keeps the role as the literal 'driver' rather than a plain string.
  const application = { role: 'driver', phone, resendOtp: driverApplicationService.resendOtp } as const;
  return <SignUpCodeScreen key={phone} navigation={navigation} {...application} />;
}

/** The last two steps of an application that the server has: its code, and the PIN of the new account. */
export function SignUpCodeScreen(props: SignUpCode) {
  const signUp = useSignUpCode(props);
  const { isBusy, runningAction } = signUp;
  // Going back is handled within the screen only in the PIN step, by the same signUp.back as the
  // link in the header. The hook stands above the early return because hooks must run in the same
  // order on every render.
  useBackWithinScreen(props.navigation, signUp.step === 'pin', signUp.back);

  // In this step isBusy disables both the fields and the button, so the PIN cannot change while it
  // is being submitted.
  if (signUp.step === 'pin') {
    return (
      <AuthScreenShell backLabel="‹ Nhập lại OTP" onBack={signUp.back}>
        <NewPinStep
          newPin={signUp.newPin}
          pinLabel="Mật khẩu mới"
          confirmationLabel="Xác nhận mật khẩu"
          disabled={isBusy}
        />
        <Button
          modern
          title="Hoàn tất đăng ký"
          loading={signUp.isCompleting}
          disabled={isBusy}
          onPress={signUp.complete}
        />
      </AuthScreenShell>
    );
  }

  // Here any running action blocks the cells, resending and continuing, while the loading flags
  // tell which button started it. A lock also blocks the cells and continuing; resending depends
  // on canResend instead.
  return (
    <OtpEntryLayout
      instruction={signUp.instruction}
      phone={formatVietnamPhone(props.phone)}
      busy={runningAction !== null}
      onBack={signUp.back}
    >
      <PinCodeInput
        label="Mã xác minh"
        showLabel={false}
        required
        autoFocus
        value={signUp.code}
        onChangeText={signUp.changeCode}
        disabled={runningAction !== null || signUp.isLocked}
      />
      <RegistrationOtpActionRow
        showReset
        resetting={runningAction === 'resend'}
        resetDisabled={runningAction !== null || !signUp.canResend}
        remainingSeconds={signUp.remainingSeconds}
        resetLabel={signUp.resetLabel}
        continuing={runningAction === 'verify'}
        continueDisabled={runningAction !== null || signUp.isLocked}
        onReset={signUp.resend}
        onContinue={signUp.verify}
      />
    </OtpEntryLayout>
  );
}
