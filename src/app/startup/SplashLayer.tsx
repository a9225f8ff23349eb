import { StyleSheet, View } from 'react-native';
import { create } from 'zustand';
import { isDriverApp } from '@/core/config/appVariant';
import { BundledPicture } from '@/platform/BundledPicture';
import { getBrandLogoSource } from '@/ui/headers/brand';
import { COLORS } from '@/ui/theme/tokens';

/** A store of its own, so that hiding the splash renders nothing else. */
export const useSplash = create(() => ({ isUp: true }));

/** Hides the splash for the rest of this run. */
export const hideSplashLayer = () => useSplash.setState({ isUp: false });

/** Covers the window until the first screen is ready. It looks like the phone's own splash, which it replaces. */
export function SplashLayer() {
  const isUp = useSplash((splash) => splash.isUp);
  return isUp && <Picture />;
}

function Picture() {
  return (
    <View aria-hidden testID="splash" style={styles.layer}>
      <BundledPicture source={getBrandLogoSource(true, isDriverApp())} style={styles.logo} />
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.primary,
  },
  // The same size as in the phone's splash, which fills the shorter side of the window.
  logo: { width: '44.4%', height: '26.9%' },
});
