/*
 * Offers the buttons around a one-time code: one for a new code alone, or one beside the button
 * that goes on to enter the code. Both layouts lock the request while seconds remain, and can show
 * the same help link. The countdown itself is kept by the caller, who passes the remaining seconds
 * in.
 */
import { StyleSheet, View } from 'react-native';
import { otpResetLabel } from '@/core/signIn/otpTexts';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { Button } from '@/ui/controls/Button';
import { TextLink } from '../TextLink';

interface OtpResetActionProps {
  disabled?: boolean;
  loading?: boolean;
  /** Until another code may be requested. The button counts them down. */
  remainingSeconds?: number;
  onPress: () => void;
  showHelp?: boolean;
  /**
   * Replaces the default text, and with it the countdown. The button still stays locked until the
   * seconds reach 0.
   */
  label?: string;
}

/** The button that requests another code. */
export function OtpResetAction({
  disabled = false,
  loading = false,
  remainingSeconds = 0,
  onPress,
  showHelp = true,
  label = otpResetLabel(remainingSeconds),
}: OtpResetActionProps) {
  // With 30 seconds left the button is disabled even if `disabled` is false.
  return (
    <View>
      <Button modern title={label} disabled={disabled || remainingSeconds > 0} loading={loading} onPress={onPress} />
      {showHelp && <OtpHelpLink />}
    </View>
  );
}

interface RegistrationOtpActionRowProps {
  /**
   * False by default. The other button then fills the whole row, because it is the only one that
   * stretches.
   */
  showReset?: boolean;
  resetting?: boolean;
  resetDisabled?: boolean;
  remainingSeconds?: number;
  continuing?: boolean;
  continueDisabled?: boolean;
  onReset: () => void;
  onContinue: () => void;
  resetLabel?: string;
}

/** The buttons for a code that may have arrived already: enter it, or request another one. */
export function RegistrationOtpActionRow({
  showReset = false,
  resetting = false,
  resetDisabled = false,
  remainingSeconds = 0,
  continuing = false,
  continueDisabled = false,
  onReset,
  onContinue,
  resetLabel = otpResetLabel(remainingSeconds),
}: RegistrationOtpActionRowProps) {
  // The countdown locks only the request for a new code. Entering a code that has already arrived
  // stays possible and depends on `continueDisabled` alone.
  return (
    <View>
      <View style={styles.row}>
        {showReset && (
          <Button
            modern
            variant="outline"
            title={resetLabel}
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

/**
 * The second argument is a Vietnamese text saying that the help could not be opened.
 */
export function OtpHelpLink() {
  return (
    <TextLink
      title="Liên hệ chúng tôi"
      onPress={() => openPublicUrl(PUBLIC_WEB_LINKS.support, 'Chưa mở được trợ giúp')}
      style={styles.help}
    />
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  help: { alignSelf: 'center', paddingHorizontal: 12, marginTop: 8 },
});
