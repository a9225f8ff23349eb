/*
 * Lays out a header row above a scrolling form, for pages that differ mainly in their header.
 * `hasNavigation` decides whether the row begins with the back button or the logo, and
 * `registrationSupport` whether it offers the support link. Heading, hint, number and children sit
 * inside `FirstScreenView`, which is told when the page is ready; the footer follows outside it
 * but scrolls along. The support link is exported for headers that are built elsewhere.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { type FormScrollRequest, KeyboardForm } from '@/ui/forms/KeyboardForm';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { FORM_MAX_WIDTH, IS_IPAD, SCREEN_GUTTER, SCREEN_HEADER_ROW_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, FONT_SIZE, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { TextLink } from '../TextLink';

export interface RegistrationEntryLayoutProps {
  children?: ReactNode;
  /** Below the body. */
  footer?: ReactNode;
  /**
   * Has an effect only with a title or `showNavigation`, as there is no back button otherwise.
   */
  onBack?: () => void;
  /**
   * Also brings the back button; an empty title counts as none.
   */
  title?: string;
  phoneHint?: string;
  /** The number or address that the hint is about. */
  phone?: string;
  /**
   * Disables the support link and, unless `allowBackWhileBusy` is set, the back button. The
   * children are not locked by it and must do that themselves.
   */
  busy?: boolean;
  /** Shows the back button although there is no title. */
  showNavigation?: boolean;
  /**
   * Puts the support link into the header, in place of the language label.
   */
  registrationSupport?: boolean;
  allowBackWhileBusy?: boolean;
  scrollRequest?: FormScrollRequest;
  /** False while the page still waits for its content. The end of the start-up then waits, too. */
  presentationReady?: boolean;
}

/** The page layout of the phone entry, of the code steps and of the registration forms. */
export function RegistrationEntryLayout({
  children,
  footer,
  onBack,
  title,
  phoneHint,
  phone,
  busy = false,
  showNavigation = false,
  registrationSupport = false,
  allowBackWhileBusy = false,
  scrollRequest,
  presentationReady = true,
}: RegistrationEntryLayoutProps) {
  useHeaderStatusBar(false, COLORS.background);
  // The header for each combination: a title alone gives just the back button; a title with
  // support gives back button, logo and support link; support alone gives logo and link; neither
  // gives logo and language label.
  const hasNavigation = Boolean(title) || showNavigation;

  return (
    <SafeAreaView style={styles.page}>
      <View style={styles.header}>
        {hasNavigation ? (
          <HeaderBackButton onPress={onBack} disabled={busy && !allowBackWhileBusy} />
        ) : (
          <BrandLogo size={LOGO_SIZE} showRole />
        )}
        {hasNavigation && registrationSupport && <BrandLogo size={LOGO_SIZE} showRole />}
        {registrationSupport && <RegistrationSupportLink disabled={busy} />}
        {!registrationSupport && !hasNavigation && <Text style={styles.language}>🇻🇳 Tiếng Việt</Text>}
      </View>
      <KeyboardForm contentContainerStyle={styles.content} scrollRequest={scrollRequest}>
        <FirstScreenView ready={presentationReady}>
          {title && (
            <Text role="heading" aria-level={1} style={styles.title}>
              {title}
            </Text>
          )}
          {phoneHint && <Text style={styles.phoneHint}>{phoneHint}</Text>}
          {phone && <Text style={styles.phone}>{phone}</Text>}
          {children}
        </FirstScreenView>
        {footer}
      </KeyboardForm>
    </SafeAreaView>
  );
}

interface RegistrationSupportLinkProps {
  /** For coloured headers. */
  inverse?: boolean;
  disabled?: boolean;
}

export function RegistrationSupportLink({ inverse = false, disabled = false }: RegistrationSupportLinkProps) {
  // Without `inverse` the colour is undefined, which leaves the choice to `TextLink`.
  return (
    <TextLink
      title="Hỗ trợ"
      color={inverse ? COLORS.onPrimary : undefined}
      disabled={disabled}
      onPress={() => openPublicUrl(PUBLIC_WEB_LINKS.support, 'Chưa mở được hỗ trợ')}
    />
  );
}

/**
 * Declared below the components that use it. That works because they read it when they render,
 * after the module has been evaluated.
 */
const LOGO_SIZE = 36;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  header: {
    ...SCREEN_HEADER_ROW_STYLE,
    maxWidth: IS_IPAD ? undefined : FORM_MAX_WIDTH,
    justifyContent: 'space-between',
  },
  language: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.muted },
  // Little space at the bottom, so that a code step fits above the keyboard and its number stays visible.
  content: { paddingHorizontal: SCREEN_GUTTER, paddingTop: SPACING.xxl, paddingBottom: SPACING.xxl },
  title: {
    fontSize: FONT_SIZE.headline,
    lineHeight: 28,
    fontWeight: FONT_WEIGHT.semibold,
    color: COLORS.textStrong,
    marginBottom: SPACING.sm,
  },
  phoneHint: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.muted },
  phone: {
    fontSize: FONT_SIZE.titleLg,
    lineHeight: 26,
    fontWeight: FONT_WEIGHT.semibold,
    color: COLORS.textStrong,
    fontVariant: ['tabular-nums'],
    marginTop: SPACING.xs,
    marginBottom: SPACING.xl,
  },
});
