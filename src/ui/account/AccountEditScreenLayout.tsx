/*
 * Lays out a full-screen edit form: a header with a back control and an optional help control, the
 * form body, and a footer with the cancel and submit buttons. It holds no state of its own, so the
 * screen that renders it owns the draft, the save and the navigation. The props for a running save
 * and for blocked leaving are first merged into one flag, which then blocks the ways out. The
 * footer is placed inside the keyboard form, after the fields, so it moves with the content.
 */
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Button } from '../controls/Button';
import { FormRow } from '../forms/FormRow';
import { type FormScrollRequest, KeyboardForm } from '../forms/KeyboardForm';
import { AccountEditHeading } from '../forms/KycSectionCard';
import { HeaderBackButton } from '../headers/HeaderBackButton';
import { HEADER_MAX_TEXT_SCALE } from '../headers/headerAppearance';
import { PlainScreenHeader } from '../headers/PlainScreenHeader';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, PRESSED } from '../theme/appTheme';
import { FORM_CONTENT_STYLE, FORM_MAX_WIDTH, SCREEN_HEADER_CONTROL_STYLE } from '../theme/screenLayout';
import { COLORS } from '../theme/tokens';

interface Props {
  title: string;
  children?: ReactNode;
  onBack: () => void;
  onHelp?: () => void;
  /**
   * Without this handler there is no cancel button. The back control in the header remains in any
   * case.
   */
  onCancel?: () => void;
  cancelLabel?: string;
  /** The action needs both its label and its handler. */
  actionLabel?: string;
  onSubmit?: () => void;
  /** A save is running. */
  busy?: boolean;
  /** Something that the action needs is still being read. */
  waiting?: boolean;
  /**
   * Reaches the submit button alone; back, help and cancel do not look at it.
   */
  disabled?: boolean;
  /** The user cannot leave for now. No spinner is shown. */
  cancelDisabled?: boolean;
  /**
   * Frees the back control from `cancelDisabled` as well as from `busy`. Help and cancel stay
   * blocked.
   */
  allowBackWhileBusy?: boolean;
  contentHeading?: string;
  /** The heading stands beside the form. */
  inlineHeading?: boolean;
  contentContainerStyle?: StyleProp<ViewStyle>;
  /** The form returns to its top whenever this changes. */
  scrollContentKey?: string | number;
  scrollRequest?: FormScrollRequest;
}

/** Full screen for the edit of one field or one section. */
export function AccountEditScreenLayout({
  title,
  children,
  onBack,
  onHelp,
  onCancel,
  cancelLabel = 'Huỷ bỏ',
  actionLabel,
  onSubmit,
  busy = false,
  waiting,
  disabled = false,
  cancelDisabled = false,
  allowBackWhileBusy = false,
  contentHeading,
  inlineHeading = false,
  contentContainerStyle,
  scrollContentKey,
  scrollRequest,
}: Props) {
  // Blocks help, cancel and, unless `allowBackWhileBusy` is set, back. With `cancelDisabled` alone
  // the submit button is unaffected, because it takes its state from `busy`, `waiting` and
  // `disabled`.
  const staysHere = busy || cancelDisabled;
  // An empty label counts as no action. This flag decides whether the footer is drawn; the button
  // repeats the test on both props because TypeScript does not narrow them through `Boolean(...)`.
  const hasAction = Boolean(actionLabel && onSubmit);
  // Goes either into the label of a `FormRow` or above the children. Without a `contentHeading`,
  // `inlineHeading` has no effect.
  const heading = contentHeading ? <AccountEditHeading title={contentHeading} /> : null;

  // The top edge is left out, so this wrapper adds no inset above the header.
  return (
    <SafeAreaView style={styles.page} edges={['left', 'right', 'bottom']}>
      <PlainScreenHeader
        title={title}
        contentMaxWidth={FORM_MAX_WIDTH}
        left={
          <HeaderBackButton color={COLORS.onPrimary} disabled={staysHere && !allowBackWhileBusy} onPress={onBack} />
        }
        right={onHelp ? <HelpControl disabled={staysHere} onPress={onHelp} /> : undefined}
      />
      <KeyboardForm
        contentContainerStyle={[FORM_CONTENT_STYLE, contentContainerStyle]}
        scrollContentKey={scrollContentKey}
        scrollRequest={scrollRequest}
      >
        <View style={styles.form}>
          {heading && inlineHeading ? (
            <FormRow label={heading}>{children}</FormRow>
          ) : (
            <>
              {heading}
              {children}
            </>
          )}
        </View>
        {onCancel || hasAction ? (
          <View style={styles.footer}>
            {onCancel ? (
              <Button
                modern
                variant="neutral"
                title={cancelLabel}
                disabled={staysHere}
                onPress={onCancel}
                style={styles.button}
              />
            ) : null}
            {actionLabel && onSubmit ? (
              <Button
                modern
                title={actionLabel}
                loading={busy}
                waiting={waiting}
                disabled={disabled}
                onPress={onSubmit}
                style={styles.button}
              />
            ) : null}
          </View>
        ) : null}
      </KeyboardForm>
    </SafeAreaView>
  );
}

/**
 * `Pressable` does not change its look when disabled, so the dimming is applied here. The touch
 * area reaches 8 units beyond the control on each side.
 */
function HelpControl({ disabled, onPress }: { disabled: boolean; onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label="Trợ giúp"
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [SCREEN_HEADER_CONTROL_STYLE, pressed && PRESSED, disabled && styles.dimmed]}
    >
      <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.help}>
        Trợ giúp
      </Text>
    </Pressable>
  );
}

/**
 * Both footer buttons have `flex: 1`: two of them share the width equally, and a single one fills
 * the row.
 */
const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  dimmed: { opacity: 0.5 },
  help: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.onPrimary },
  // The form takes the free height: the buttons stand at the bottom of a short form and follow a long one.
  form: { flexGrow: 1 },
  footer: { flexDirection: 'row', gap: 12, marginTop: 24 },
  button: { flex: 1, minHeight: 52 },
});
