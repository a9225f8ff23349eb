import { StyleSheet, View } from 'react-native';
import { create } from 'zustand';
import { isDriverApp } from '@/core/config/appVariant';
import { BundledPicture } from '@/platform/BundledPicture';
import { getBrandLogoSource } from '@/ui/headers/brand';
import { COLORS } from '@/ui/theme/tokens';

/** A state of its own: nothing else is drawn anew when the splash goes. */
export const useSplash = create(() => ({ isUp: true }));

/** For good: the splash belongs to the start. */
export const liftSplash = () => useSplash.setState({ isUp: false });

/** Covers the window until the first screen stands. It looks like the phone's own splash, whose place it takes. */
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
  logo: { width: '44.4%', height: '26.9%' }, // as in the phone's splash, which fills the shorter side of the window
});
