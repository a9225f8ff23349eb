/*
 * Lays out a page as a coloured band above a scrolling form. The band holds the back button, logo,
 * support link and title, and the form holds the subtitle, the caller's content, the footer and a
 * cover picture. The picture is chosen by the app's locked role and takes no space until it has a
 * source.
 */
import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { getLockedAppRole } from '@/core/config/appVariant';
import { type FormScrollRequest, KeyboardForm } from '@/ui/forms/KeyboardForm';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { useHeaderStatusBar } from '@/ui/headers/useHeaderStatusBar';
import { useUiContentSlot } from '@/ui/images/UiContentProvider';
import { usePublicImage } from '@/ui/images/usePublicImage';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { FORM_MAX_WIDTH, IS_IPAD, SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { RegistrationSupportLink } from '../entry/RegistrationEntryLayout';

interface AuthScreenShellProps {
  children?: ReactNode;
  title?: string;
  /**
   * Shown at the top of the scrolling form and not in the band, so it scrolls away with the
   * content, unlike the title.
   */
  subtitle?: string;
  /** The back button needs both. A leading "‹" is not part of its name. */
  backLabel?: string;
  onBack?: () => void;
  /**
   * Puts the support link at the right of the top bar. Otherwise an empty spacer takes that place,
   * so that the logo is not pushed to the edge.
   */
  registrationSupport?: boolean;
  /**
   * Follows the children inside the scrolling form, so it is not fixed to the bottom of the
   * screen.
   */
  footer?: ReactNode;
  scrollContentKey?: string | number;
  scrollRequest?: FormScrollRequest;
  /** If false, the logo is larger and has a row of its own. */
  inlineBrand?: boolean;
}

/** The page layout of the PIN steps. */
export function AuthScreenShell({
  children,
  title,
  subtitle,
  backLabel,
  onBack,
  registrationSupport = false,
  footer,
  scrollContentKey,
  scrollRequest,
  inlineBrand = true,
}: AuthScreenShellProps) {
  // This is the colour of the band too, so change both together.
  useHeaderStatusBar(true, COLORS.primary);

  // The two safe areas share the edges: the band takes the top and the form the bottom, so neither
  // inset is added twice and the band's colour reaches the top of the screen. A `backLabel` of "‹
  // Quay lại" becomes "Quay lại", and a lone "‹" leaves an empty text, which is passed as
  // undefined.
  return (
    <View style={styles.page}>
      <SafeAreaView edges={['top', 'left', 'right']} style={styles.band}>
        <View style={styles.column}>
          <View style={styles.topBar}>
            {backLabel && onBack ? (
              <HeaderBackButton
                label={backLabel.replace(/^‹\s*/, '') || undefined}
                color={COLORS.onPrimary}
                onPress={onBack}
                style={styles.back}
              />
            ) : (
              <View style={styles.spacer} />
            )}
            {inlineBrand && <BrandLogo inverse size={BRAND_LOGO_SIZE.inline} />}
            {registrationSupport ? <RegistrationSupportLink inverse /> : <View style={styles.spacer} />}
          </View>
          {!inlineBrand && <BrandLogo inverse size={BRAND_LOGO_SIZE.auth} style={styles.brandRow} />}
          {title && (
            <Text role="heading" aria-level={1} style={styles.title}>
              {title}
            </Text>
          )}
        </View>
      </SafeAreaView>
      <SafeAreaView edges={['left', 'right', 'bottom']} style={styles.body}>
        <KeyboardForm
          contentContainerStyle={styles.content}
          scrollContentKey={scrollContentKey}
          scrollRequest={scrollRequest}
        >
          {subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
          {children}
          {footer}
          <CoverImage />
        </KeyboardForm>
      </SafeAreaView>
    </View>
  );
}

/** The operator's picture for this app. */
function CoverImage() {
  const isDriver = getLockedAppRole() === 'driver';
  const slot = useUiContentSlot(isDriver ? 'DRIVER_AUTH_COVER' : 'RIDER_AUTH_COVER');
  // The slot can be absent, and then there is no address to load. `onError` must reach the image
  // below, so that the hook learns of a failed load.
  const { source, onError } = usePublicImage(slot?.imageUrl);
  const { availableWidth } = useResponsiveLayout();
  // Stays below the hooks, because React needs the same hooks to run in each render.
  if (!source) return null;
  // At a ratio of 4:3, a cover 600 wide would be 450 high. From that available width on, the
  // height is limited to 240, and `contain` still shows the whole picture.
  return (
    <Image
      source={source}
      onError={onError}
      resizeMode="contain"
      aria-label={`Ảnh nhận diện ${isDriver ? 'tài xế' : 'khách hàng'}`}
      style={[styles.cover, availableWidth >= 600 && styles.lowCover]}
    />
  );
}

/** Styles for texts of the code and PIN steps. */
export const authFormStyles = StyleSheet.create({
  phoneLocked: {
    fontSize: FONT_SIZE.bodyLg,
    fontWeight: FONT_WEIGHT.bold,
    color: COLORS.primaryPressed,
    marginTop: SPACING.xs,
    marginBottom: SPACING.md,
  },
  // Close to the cells above it, which keep a larger distance from everything else.
  error: {
    fontSize: FONT_SIZE.body,
    lineHeight: 20,
    color: COLORS.danger,
    marginTop: -SPACING.sm,
    marginBottom: SPACING.md,
  },
});

/**
 * On an iPad the band's column has no maximum width. Elsewhere it stops at the form's width and is
 * centred.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  band: { backgroundColor: COLORS.primary },
  column: {
    width: '100%',
    maxWidth: IS_IPAD ? undefined : FORM_MAX_WIDTH,
    alignSelf: 'center',
    paddingHorizontal: SCREEN_GUTTER,
    paddingVertical: 6,
  },
  topBar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  spacer: { width: 36, height: 36 },
  back: { minWidth: 36 }, // as wide as the spacer, which keeps the logo in the middle
  brandRow: { marginVertical: SPACING.sm },
  title: {
    fontSize: FONT_SIZE.headline,
    lineHeight: 28,
    fontWeight: FONT_WEIGHT.semibold,
    color: COLORS.onPrimary,
    marginTop: SPACING.sm,
    marginBottom: SPACING.md,
  },
  body: { flex: 1 },
  content: { paddingHorizontal: SCREEN_GUTTER, paddingTop: 20, paddingBottom: 40 },
  subtitle: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.muted, marginBottom: SPACING.lg },
  cover: { width: '100%', aspectRatio: 4 / 3, marginTop: 24, borderRadius: RADIUS.card },
  lowCover: { maxHeight: 240 },
});
