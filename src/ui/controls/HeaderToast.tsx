import { Fragment, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { Animated, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { create } from 'zustand';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { nativeDriver } from '@/platform/animation';
import { statusBarHeight } from '@/platform/statusBar';
import { SCREEN_HEADER_HEIGHT } from '../theme/screenLayout';
import { COLORS, RADIUS, SHADOW } from '../theme/tokens';

interface HeaderToastProps {
  visible: boolean;
  /** Names the notice shown: a new value starts the toast anew. */
  ticket?: number;
  /** Milliseconds until it hides. */
  duration?: number;
  /** The toast has hidden itself. */
  onHide: () => void;
  variant?: 'warning' | 'success' | 'info';
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Where the part of the screen ends that must stay in view; 0 while that is the header alone. */
const useKeptTop = create(() => ({ bottom: 0 }));

/** Notices stand below this line while the caller's screen is in front. 0 leaves them below the header. */
export function useNoticesBelow(bottom: number): void {
  const isInFront = useScreenInFront();
  useEffect(() => {
    if (!isInFront || !bottom) return;
    useKeptTop.setState({ bottom });
    return () => useKeptTop.setState({ bottom: 0 });
  }, [isInFront, bottom]);
}

/**
 * A notice that slides in under the screen's header, where it covers neither the way back nor "SOS", and leaves by itself.
 * Taps pass through it. Its text is an `AnnouncedText`, which says each notice anew, also one that repeats the last.
 */
export function HeaderToast({
  visible,
  ticket = 0,
  variant = 'warning',
  duration = variant === 'warning' ? 30_000 : 4_000,
  onHide,
  style,
  children,
}: HeaderToastProps) {
  const insets = useSafeAreaInsets();
  const headerBottom = Math.max(insets.top, statusBarHeight) + SCREEN_HEADER_HEIGHT;
  const keptBottom = useKeptTop(({ bottom }) => bottom);
  const opacity = useRef(new Animated.Value(0)).current;
  const offset = useRef(new Animated.Value(HIDDEN_OFFSET)).current;

  const hideAfter = useEffectEvent((hide: () => void) => setTimeout(hide, duration));
  const reportHidden = useEffectEvent(onHide);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each ticket is a notice of its own
  useEffect(() => {
    if (!visible) return;
    const move = (to: { opacity: number; offset: number }) =>
      Animated.parallel([
        Animated.timing(opacity, { toValue: to.opacity, duration: 200, useNativeDriver: nativeDriver }),
        Animated.timing(offset, { toValue: to.offset, duration: 220, useNativeDriver: nativeDriver }),
      ]);
    const hiding = move({ opacity: 0, offset: HIDDEN_OFFSET });

    move({ opacity: 1, offset: 0 }).start();
    const timer = hideAfter(() => hiding.start(({ finished }) => finished && reportHidden()));
    return () => {
      clearTimeout(timer);
      hiding.stop();
    };
  }, [visible, ticket, opacity, offset]);

  if (!visible) return null;
  return (
    <Animated.View
      pointerEvents="none"
      style={[
        styles.toast,
        LOOKS[variant],
        { top: Math.max(headerBottom, keptBottom) + GAP, opacity, transform: [{ translateY: offset }] },
        style,
      ]}
    >
      <Fragment key={ticket}>{children}</Fragment>
    </Animated.View>
  );
}

const GAP = 4;
const HIDDEN_OFFSET = -80;

const LOOKS = {
  warning: { backgroundColor: COLORS.warningBg, borderColor: COLORS.warning },
  success: { backgroundColor: COLORS.successBg, borderColor: COLORS.success },
  info: { backgroundColor: COLORS.surface, borderColor: COLORS.border },
};

const styles = StyleSheet.create({
  toast: {
    ...SHADOW.card,
    position: 'absolute',
    left: 16,
    right: 16,
    zIndex: 999,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderWidth: 1,
    borderRadius: RADIUS.button,
  },
});
