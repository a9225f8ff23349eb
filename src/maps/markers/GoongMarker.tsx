/*
 * Draws one point of the map as a dot, the user's position, a pickup or drop-off pin, or the
 * caller's own drawing. Pins without such a drawing go to `PinMarker`, which asks `markerLabels`
 * for a frame around pin and address and anchors the marker at the pin's tip inside it. The height
 * of the address is known only after layout, so it is kept in state and the frame is computed
 * again once it has been measured. The other kinds need no frame and are anchored by their middle.
 */
import { type ReactElement, useState } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { MapMarker } from '@/platform/map';
import { DESTINATION_PIN_COLOR, LocationPin, PICKUP_PIN_COLOR } from '@/rides/display/LocationPin';
import { TRIP_ADDRESS_TEXT } from '@/rides/display/TripAddressText';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import {
  interactiveMapLabelFrame,
  type LabelPlace,
  MAP_LABEL_PIN_HEIGHT,
  MAP_LABEL_PIN_WIDTH,
  mapLabelWidth,
} from './markerLabels';

/** A small numbered circle at a marker's upper right, with a short text in a pill below it. */
export interface MarkerBadge {
  number: number;
  /**
   * Without it only the circle is drawn. On a dot or a user's position the tag 'A' also changes
   * the colour of the circle.
   */
  tag?: string;
}

interface Props {
  id: string;
  coordinate: LatLng;
  /**
   * A point without a kind is a dot.
   */
  kind?: 'dot' | 'user' | 'pickup' | 'dropoff';
  color?: string;
  /** The name of the point, for screen readers. */
  title?: string;
  /** Written in the head of a drop-off pin. */
  destinationNumber?: number;
  /** Rotates a dot. */
  heading?: number | null;
  /** The address beside a pin. */
  label?: string;
  /** Makes the label a button. */
  onLabelPress?: () => void;
  /** Where the label stands. `useTripLabels` finds places for several pins so that their labels do not overlap. */
  labelPlace?: LabelPlace;
  badge?: MarkerBadge | null;
  /** A drawing of the caller's own in place of pin, dot and badge. */
  children?: ReactElement;
}

/**
 * Anchors are fractions of the marker's size, counted from its upper left corner, so y = 1 is the
 * bottom edge.
 */
const CENTER = { x: 0.5, y: 0.5 };
const PIN_TIP = { x: 0.5, y: 1 };

export function GoongMarker(props: Props) {
  const { id, coordinate, kind = 'dot', children } = props;
  // With `children` a pin takes the plain way below, where label, label button and badge are not
  // drawn.
  if (!children && kind !== 'dot' && kind !== 'user') return <PinMarker {...props} kind={kind} />;
  // A caller's drawing for a pickup or drop-off still stands with its bottom edge on the
  // coordinate, as a pin does.
  const isPin = kind === 'pickup' || kind === 'dropoff';
  return (
    <MapMarker id={id} at={[coordinate.lng, coordinate.lat]} anchor={isPin ? PIN_TIP : CENTER}>
      {children ?? <Dot {...props} />}
    </MapMarker>
  );
}

/**
 * `heading` turns the plain dot only. The check is for a number and not for truth, because 0 is a
 * heading as well.
 */
function Dot({ kind, color = COLORS.primary, heading, badge }: Props) {
  return (
    <View>
      {kind === 'user' ? (
        <View style={styles.user}>
          <View style={[styles.userRing, { borderColor: color }]} />
          <View style={[styles.userCore, { backgroundColor: color }]} />
        </View>
      ) : (
        <View
          style={[
            styles.dot,
            { backgroundColor: color },
            typeof heading === 'number' && { transform: [{ rotate: `${heading}deg` }] },
          ]}
        />
      )}
      {badge && <Badge {...badge} top={-10} color={badge.tag === 'A' ? COLORS.primaryPressed : COLORS.primary} />}
    </View>
  );
}

const BESIDE_PIN: LabelPlace = { across: 1, level: 'center' };
const FIRST_LABEL_HEIGHT = 38; // two lines, until the label has been measured

/**
 * `title` completes the spoken name of the label's button: with the default and the label "12 Lê
 * Lợi" it reads "Sửa điểm đến: 12 Lê Lợi".
 */
