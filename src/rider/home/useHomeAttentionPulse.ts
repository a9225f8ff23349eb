import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { afterStartup } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { nativeDriver } from '@/platform/animation';
import { useReduceMotion } from '@/platform/reduceMotion';

/** Makes the buttons for a new booking grow and shrink now and then. Answers the scales in which to draw them. */
export function useHomeAttentionPulse(enabled: boolean) {
  const [{ pulse, ...scales }] = useState(() => {
    const pulse = new Animated.Value(0);
    const upTo = (largest: number) => pulse.interpolate({ inputRange: [0, 1], outputRange: [1, largest] });
    return { pulse, textScale: upTo(1.025), pictureScale: upTo(1.06) };
  });
  const isAppActive = useAppActive();
  const isCalm = useReduceMotion();
  const moves = enabled && isAppActive && !isCalm;

  useEffect(() => {
    if (!moves) return;
    let stop = () => {};
    let left = false;
    void afterStartup().then(() => {
      if (!left) stop = startPulse(pulse);
    });
    return () => {
      left = true;
      stop();
    };
  }, [moves, pulse]);
  return scales;
}

function startPulse(pulse: Animated.Value): () => void {
  const loop = Animated.loop(
    Animated.sequence([Animated.delay(1_200), moveTo(pulse, 1), moveTo(pulse, 0), Animated.delay(1_400)]),
  );
  loop.start();
  return () => {
    loop.stop();
    pulse.setValue(0);
  };
}

const moveTo = (pulse: Animated.Value, toValue: number) =>
  Animated.timing(pulse, {
    toValue,
    duration: 900,
    easing: Easing.inOut(Easing.ease),
    useNativeDriver: nativeDriver,
    // Otherwise this endless animation would hold up all work that waits for the end of animations.
    isInteraction: false,
  });
