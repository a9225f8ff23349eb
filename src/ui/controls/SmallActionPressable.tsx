/*
 * Wraps a Pressable whose scale is driven by one animated value. Focus, app state, `disabled` and
 * the reduced motion setting decide whether it moves; `pressed` then chooses between shrinking and
 * pulsing. Each change of these stops the running animation before the next one starts.
 */
import { useIsFocused } from '@react-navigation/native';
import { type ComponentRef, type Ref, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, type PressableProps } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { nativeDriver } from '@/platform/animation';
import { useReduceMotion } from '@/platform/reduceMotion';
import { PRESSED } from '../theme/appTheme';

type SmallActionPressableProps = PressableProps & { ref?: Ref<ComponentRef<typeof Pressable>> };

/** A small action of a map or list. It shrinks while it is pressed, and pulses now and then to be noticed. */
export function SmallActionPressable({
  style,
  disabled,
  onPressIn,
  onPressOut,
  ...pressable
}: SmallActionPressableProps) {
  const scale = useRef(new Animated.Value(1)).current;
  const [pressed, setPressed] = useState(false);
  const onShow = useIsFocused();
  const appActive = useAppActive();
  const calm = useReduceMotion();
  const usable = onShow && appActive && !disabled;
  const moves = usable && !calm;
  // The press-out may not arrive once the button is unusable, so the press is dropped here. The
  // next pass finds `pressed` false, which ends the repeat.
  if (pressed && !usable) setPressed(false);

  useEffect(() => {
    if (!moves) return;
    const animation = pressed ? shrink(scale) : pulse(scale);
    animation.start();
    // Back to full size, so that the next animation starts from 1 and a button that stops moving
    // is not left shrunk or enlarged.
    return () => {
      animation.stop();
      scale.setValue(1);
    };
  }, [moves, pressed, scale]);

  return (
    <AnimatedPressable
      {...pressable}
      disabled={disabled}
      onPressIn={(event) => {
        if (!disabled) setPressed(true);
        onPressIn?.(event);
      }}
      onPressOut={(event) => {
        setPressed(false);
        onPressOut?.(event);
      }}
      style={[
        typeof style === 'function' ? style({ pressed, hovered: false }) : style,
        calm && pressed && PRESSED, // with reduced motion, shows the press without moving
        { transform: [{ scale }] },
      ]}
    />
  );
}

/**
 * Created once at module level: a new component type in each render would remount the button.
 */
const AnimatedPressable = Animated.createAnimatedComponent(Pressable);

// The endless pulse must not hold up work that waits for running animations.
const move = (scale: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(scale, {
    toValue,
    duration,
    easing: Easing.inOut(Easing.ease),
    useNativeDriver: nativeDriver,
    isInteraction: false,
  });

const shrink = (scale: Animated.Value) => move(scale, 0.96, 90);

/**
 * One round takes 3.5 seconds: 2200 ms at rest, 650 ms growing and 650 ms shrinking back.
 */
const pulse = (scale: Animated.Value) =>
  Animated.loop(Animated.sequence([Animated.delay(2200), move(scale, 1.06, 650), move(scale, 1, 650)]));
