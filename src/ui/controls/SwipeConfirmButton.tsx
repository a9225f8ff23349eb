import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  ActivityIndicator,
  Animated,
  type GestureResponderEvent,
  type LayoutChangeEvent,
  type NativeTouchEvent,
  PanResponder,
  StyleSheet,
  View,
} from 'react-native';
import { APP_UI } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';
import { AppIcon } from './AppIcon';

interface SwipeConfirmButtonProps {
  title: string;
  accessibilityLabel?: string;
  loading?: boolean;
  disabled?: boolean;
  /** If this returns false or fails, the thumb goes back. The caller then tells the user why. */
  onConfirm: () => unknown;
  presentation?: 'rider' | 'modern';
}

/**
 * Confirms a step that must not start by accident: the user drags the thumb to the right end. Once confirmed, the
 * button stays confirmed; the next step needs a new `key`.
 */
export function SwipeConfirmButton({
  title,
  accessibilityLabel = title,
  loading = false,
  disabled = false,
  onConfirm,
  presentation,
}: SwipeConfirmButtonProps) {
  const swipe = useSwipe({ blocked: loading || disabled, onConfirm });
  const busy = loading || swipe.phase === 'pending';
  const confirmed = swipe.phase === 'confirmed';
  const riderLook = presentation !== undefined;

  return (
    <View
      onLayout={swipe.onTrackLayout}
      style={[styles.track, riderLook && styles.riderTrack, (disabled || loading) && styles.faded]}
    >
      <Animated.Text
        aria-hidden
        numberOfLines={2}
        maxFontSizeMultiplier={1.3} // the label has only half of the track
        adjustsFontSizeToFit
        minimumFontScale={0.7}
        style={[styles.label, riderLook && styles.riderLabel, { opacity: swipe.labelOpacity }]}
      >
        {title}
      </Animated.Text>
      <Animated.View
        {...swipe.panHandlers}
        accessible
        role="button"
        aria-label={accessibilityLabel}
        aria-disabled={busy || disabled || confirmed}
        aria-busy={busy}
        tabIndex={0}
        onClick={swipe.onClick}
        hitSlop={INSET}
        style={[styles.thumb, riderLook && styles.riderThumb, { transform: [{ translateX: swipe.position }] }]}
      >
        {busy ? (
          <ActivityIndicator size="small" color={COLORS.primary} />
        ) : (
          <AppIcon name={confirmed ? 'checkmark' : 'arrow-forward'} size={24} />
        )}
      </Animated.View>
    </View>
  );
}

type Phase = 'idle' | 'pending' | 'confirmed';

interface SwipeInput {
  blocked: boolean;
  onConfirm: () => unknown;
}

function useSwipe(given: SwipeInput) {
  const [phase, setPhase] = useState<Phase>('idle');
  const [travel, setTravel] = useState(0);
  const input = useRef<SwipeInput>(given);
  const [swipe] = useState(() => createSwipe(input, setPhase));

  useLayoutEffect(() => {
    input.current = given;
  });
  useLayoutEffect(() => {
    swipe.fitTrack(travel);
  }, [swipe, travel]);
  useEffect(() => swipe.watch(), [swipe]);

  return {
    phase,
    position: swipe.position,
    panHandlers: swipe.panHandlers,
    labelOpacity: swipe.position.interpolate({
      inputRange: [0, Math.max(1, travel / 2)],
      outputRange: [1, 0],
      extrapolate: 'clamp',
    }),
    onTrackLayout: ({ nativeEvent }: LayoutChangeEvent) =>
      setTravel(Math.max(0, nativeEvent.layout.width / 2 - 2 * INSET)),
    /** A press by a screen reader or a keyboard confirms. A finger or a mouse has to swipe. */
    onClick: ({ nativeEvent }: GestureResponderEvent) => {
      const taps = (nativeEvent as { detail?: number }).detail;
      if (!taps) swipe.confirm();
    },
  };
}

interface Way {
  dx: number;
  dy: number;
}

