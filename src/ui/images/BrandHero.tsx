/*
 * Lays out one card, with the texts first and the optional picture after them. It keeps no state,
 * so a picture that fails is replaced only when the caller passes another illustration. Each style
 * array goes from general to special, because in React Native a later entry wins.
 */
import {
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';
import { UI_STYLES } from '../theme/accountStyles';
import { ACCOUNT_TYPOGRAPHY } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';

export interface BrandHeroProps {
  title: string;
  /**
   * Null, undefined and an empty string all leave the line out, together with its top margin.
   */
  subtitle?: string | null;
  illustration?: ImageSourcePropType;
  illustrationStyle?: StyleProp<ImageStyle>;
  compact?: boolean;
  /** "inverse": white on blue. */
  appearance?: 'default' | 'inverse';
  style?: StyleProp<ViewStyle>;
  onIllustrationError?: () => void;
}

/** A card with a text and a picture beside it. */
export function BrandHero({
  title,
  subtitle,
  illustration,
  illustrationStyle,
  compact = false,
  appearance = 'default',
  style,
  onIllustrationError,
}: BrandHeroProps) {
  const inverse = appearance === 'inverse';
  // `style` comes last, so a caller can override even the inverse background.
  return (
    <View style={[UI_STYLES.section, styles.card, compact && styles.compact, inverse && styles.inverse, style]}>
      <View style={styles.texts}>
        <Text style={[styles.title, inverse && styles.inverseTitle]}>{title}</Text>
        {subtitle ? <Text style={[styles.subtitle, inverse && styles.inverseSubtitle]}>{subtitle}</Text> : null}
      </View>
      {illustration ? (
        <Image
          source={illustration}
          resizeMode="contain"
          aria-hidden
          onError={onIllustrationError}
          style={[styles.illustration, illustrationStyle]}
        />
      ) : null}
    </View>
  );
}

/**
 * `compact` lowers the minimum height from 132 to 92 and the vertical padding from 14 to 8. The
 * picture's height follows from its width through `aspectRatio`: at the limit of 144 it is 144
 * high.
 */
const styles = StyleSheet.create({
  card: {
    minHeight: 132,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 14,
  },
  compact: { minHeight: 92, paddingVertical: 8 },
  inverse: { backgroundColor: COLORS.primaryPressed, borderWidth: 0 },
  texts: { flex: 1 },
  title: { ...ACCOUNT_TYPOGRAPHY.section, color: COLORS.text },
  inverseTitle: { color: COLORS.onPrimary },
  subtitle: { ...ACCOUNT_TYPOGRAPHY.body, marginTop: 4, color: COLORS.muted },
  inverseSubtitle: { color: COLORS.onPrimaryMuted },
  illustration: { width: '36%', maxWidth: 144, height: 'auto', aspectRatio: 1 },
});
