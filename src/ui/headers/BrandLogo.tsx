import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { getAppDisplayName, isDriverApp } from '@/core/config/appVariant';
import { BundledPicture } from '@/platform/BundledPicture';
import { BRAND_LOGO_SIZE, getBrandLogoSource } from './brand';

interface BrandLogoProps {
  /** Height of the picture. */
  size?: number;
  inverse?: boolean;
  /** The driver app shows the logo that names the driver. */
  showRole?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function BrandLogo({ size = BRAND_LOGO_SIZE.header, inverse = false, showRole = false, style }: BrandLogoProps) {
  return (
    <View accessible role="img" aria-label={getAppDisplayName()} style={[styles.frame, style]}>
      <BundledPicture
        source={getBrandLogoSource(inverse, showRole && isDriverApp())}
        style={{ height: size, width: Math.round(size * 1.65), maxWidth: '100%' }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ frame: { alignItems: 'center', justifyContent: 'center', flexShrink: 1 } });