function PinMarker({ kind, label, labelPlace = BESIDE_PIN, ...props }: Props & { kind: 'pickup' | 'dropoff' }) {
  const { id, coordinate, title = 'điểm đến', destinationNumber, onLabelPress, badge } = props;
  const color = props.color ?? (kind === 'pickup' ? PICKUP_PIN_COLOR : DESTINATION_PIN_COLOR);
  // A new height changes the frame and its anchor together, so the tip stays on the coordinate.
  // For a label beside the pin, 38 px give a frame 41 px high with the tip at 24 / 41, and 25 px
  // give 28 px with the tip at 24 / 28.
  const [labelHeight, setLabelHeight] = useState(FIRST_LABEL_HEIGHT);
  // The width is estimated from the text and then forced on the label by its style, so only the
  // height has to be measured.
  const labelWidth = label ? mapLabelWidth(label) : 0;
  const frame = label ? interactiveMapLabelFrame(labelWidth, labelHeight, labelPlace) : PIN_ALONE;
  // The same rectangle as the label drawn below, counted from the corner of the frame; both must
  // change together. An empty label leaves an empty string here, which `|| undefined` turns into
  // no button.
  const button = label &&
    onLabelPress && {
      left: frame.labelLeft,
      top: frame.labelTop,
      width: labelWidth,
      height: labelHeight,
      onPress: onLabelPress,
    };

  return (
    <MapMarker id={id} at={[coordinate.lng, coordinate.lat]} anchor={frame.anchor} button={button || undefined}>
      <View pointerEvents="box-none" style={{ width: frame.width, height: frame.height }}>
        <View pointerEvents="none" style={[styles.pin, { left: frame.pinLeft, top: frame.pinTop }]}>
          <LocationPin kind={kind} color={color} number={kind === 'dropoff' ? destinationNumber : undefined} />
          {badge && (
            <Badge
              {...badge}
              top={-8}
              color={color}
              textColor={kind === 'dropoff' ? COLORS.textStrong : COLORS.onPrimary}
            />
          )}
        </View>
        {label && (
          <Pressable
            role={onLabelPress && 'button'}
            aria-label={onLabelPress && `Sửa ${title}: ${label}`}
            disabled={!onLabelPress}
            onPress={onLabelPress}
            onLayout={({ nativeEvent }) => {
              // Rounded up, so that 46.4 px count as 47 and the frame is not shorter than the
              // label. A height of 0 is ignored and the former one stays. The height does not
              // influence the label's width, so measuring does not go round in circles.
              const height = Math.ceil(nativeEvent.layout.height);
              if (height > 0) setLabelHeight(height);
            }}
            style={[styles.label, { left: frame.labelLeft, top: frame.labelTop, width: labelWidth }]}
          >
            <LabelText>{label}</LabelText>
          </Pressable>
        )}
      </View>
    </MapMarker>
  );
}

/**
 * The frame of a pin without an address. It is exactly the pin's box, so the tip is in the middle
 * of the bottom edge.
 */
const PIN_ALONE = {
  width: MAP_LABEL_PIN_WIDTH,
  height: MAP_LABEL_PIN_HEIGHT,
  pinLeft: 0,
  pinTop: 0,
  labelLeft: 0,
  labelTop: 0,
  anchor: PIN_TIP,
};

/** Two lines at most. The rest is cut off without dots, which would take the space of another word. */
function LabelText({ children }: { children: string }) {
  // The system's font scale enlarges the line height of the text too. Without the factor, two
  // lines at a scale of 1.5 would need three line heights but get only two.
  const { fontScale = 1 } = useWindowDimensions();
  return (
    <View style={{ maxHeight: 2 * TRIP_ADDRESS_TEXT.lineHeight * fontScale, overflow: 'hidden' }}>
      <Text style={styles.labelText}>{children}</Text>
    </View>
  );
}

interface BadgeProps extends MarkerBadge {
  top: number;
  color: string;
  textColor?: string;
}

/**
 * `top` is negative at both callers, which lifts the circle above the upper edge of the dot or
 * pin. Touches pass through the badge.
 */
function Badge({ number, tag, top, color, textColor = COLORS.onPrimary }: BadgeProps) {
  return (
    <View pointerEvents="none" style={[styles.badge, { top }]}>
      <View style={[styles.badgeCircle, { backgroundColor: color }]}>
        <Text style={[styles.badgeNumber, { color: textColor }]}>{number}</Text>
      </View>
      {tag && (
        <View style={styles.badgeTag}>
          <Text style={styles.badgeTagText}>{tag}</Text>
        </View>
      )}
    </View>
  );
}

const circle = (diameter: number) => ({ width: diameter, height: diameter, borderRadius: diameter / 2 });

/**
 * Borders lie inside the given sizes: the dot of 14 px has 10 px within its border, and the core
 * of 22 px has 16.
 */
const styles = StyleSheet.create({
  dot: { ...circle(14), borderWidth: 2, borderColor: COLORS.background },
  user: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  userRing: { ...circle(40), position: 'absolute', borderWidth: 3, opacity: 0.22 },
  userCore: { ...circle(22), borderWidth: 3, borderColor: COLORS.background },
  pin: { position: 'absolute', width: MAP_LABEL_PIN_WIDTH, height: MAP_LABEL_PIN_HEIGHT, alignItems: 'center' },
  label: {
    ...SHADOW.card,
    position: 'absolute',
    minHeight: 25,
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(15,23,42,0.14)',
    borderRadius: 8,
    backgroundColor: 'rgba(255,255,255,0.96)',
  },
  labelText: { ...TRIP_ADDRESS_TEXT, color: COLORS.text },
  badge: { position: 'absolute', right: -6, alignItems: 'center', gap: 2 },
  badgeCircle: {
    minWidth: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderWidth: 2,
    borderColor: COLORS.background,
    borderRadius: 11,
  },
  badgeNumber: { fontSize: 11, lineHeight: 14, fontWeight: '700' },
  badgeTag: {
    minWidth: 18,
    height: 14,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
    borderRadius: 7,
    backgroundColor: COLORS.textStrong,
  },
  badgeTagText: { fontSize: 9, lineHeight: 12, fontWeight: '700', letterSpacing: 0.3, color: COLORS.onPrimary },
});
