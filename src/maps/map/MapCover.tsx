/*
 * Draws what a map screen shows while its map is missing: an opaque cover with a spinner, a small
 * retry button near the bottom edge, or a modal retry card. The parent decides which of them
 * appears. The cover owns one animated opacity that follows `isPresented`; the two retry controls
 * keep no state and pass a press to the parent's `onRetry`.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { ActivityIndicator, Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { nativeDriver } from '@/platform/animation';
import { AppModal } from '@/ui/controls/AppModal';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SHADOW } from '@/ui/theme/tokens';

const FADE_MS = 180;

interface CoverProps {
  /**
   * True once the map is drawn. The cover stays mounted at opacity 0 after the fade, so this also
   * lets touches through, from the start of the fade on.
   */
  isPresented: boolean;
  /** Heights that bars and sheets cover. The message is centred between them. */
  insetTop: number;
  insetBottom: number;
}

/** Covers the map until it is drawn, then fades away. */
export function MapCover({ isPresented, insetTop, insetBottom }: CoverProps) {
  // Created on the first render and reused by later ones, so a rerender does not restart the fade.
  const [opacity] = useState(() => new Animated.Value(1));

  useEffect(() => {
    // When the map is lost again, the cover must hide it at once, so this sets 1 without a fade.
    // This branch needs no cleanup.
    if (!isPresented) return opacity.setValue(1);
    const fade = Animated.timing(opacity, { toValue: 0, duration: FADE_MS, useNativeDriver: nativeDriver });
    fade.start();
    // React runs this before the next effect and on unmount, so a fade that is 100 of its 180 ms
    // along ends there.
    return () => fade.stop();
  }, [isPresented, opacity]);

  return (
    <Animated.View
      pointerEvents={isPresented ? 'none' : 'auto'}
      style={[styles.cover, { opacity, paddingTop: insetTop, paddingBottom: insetBottom }]}
    >
      {!isPresented && (
        <>
          <ActivityIndicator size="small" color={COLORS.primary} />
          <Text style={styles.loading}>Đang tải bản đồ…</Text>
        </>
      )}
    </Animated.View>
  );
}

interface RetryButtonProps {
  /**
   * Height covered at the bottom; the button stands 12 above it, so 80 puts it 92 from the bottom
   * edge.
   */
  insetBottom: number;
  onRetry: () => void;
}

/** The retry button of a map that cannot be shown. It leaves the rest of the screen free. */
export const MapRetryButton = ({ insetBottom, onRetry }: RetryButtonProps) => (
  <View pointerEvents="box-none" style={[styles.place, { paddingBottom: insetBottom + 12 }]}>
    <Pressable role="button" onPress={onRetry} style={({ pressed }) => [styles.quiet, pressed && styles.pressed]}>
      <Text style={styles.quietText}>Tải lại bản đồ</Text>
    </Pressable>
  </View>
);

interface RetryCardProps {
  visible: boolean;
  /**
   * Called by OK, and by the back button if there is no screen to go back to. The card does not
   * close itself: the parent must set `visible` to false.
   */
  onRetry: () => void;
}

/** The retry card of a map that cannot be shown. */
export function MapRetryCard({ visible, onRetry }: RetryCardProps) {
  const navigation = useNavigation();
  /** The card covers the whole screen: the phone's back button is the only way out of it. */
  const leaveOrRetry = () => (navigation.canGoBack() ? navigation.goBack() : onRetry());

  return (
    <AppModal
      aria-label="Chưa tải được bản đồ"
      visible={visible}
      transparent
      animationType="fade"
      onRequestClose={leaveOrRetry}
    >
      <View style={styles.backdrop}>
        <View style={styles.card}>
          <Text style={styles.message}>Kiểm tra kết nối rồi thử lại.</Text>
          <Pressable
            role="button"
            aria-label="OK, tải lại bản đồ"
            onPress={onRetry}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
          >
            <Text style={styles.buttonText}>OK</Text>
          </Pressable>
        </View>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    backgroundColor: COLORS.surface,
  },
  loading: { fontSize: 13, color: COLORS.muted },
  place: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'flex-end' },
  quiet: {
    ...SHADOW.card,
    minHeight: 44,
    maxWidth: '60%', // the map's own buttons stand on both sides
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: COLORS.background,
  },
  quietText: { ...APP_TEXT.body, textAlign: 'center', color: COLORS.primary },
  backdrop: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 24,
    backgroundColor: 'rgba(15,23,42,0.18)',
  },
  card: { ...APP_SURFACE.card, ...SHADOW.card, width: '100%', maxWidth: 300, padding: 20, gap: 16 },
  message: { ...APP_TEXT.body, textAlign: 'center' },
  button: { ...APP_SURFACE.primaryButton, alignItems: 'center', justifyContent: 'center' },
  buttonText: { ...APP_TEXT.heading, color: COLORS.onPrimary },
  pressed: { opacity: 0.65 },
});
