/*
 * Shows the page on which the user enters the code for a phone number, and leads on to the
 * registration once it is verified. `useRegistrationPhoneCode` holds the challenge, the typed
 * digits and the actions; `CodeStep` turns their state into texts and buttons. While the validity
 * of a code still has to be checked, the button to check again takes the place of the one that
 * requests a new code.
 */
import { StyleSheet, Text } from 'react-native';
import { getLockedAppRole } from '@/core/config/appVariant';
import { formatVietnamPhone } from '@/core/text/vietnamPhone';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { AuthScreenProps } from '../authNavigation';
import { authFormStyles } from '../code/AuthScreenShell';
import { OtpResetAction } from '../code/OtpActions';
import { OtpEntryLayout } from '../code/OtpEntryLayout';
import { PinCodeInput } from '../code/PinCodeInput';
import type { RegistrationChallenge } from './useRegistrationChallenge';
import { useRegistrationPhoneCode } from './useRegistrationPhoneCode';

type Props = AuthScreenProps<'RegistrationPhoneOtp'>;

/** The page for the code that proves a phone number before it is registered. */
export function RegistrationPhoneOtpScreen(props: Props) {
  // The key makes another number start a fresh `CodeStep`, so that no digits or challenge of the
  // previous number carry over. Spaces around the number do not count as a change.
  return <CodeStep key={props.route.params.phone.trim()} {...props} />;
}

function CodeStep({ navigation, route }: Props) {
  const role = getLockedAppRole();
  const phone = route.params.phone.trim();

  const onVerified = () => {
    // With `returnToRegistration` the form is already below this page. Otherwise the page is
    // replaced, so that going back does not lead to a code that was already used.
    if (route.params.returnToRegistration) navigation.goBack();
    else navigation.replace(role === 'driver' ? 'DriverRegisterCategory' : 'RiderApply', { phone });
  };
  const { code, entry, inlineError, stop } = useRegistrationPhoneCode({ navigation, role, phone, onVerified });
  const { check } = code;
  const error = codeError(code, inlineError);

  const changeNumber = () => {
    // The hook is stopped before the page is left.
    stop();
    navigation.replace('RegistrationPhone', { phone, resume: true });
  };

  // An expired code is hidden by passing an empty value; `entry.code` itself stays as it is.
  return (
    <OtpEntryLayout
      phone={formatVietnamPhone(phone)}
      instruction={instruction(code)}
      busy={entry.processing}
      presentationReady={!check.isChecking}
      onBack={changeNumber}
    >
      {code.isBlocked && code.hasFixedCode && (
        <Text style={styles.muted}>Vui lòng thử lại sau {code.remainingSeconds} giây.</Text>
      )}
      <PinCodeInput
        ref={entry.inputRef}
        label="Mã xác minh"
        required
        autoFocus
        value={code.isExpired ? '' : entry.code}
        onChangeText={entry.onChangeCode}
        disabled={entry.disabled}
      />
      {error && <AnnouncedText style={authFormStyles.error}>{error}</AnnouncedText>}
      {check.isNeeded && (
        <>
          {!code.hasFixedCode && code.remainingSeconds > 0 && <Text style={styles.muted}>{code.resetLabel}</Text>}
          <OtpResetAction
            label="Kiểm tra lại"
            loading={check.isChecking}
            disabled={!check.canRetry}
            onPress={check.retry}
          />
        </>
      )}
      {!check.isNeeded && code.isResetShown && (
        <OtpResetAction
          label={code.resetLabel}
          remainingSeconds={code.remainingSeconds}
          loading={entry.resetLoading}
          disabled={entry.resetDisabled}
          onPress={entry.resetCode}
        />
      )}
    </OtpEntryLayout>
  );
}

function instruction({ hasSmsFailed, isExpired, challenge }: RegistrationChallenge): string {
  if (hasSmsFailed) return 'Chưa gửi được SMS.';
  // An expired code, or one that was not delivered by SMS, gets no instruction, so that nobody
  // looks for a message in vain.
  return !isExpired && challenge?.delivery === 'SMS' ? 'Kiểm tra tin nhắn SMS.' : '';
}

function codeError({ check, isExpired }: RegistrationChallenge, inlineError: string | null): string | null {
  // Comes before the expiry, so a failed check is shown even for an expired code. An input error
  // is dropped once the code has expired.
  if (check.isNeeded && check.hasFailed) return 'Chưa kiểm tra được hiệu lực mã. Vui lòng thử lại.';
  return isExpired ? null : inlineError;
}

const styles = StyleSheet.create({
  muted: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.muted, marginBottom: SPACING.md },
});
