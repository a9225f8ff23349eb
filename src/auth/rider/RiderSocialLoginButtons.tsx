/*
 * Offers signing in or linking an account with Google or Facebook. A tap starts no attempt yet: it
 * stores the provider in asked, which opens a consent dialog, and only accepting there passes the
 * provider on to the login hook. While a provider is asked about or an attempt runs, the buttons
 * are disabled and the parent is told through onBusyChange. The capabilities from the server
 * decide which buttons appear and which document revisions the dialog links to.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { RegistrationLegalStep } from '@/legal/RegistrationLegalStep';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { RiderSocialCapabilities, SocialMode, SocialProvider } from './riderSocialService';
import { useRiderSocialLogin } from './useRiderSocialLogin';

interface RiderSocialLoginButtonsProps {
  disabled?: boolean;
  mode?: SocialMode;
  /** True while the rider is asked for consent or an attempt runs. */
  onBusyChange?: (busy: boolean) => void;
  /** Compact: round buttons in one row. */
  presentation?: 'compact' | 'full';
}

/**
 * Both tables are indexed by the provider, so a further provider needs an entry in each of them,
 * and a place in both orders below.
 */
const NAMES = { google: 'Google', facebook: 'Facebook' } as const;
const MARKS = { google: 'logo-google', facebook: 'logo-facebook' } as const;

/** The buttons to sign in with another service. There are none if the server offers none. */
export function RiderSocialLoginButtons({
  disabled = false,
  mode = 'login',
  onBusyChange,
  presentation = 'full',
}: RiderSocialLoginButtonsProps) {
  const { capabilities, busy, login } = useRiderSocialLogin(mode);
  const [asked, setAsked] = useState<SocialProvider | null>(null);
  // Covers two phases: asked is set while the dialog is open, busy while an attempt runs.
  const isBusy = busy !== null || asked !== null;

  // Nothing is reported while the buttons are idle from the start. After a tap the parent gets
  // true, and the cleanup reports false on cancelling, at the end of an attempt, or when the
  // buttons unmount, so the parent does not stay busy without them. The handler should be stable:
  // a new function on each render would get false and true again every time while busy.
  useEffect(() => {
    if (!isBusy) return;
    onBusyChange?.(true);
    return () => onBusyChange?.(false);
  }, [isBusy, onBusyChange]);

  const compact = presentation === 'compact';
  const order: SocialProvider[] = compact ? ['facebook', 'google'] : ['google', 'facebook'];
  // A provider that is absent or false is dropped, and so are both while the capabilities are
  // still null. With only google set to true, either layout shows one button.
  const offered = order.filter((provider) => capabilities?.[provider]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (!capabilities || offered.length === 0) return null;

  return (
    <View>
      {!compact && <Text style={styles.or}>Hoặc</Text>}
      <View style={compact ? styles.circles : styles.rows}>
        {offered.map((provider) => (
          <ProviderButton
            key={provider}
            provider={provider}
            label={`${mode === 'link' ? 'Liên kết' : 'Tiếp tục'} với ${NAMES[provider]}`}
            compact={compact}
            loading={busy === provider}
            disabled={disabled || isBusy}
            onPress={() => setAsked(provider)}
          />
        ))}
      </View>
      {asked && (
        <ConsentDialog
          title={mode === 'link' ? 'Liên kết đăng nhập' : 'Tiếp tục đăng nhập'}
          capabilities={capabilities}
          onCancel={() => setAsked(null)}
          onAccept={() => {
            // Closes the dialog. asked is a constant of this render, so the call below still gets
            // the chosen provider.
            setAsked(null);
            void login(asked);
          }}
        />
      )}
    </View>
  );
}

interface ProviderButtonProps {
  provider: SocialProvider;
  label: string;
  compact: boolean;
  loading: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * During an attempt both buttons are disabled, but only the idle one fades. With Google running,
 * its button shows a spinner at full strength while Facebook drops to an opacity of 0.6.
 */
function ProviderButton({ provider, label, compact, loading, disabled, onPress }: ProviderButtonProps) {
  const isFacebook = provider === 'facebook';
  // Colours the spinner, the icon and the text alike, to stand out from the blue or the light
  // background.
  const ink = isFacebook ? COLORS.onPrimary : COLORS.text;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={loading}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        compact ? styles.circle : styles.row,
        isFacebook && styles.facebook,
        (pressed || (disabled && !loading)) && styles.faded,
      ]}
    >
      {loading ? <ActivityIndicator color={ink} /> : <AppIcon name={MARKS[provider]} size={24} color={ink} />}
      {!compact && <Text style={[styles.rowText, { color: ink }]}>Tiếp tục với {NAMES[provider]}</Text>}
    </Pressable>
  );
}

