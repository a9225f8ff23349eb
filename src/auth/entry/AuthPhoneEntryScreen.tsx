/*
 * Draws the phone entry that sign-in and registration share: the "+84" box with the number field,
 * the button to go on and, for riders when the setting allows it, the social sign-ins. The state
 * and the decisions live in `usePhoneEntry`; the screen passes typed text to `changePhone` and
 * presses to `submit`, and draws what comes back. A running check or a social sign-in locks the
 * field and the button, so that two sign-ins do not run side by side.
 */
import { type ComponentProps, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { lazyScreens } from '@/core/screen/lazyScreen';
import { nationalInputFault } from '@/core/text/vietnamPhone';
import { Button } from '@/ui/controls/Button';
import { FieldError, RequiredMark } from '@/ui/forms/FormRow';
import { KeyboardFormTextInput } from '@/ui/forms/KeyboardFormTextInput';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { AuthNavigation } from '../authNavigation';
import { SHOW_RIDER_SOCIAL_LOGIN_BUTTONS } from '../rider/socialSettings';
import { RegistrationEntryLayout } from './RegistrationEntryLayout';
import { usePhoneEntry } from './usePhoneEntry';

// Loaded later, because the buttons appear only once the server has said which sign-ins it offers.
const social = lazyScreens(() => import('../rider/RiderSocialLoginButtons'));

interface AuthPhoneEntryScreenProps {
  navigation: AuthNavigation;
  /**
   * Without it, the field starts empty and may be filled with the number last used on this phone,
   * as long as the user has not typed.
   */
  initialPhone?: string;
  /** The number is entered to register it, not to sign in. */
  registrationOnly?: boolean;
  autoFocusPhone?: boolean;
}

/** The first screen of somebody who is not signed in. */
export function AuthPhoneEntryScreen({
  navigation,
  initialPhone,
  registrationOnly,
  autoFocusPhone = true,
}: AuthPhoneEntryScreenProps) {
  // `registrationOnly` is just the starting value. The hook drops it after a registration
  // conflict, and the next press may then sign in.
  const entry = usePhoneEntry(navigation, initialPhone, registrationOnly);
  // The social buttons get `entry.busy` alone, because `socialBusy` is what they report
  // themselves.
  const locked = entry.busy || entry.socialBusy;
  // No focus is asked for while the field cannot be edited.
  const phoneInput = useEntryInputFocus(autoFocusPhone && !locked);

  // The keyboard's submit key calls the same `submit` as the button but is not disabled for an
  // incomplete number, so `submit` checks the number itself.
  return (
    <RegistrationEntryLayout>
      <Text style={styles.label}>
        Đăng nhập/đăng ký
        <RequiredMark required />
      </Text>
      <View style={styles.entry}>
        <View style={styles.row}>
          <View style={styles.country}>
            <Text style={styles.countryCode}>+84</Text>
          </View>
          <PhoneInput
            ref={phoneInput}
            value={entry.national}
            onChangeText={entry.changePhone}
            onSubmitEditing={entry.submit}
            editable={!locked}
          />
        </View>
        <FieldError text={nationalInputFault(entry.national)} />
      </View>
      <Button
        modern
        title="Tiếp tục"
        loading={entry.checkingPhone}
        disabled={!entry.canContinue || locked}
        onPress={entry.submit}
      />
      {SHOW_RIDER_SOCIAL_LOGIN_BUTTONS && entry.role === 'rider' && (
        <social.RiderSocialLoginButtons disabled={entry.busy} onBusyChange={entry.setSocialBusy} />
      )}
    </RegistrationEntryLayout>
  );
}

/** With its own state for the focus, so that the focus does not draw the whole page again. */
function PhoneInput(input: ComponentProps<typeof KeyboardFormTextInput>) {
  const [isFocused, setFocused] = useState(false);
  // `input` is spread last and wins over the defaults here. A caller that passes `onFocus` or
  // `onBlur` would switch off the focus border.
  return (
    <KeyboardFormTextInput
      aria-label="Số điện thoại"
      submitBehavior="submit"
      placeholder="Nhập số điện thoại"
      placeholderTextColor={COLORS.placeholder}
      keyboardType="phone-pad"
      autoComplete="tel-national"
      autoCorrect={false}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[styles.phone, isFocused && styles.focused]}
      {...input}
    />
  );
}

/**
 * Shared by the country box and the field, so that both start at the same height.
 */
const FIELD_HEIGHT = 56;

const styles = StyleSheet.create({
  label: { ...APP_TEXT.heading, marginBottom: SPACING.md },
  entry: { marginBottom: SPACING.lg },
  row: { flexDirection: 'row', gap: SPACING.sm },
  country: {
    ...APP_SURFACE.input,
    minHeight: FIELD_HEIGHT,
    paddingHorizontal: SPACING.lg,
    justifyContent: 'center',
    backgroundColor: COLORS.surface,
  },
  countryCode: { fontSize: FONT_SIZE.titleLg, fontWeight: FONT_WEIGHT.medium, color: APP_UI.ink },
  phone: {
    ...APP_SURFACE.input,
    ...NO_FOCUS_RING,
    flex: 1,
    minWidth: 0,
    minHeight: FIELD_HEIGHT,
    paddingHorizontal: SPACING.lg,
    fontSize: FONT_SIZE.titleLg,
    color: APP_UI.ink,
  },
  focused: { borderColor: APP_UI.link },
});
