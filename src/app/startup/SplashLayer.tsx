import { Image, StyleSheet, View } from 'react-native';
import { isDriverApp } from '@/core/config/appVariant';
import { COLORS } from '@/ui/theme/tokens';

/** Covers the window until the first screen stands. It looks like the phone's own splash, whose place it takes. */
export function SplashLayer() {
  const picture = isDriverApp()
    ? require('../../../assets/brand/splash-driver.png')
    : require('../../../assets/brand/splash-native.png');
  return (
    <View aria-hidden testID="splash" style={styles.layer}>
      <Image source={picture} resizeMode="contain" fadeDuration={0} style={styles.picture} />
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 1, backgroundColor: COLORS.primary },
  picture: { width: '100%', height: '100%' },
});
