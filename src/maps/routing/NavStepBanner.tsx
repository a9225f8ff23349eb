/*
 * Draws the card that lies over the map while a driver follows a route: a row with the maneuver's
 * icon, the distance and the buttons, and the instruction below it. No state is kept here, so the
 * parent decides when a turn appears, whether the voice is muted and what closing means. The
 * guidance is turned into an icon name and a finished distance text before it reaches the memoised
 * parts, which therefore compare plain strings.
 */
import { memo } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewProps, type ViewStyle } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SHADOW, SPACING } from '@/ui/theme/tokens';
import { formatNavDistanceM, maneuverIconName, type NavGuidance } from './navGuidance';

interface Props {
  /** The turn to announce. Without one, only the buttons are shown. */
  guidance: NavGuidance | null;
  /**
   * Picks the icon, colour and label of the voice switch. The label names what a press will do, so
   * it offers to turn the voice on while this is true.
   */
  voiceMuted: boolean;
  /** Without this there is no voice switch. */
  onToggleVoice?: () => void;
  onClose: () => void;
  style?: StyleProp<ViewStyle>;
  onLayout?: ViewProps['onLayout'];
}

/** The next turn, floating over the map. */
export function NavStepBanner({ guidance, voiceMuted, onToggleVoice, onClose, style, onLayout }: Props) {
  // The outer view spans the whole width; `box-none` lets touches beside the card reach what lies
  // beneath, while the buttons still receive theirs. `style` comes last, so the caller can
  // override the placement.
  return (
    <View pointerEvents="box-none" style={[styles.place, style]} onLayout={onLayout}>
      <View style={[styles.card, !guidance && styles.buttonsOnly]}>
        <View style={styles.row}>
          {guidance && (
            <TurnDistance icon={maneuverIconName(guidance.maneuver)} text={formatNavDistanceM(guidance.distanceM)} />
          )}
          {onToggleVoice && (
            <BannerButton
              icon={voiceMuted ? 'volume-mute' : 'volume-high'}
              color={voiceMuted ? COLORS.muted : COLORS.text}
              label={voiceMuted ? 'Bật đọc chỉ đường' : 'Tắt đọc chỉ đường'}
              hitSlop={8}
              onPress={onToggleVoice}
            />
          )}
          <BannerButton icon="close" color={COLORS.text} label="Thoát dẫn đường" hitSlop={4} onPress={onClose} />
        </View>
        {guidance && <Instruction text={guidance.instruction} />}
      </View>
    </View>
  );
}

/** Memoised, because positions come faster than the text changes. */
const TurnDistance = memo(({ icon, text }: { icon: IconName; text: string }) => (
  <>
    <View style={styles.maneuver}>
      <AppIcon name={icon} size={26} color={COLORS.primaryDark} />
    </View>
    <Text numberOfLines={2} style={[styles.distance, !/^\d/.test(text) && styles.inWords]}>
      {text}
    </Text>
  </>
));

/**
 * Kept apart from the distance, so an update that changes only the metres leaves this text
 * unrendered.
 */
const Instruction = memo(({ text }: { text: string }) => (
  <Text numberOfLines={2} style={styles.instruction}>
    {text}
  </Text>
));

interface BannerButtonProps {
  icon: IconName;
  color: string;
  /**
   * Read out by screen readers, since the button itself shows nothing but an icon.
   */
  label: string;
  /**
   * Widens the touch area beyond the drawn 40 by 40: a value of 8 asks for 56 by 56, and 4 for 48
   * by 48.
   */
  hitSlop: number;
  onPress: () => void;
}

const BannerButton = ({ icon, color, label, hitSlop, onPress }: BannerButtonProps) => (
  <Pressable role="button" aria-label={label} hitSlop={hitSlop} onPress={onPress} style={styles.button}>
    <AppIcon name={icon} size={24} color={color} />
  </Pressable>
);

/**
 * `flex: 1` on the distance pushes the buttons to the right edge. A text that does not begin with
 * a digit gets the smaller `inWords` size: at 120 m "120 m" is drawn at 26, at 9 m "Ngay phía
 * trước" at 20.
 */
const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    zIndex: 10,
    paddingTop: SPACING.sm,
    paddingHorizontal: SPACING.lg,
  },
  card: { ...APP_SURFACE.card, ...SHADOW.sheet, padding: SPACING.md, gap: SPACING.sm },
  buttonsOnly: { alignSelf: 'flex-end', padding: SPACING.xs },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  maneuver: {
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: APP_UI.blueSoft,
  },
  // Read at arm's length, in the sun and in a moment: larger and darker than the texts of a page.
  distance: {
    ...ACCOUNT_TYPOGRAPHY.numeric,
    ...APP_TEXT.heading,
    flex: 1,
    marginLeft: SPACING.sm,
    fontSize: 26,
    lineHeight: 34,
    fontWeight: '700',
  },
  inWords: { fontSize: 20, lineHeight: 24 },
  instruction: { ...APP_TEXT.muted, fontSize: 19, lineHeight: 25, fontWeight: '600', color: APP_UI.ink },
  button: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
});
