/*
 * Draws the PIN entry for one phone number and leaves the attempt itself to usePinLogin, which
 * submits from changePin, so there is no submit button. What the hook returns decides whether the
 * cells are disabled and which message stands below them: the wait while the number is locked,
 * otherwise the wrong-PIN text. The link beside it hands the same phone and role to
 * ForgotPassword.
 */
import { StyleSheet, Text, View } from 'react-native';
import { getLockedAppRole } from '@/core/config/appVariant';
import { minutesAndSeconds } from '@/core/signIn/otpTexts';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { SPACING } from '@/ui/theme/tokens';
import type { AuthScreenProps } from '../authNavigation';
import { AuthScreenShell, authFormStyles } from '../code/AuthScreenShell';
import { PinCodeInput } from '../code/PinCodeInput';
import { TextLink } from '../TextLink';
import { usePinLogin } from './usePinLogin';

/** Signs in to an existing account with its PIN. */
export function PinLoginScreen({ navigation, route }: AuthScreenProps<'PinLogin'>) {
  // The locked role of the app stands in only when the route carries no role.
  const { phone, role = getLockedAppRole() } = route.params;
  const { pin, changePin, disabled, isWrongPin, lockedSeconds } = usePinLogin(navigation, role, phone);

  // A press that arrives once another screen has the focus does nothing.
  const goBack = () => {
    if (navigation.isFocused()) navigation.goBack();
  };

  return (
    <AuthScreenShell backLabel="‹ Số điện thoại" onBack={goBack}>
      <PinCodeInput
        label="Mật khẩu 6 số"
        required
        secure
        autoFocus
        value={pin}
        onChangeText={changePin}
        disabled={disabled}
      />
      <View style={styles.below}>
        {lockedSeconds > 0 ? (
          <Text style={errorStyle}>{`Thử lại sau ${minutesAndSeconds(lockedSeconds)}`}</Text>
        ) : (
          <AnnouncedText style={errorStyle}>{isWrongPin && 'Mật khẩu chưa đúng'}</AnnouncedText>
        )}
        <TextLink title="Quên mật khẩu" onPress={() => navigation.navigate('ForgotPassword', { phone, role })} />
      </View>
    </AuthScreenShell>
  );
}

const styles = StyleSheet.create({
  below: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: -SPACING.sm },
  error: { flex: 1, marginTop: 0, marginBottom: 0 },
});

/**
 * In a style array the later entry wins, so the zero margins here override those of the shared
 * error style.
 */
const errorStyle = [authFormStyles.error, styles.error];