/** Moves the thumb on its track, and starts the confirmation. Created once for each button. */
function createSwipe(input: RefObject<SwipeInput>, setPhase: (phase: Phase) => void) {
  const position = new Animated.Value(0);
  let travel = 0;
  let progress = 0;
  let locked = false; // from a confirmation's start until it is refused
  let gestureDone = false;
  let mounted = false;
  let start: NativeTouchEvent; // of the finger on the thumb

  const isFree = () => !locked && !input.current.blocked && travel >= MIN_TRAVEL;
  const isFarEnough = ({ dx, dy }: Way) => dx >= CONFIRMING_SHARE * travel && dx > Math.abs(dy);

  /** How far the finger on the thumb has moved. The responder's own `dx` includes other fingers on the screen. */
  const wayOfFinger = ({ nativeEvent: { touches, changedTouches } }: GestureResponderEvent): Way => {
    const finger = [...touches, ...changedTouches].find(({ identifier }) => identifier === start.identifier) ?? start;
    return { dx: finger.pageX - start.pageX, dy: finger.pageY - start.pageY };
  };

  const place = (next: number) => {
    progress = next;
    position.setValue(next * travel);
  };

  async function confirm() {
    if (!isFree()) return;
    locked = true;
    gestureDone = true;
    setPhase('pending');
    place(1);
    const accepted = await isAccepted(input.current.onConfirm);
    if (!mounted) return;
    setPhase(accepted ? 'confirmed' : 'idle');
    if (accepted) return;
    locked = false;
    place(0);
  }

  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponder: isFree,
    onMoveShouldSetPanResponderCapture: (_event, { numberActiveTouches, dx, dy }) =>
      isFree() && numberActiveTouches <= 1 && dx > CLAIM_DISTANCE && dx > Math.abs(dy),
    onPanResponderTerminationRequest: () => false,
    onShouldBlockNativeResponder: () => true,
    onPanResponderGrant: ({ nativeEvent }) => {
      start = nativeEvent.changedTouches[0]; // the hand that holds the phone may touch the screen, too
      if (!isFree()) return;
      gestureDone = false;
      place(0);
    },
    onPanResponderMove: (event) => {
      if (gestureDone || !isFree()) return;
      const way = wayOfFinger(event);
      place(Math.min(1, Math.max(0, way.dx / travel)));
      if (isFarEnough(way)) confirm();
    },
    onPanResponderRelease: (event) => {
      if (gestureDone) return;
      if (isFree() && isFarEnough(wayOfFinger(event))) confirm();
      else if (!locked) place(0);
    },
    onPanResponderTerminate: () => {
      if (!locked) place(0);
    },
  });

  return {
    position,
    panHandlers,
    confirm,
    /** If the track changes its width, the thumb keeps its relative place. */
    fitTrack(newTravel: number) {
      travel = newTravel;
      place(progress);
    },
    watch() {
      mounted = true;
      return () => {
        mounted = false;
      };
    },
  };
}

async function isAccepted(onConfirm: () => unknown): Promise<boolean> {
  try {
    return (await onConfirm()) !== false;
  } catch {
    return false;
  }
}

const INSET = 4;
const MIN_TRAVEL = 44;
const CONFIRMING_SHARE = 0.85;
const CLAIM_DISTANCE = 6;

const styles = StyleSheet.create({
  track: {
    height: 52,
    borderRadius: RADIUS.button + 4,
    backgroundColor: COLORS.primary,
    overflow: 'hidden',
    justifyContent: 'center',
  },
  riderTrack: { borderRadius: 15, backgroundColor: APP_UI.blue },
  faded: { opacity: 0.5 },
  label: {
    marginLeft: '50%',
    paddingHorizontal: 8,
    textAlign: 'center',
    color: COLORS.onPrimary,
    fontSize: 15,
    lineHeight: 18,
    fontWeight: '500',
  },
  riderLabel: { fontSize: 14 },
  thumb: {
    position: 'absolute',
    left: INSET,
    top: INSET,
    width: '50%',
    height: 44,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.onPrimary,
    alignItems: 'center',
    justifyContent: 'center',
    outlineOffset: -6, // inside the thumb, because the blue focus ring would not show on the track
  },
  riderThumb: { borderRadius: 11 },
});
