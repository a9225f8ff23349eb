import { Pressable, StyleSheet, View } from 'react-native';
import { PRESSED } from '../theme/appTheme';
import { COLORS, RADIUS, SPACING } from '../theme/tokens';
import { BrandLogo } from './BrandLogo';
import { HeaderBackButton } from './HeaderBackButton';

interface BookingTopBarProps {
  onBack: () => void;
  backLabel?: string;
  backDisabled?: boolean;
  showBrand?: boolean;
  onBrandPress?: () => void;
  presentation?: 'rider';
}

/** The back button over the map, with or without the logo beside it. */
export function BookingTopBar({
  onBack,
  backLabel = 'Quay lại',
  backDisabled = false,
  showBrand = true,
  onBrandPress,
  presentation,
}: BookingTopBarProps) {
  const riderLook = presentation === 'rider';
  const logo = <BrandLogo inverse />;

  return (
    <View style={[styles.bar, showBrand && styles.brandBar]}>
      <HeaderBackButton
        label={backLabel}
        disabled={backDisabled}
        onPress={onBack}
        color={riderLook ? '#34445D' : COLORS.onPrimary}
        highContrast={!showBrand && !riderLook}
        style={[showBrand && styles.besideBrand, riderLook && styles.circle]}
      />
      {showBrand && onBrandPress && (
        <Pressable
          role="button"
          aria-label="Về trang chủ"
          hitSlop={8}
          onPress={onBrandPress}
          style={({ pressed }) => pressed && PRESSED}
        >
          {logo}
        </Pressable>
      )}
      {showBrand && !onBrandPress && logo}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start' },
  brandBar: {
    backgroundColor: COLORS.primary,
    borderRadius: RADIUS.button,
    paddingRight: SPACING.sm,
    paddingVertical: 4,
  },
  besideBrand: { marginRight: SPACING.xs },
  circle: {
    minWidth: 42,
    minHeight: 42,
    width: 42,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    backgroundColor: COLORS.background,
    shadowColor: '#172137',
    shadowOpacity: 0.12,
    shadowRadius: 4,
    shadowOffset: { width: 0, height: 2 },
    elevation: 3,
  },
});
