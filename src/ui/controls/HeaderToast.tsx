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
  /** Identifies the notice. A new value starts the toast again. */
  ticket?: number;
  /** Milliseconds until it hides. */
  duration?: number;
  /** The toast has hidden itself. */
  onHide: () => void;
  variant?: 'warning' | 'success' | 'info';
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** The lower edge of what notices must not cover; 0 if there is nothing of that kind. */
const useKeptTop = create(() => ({ bottom: 0 }));

/** Places notices below this line while the caller's screen is in front. 0 leaves them in the header. */
export function useNoticesBelow(bottom: number): void {
  const isInFront = useScreenInFront();
  useEffect(() => {
    if (!isInFront || !bottom) return;
    useKeptTop.setState({ bottom });
    return () => useKeptTop.setState({ bottom: 0 });
  }, [isInFront, bottom]);
}

/**
 * A notice that slides in over the page's title, beside the back button, and hides by itself. On the page of a ride it
 * appears below "SOS" and the next turn. Taps pass through it. Its text is an `AnnouncedText`, which announces each
 * notice, even one that repeats the last.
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
  const place = {
    top: (keptBottom || Math.max(insets.top, statusBarHeight)) + GAP,
    left: insets.left + (keptBottom ? MARGIN : BACK_BUTTON_WIDTH),
    right: insets.right + MARGIN,
  };
  const opacity = useRef(new Animated.Value(0)).current;
  const offset = useRef(new Animated.Value(HIDDEN_OFFSET)).current;

  const hideAfter = useEffectEvent((hide: () => void) => setTimeout(hide, duration));
  const reportHidden = useEffectEvent(onHide);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each ticket is another notice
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
const MARGIN = 16;
const BACK_BUTTON_WIDTH = 60;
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
