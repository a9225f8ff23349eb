import { Fragment, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { Animated, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { create } from 'zustand';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import { nativeDriver } from '@/platform/animation';
import { statusBarHeight } from '@/platform/statusBar';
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

/** Where the part of the screen ends that must stay in view; 0 while there is none. */
const useKeptTop = create(() => ({ bottom: 0 }));

/** Notices stand below this line while the caller's screen is in front. 0 leaves them in the header. */
export function useNoticesBelow(bottom: number): void {
  const isInFront = useScreenInFront();
  useEffect(() => {
    if (!isInFront || !bottom) return;
    useKeptTop.setState({ bottom });
    return () => useKeptTop.setState({ bottom: 0 });
  }, [isInFront, bottom]);
}

/**
 * A notice that slides in beside the way back, over the page's title, and leaves by itself. On a ride's page it stands below
 * "SOS" and the next turn. Taps pass through it. Its text is an `AnnouncedText`, which says each notice anew, also one that repeats the last.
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
  const keptBottom = useKeptTop(({ bottom }) => bottom);
  const place = keptBottom
    ? { top: keptBottom + GAP, left: 16 }
    : { top: Math.max(insets.top, statusBarHeight) + GAP, left: WAY_BACK_WIDTH };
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
      style={[styles.toast, LOOKS[variant], place, { opacity, transform: [{ translateY: offset }] }, style]}
    >
      <Fragment key={ticket}>{children}</Fragment>
    </Animated.View>
  );
}

const GAP = 4;
const WAY_BACK_WIDTH = 60;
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
    right: 16,
    zIndex: 999,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: RADIUS.button,
  },
});
