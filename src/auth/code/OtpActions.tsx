import { Pressable, StyleSheet, Text, View } from 'react-native';
import { otpResetLabel } from '@/core/signIn/otpTexts';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { Button } from '@/ui/controls/Button';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

interface OtpResetActionProps {
  disabled?: boolean;
  loading?: boolean;
  /** Until another code may be asked for; the button counts them down. */
  remainingSeconds?: number;
  onPress: () => void;
  showHelp?: boolean;
  label?: string;
}

/** Asks for another code. */
export function OtpResetAction({
  disabled = false,
  loading = false,
  remainingSeconds = 0,
  onPress,
  showHelp = true,
  label = otpResetLabel(remainingSeconds),
}: OtpResetActionProps) {
  return (
    <View>
      <Button modern title={label} disabled={disabled || remainingSeconds > 0} loading={loading} onPress={onPress} />
      {showHelp && <OtpHelpLink />}
    </View>
  );
}

interface RegistrationOtpActionRowProps {
  showReset?: boolean;
  resetting?: boolean;
  resetDisabled?: boolean;
  remainingSeconds?: number;
  continuing?: boolean;
  continueDisabled?: boolean;
  onReset: () => void;
  onContinue: () => void;
}

/** For a code that may have come already: enter it, or ask for another one. */
export function RegistrationOtpActionRow({
  showReset = false,
  resetting = false,
  resetDisabled = false,
  remainingSeconds = 0,
  continuing = false,
  continueDisabled = false,
  onReset,
  onContinue,
}: RegistrationOtpActionRowProps) {
  return (
    <View>
      <View style={styles.row}>
        {showReset && (
          <Button
            modern
            variant="outline"
            title={otpResetLabel(remainingSeconds)}
            loading={resetting}
            disabled={resetDisabled || remainingSeconds > 0}
            onPress={onReset}
            style={styles.half}
          />
        )}
        <Button
          modern
          title="Nhập OTP"
          loading={continuing}
          disabled={continueDisabled}
          onPress={onContinue}
          style={styles.half}
        />
      </View>
      <OtpHelpLink />
    </View>
  );
}

export function OtpHelpLink() {
  return (
    <Pressable
      role="link"
      onPress={() => openPublicUrl(PUBLIC_WEB_LINKS.support, 'Chưa mở được trợ giúp')}
      style={({ pressed }) => [styles.help, pressed && styles.pressed]}
    >
      <Text style={styles.helpText}>Liên hệ chúng tôi</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  help: { minHeight: 44, alignSelf: 'center', justifyContent: 'center', paddingHorizontal: 12, marginTop: 8 },
  helpText: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.primaryPressed, textDecorationLine: 'underline' },
  pressed: { opacity: 0.7 },
});