interface ConsentDialogProps {
  title: string;
  capabilities: RiderSocialCapabilities;
  onCancel: () => void;
  onAccept: () => void;
}

/**
 * A request of the system to close the dialog, such as the back button on Android, counts as
 * cancelling.
 */
function ConsentDialog({ title, capabilities, onCancel, onAccept }: ConsentDialogProps) {
  // The dialog is mounted only while a provider is asked about, so each attempt starts without
  // consent. The service sends both acceptances as true, and they rest on this tick, without which
  // the accept button stays disabled.
  const [accepted, setAccepted] = useState(false);
  // These go into the links through atRevision, which cuts off any query the page already has:
  // page?x=1 with revision 3 becomes page?revision=3.
  const { termsVersion, privacyVersion } = capabilities;
  return (
    <AppModal aria-label={title} transparent animationType="fade" onRequestClose={onCancel}>
      <View style={styles.overlay}>
        <ModalSurface style={styles.dialog}>
          <ScrollView contentContainerStyle={styles.dialogContent}>
            <RegistrationLegalStep
              flat
              title={title}
              accepted={accepted}
              acceptanceLabel="Tôi đồng ý với Điều khoản sử dụng và Chính sách quyền riêng tư của zuvo."
              onToggle={() => setAccepted(!accepted)}
              links={[
                { label: 'Điều khoản sử dụng', url: atRevision(PUBLIC_WEB_LINKS.riderTerms, termsVersion) },
                { label: 'Chính sách quyền riêng tư', url: atRevision(PUBLIC_WEB_LINKS.riderPrivacy, privacyVersion) },
              ]}
            />
            <View style={styles.actions}>
              <Button title="Huỷ" variant="neutral" style={styles.action} onPress={onCancel} />
              <Button title="Tiếp tục" style={styles.action} disabled={!accepted} onPress={onAccept} />
            </View>
          </ScrollView>
        </ModalSurface>
      </View>
    </AppModal>
  );
}

/** The server names the revisions that the rider has to accept. They may be newer than this app. */
const atRevision = (page: string, revision: string) => `${page.split('?')[0]}?revision=${encodeURIComponent(revision)}`;

/**
 * The circle is round because its radius of 24 is half of its side of 48. The facebook colours
 * apply because that style is listed after row and circle.
 */
const styles = StyleSheet.create({
  or: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.muted, textAlign: 'center', marginVertical: SPACING.lg },
  rows: { gap: SPACING.md },
  circles: { flexDirection: 'row', justifyContent: 'center', gap: SPACING.lg },
  row: {
    ...APP_SURFACE.secondaryButton,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.lg,
  },
  circle: {
    width: 48,
    height: 48,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: APP_UI.inputBorder,
    backgroundColor: APP_UI.white,
    alignItems: 'center',
    justifyContent: 'center',
  },
  facebook: { backgroundColor: '#0866FF', borderColor: '#0866FF' },
  rowText: ACCOUNT_TYPOGRAPHY.action,
  faded: { opacity: 0.6 },
  overlay: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(15,23,42,0.45)' },
  dialog: { backgroundColor: APP_UI.white },
  dialogContent: { padding: SPACING.lg },
  actions: { flexDirection: 'row', gap: SPACING.md },
  action: { flex: 1 },
});
