/*
 * Draws the title line of a ride's card, and a coloured status pill for the rider. The heading
 * takes its badge and action as finished elements, so it needs no ride itself, and lets title and
 * status wrap when they do not fit side by side. The pill takes its colours and its text from the
 * ride through two separate lookups, each with its own fallback, so an unlisted status still gets
 * a readable badge.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { STATUS_META } from '@/rides/display/StatusBadge';
import type { Ride, RideStatus } from '@/rides/record/ride';
import { rideActivityLabel } from '@/rides/schedule/rideStatusTexts';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { detailsStyles } from './detailsStyles';

interface Props {
  isCompleted: boolean;
  /** The status of the ride, at the other end of the line. */
  badge: ReactNode;
  /**
   * When given, the block of badge and action grows to fill its line, with the two pushed to
   * opposite ends.
   */
  action?: ReactNode;
}

/** The heading of the card with the data of a ride. */
export const TripHeading = ({ isCompleted, badge, action }: Props) => (
  <View style={styles.heading}>
    <View style={styles.titles}>
      {isCompleted && (
        <View style={styles.completed}>
          <AppIcon name="checkmark-circle" size={16} color={APP_UI.green} />
          <Text style={[detailsStyles.eyebrow, styles.completedText]}>CHUYẾN ĐÃ HOÀN THÀNH</Text>
        </View>
      )}
      <Text role="heading" aria-level={2} style={APP_TEXT.heading}>
        Thông tin chuyến
      </Text>
    </View>
    <View style={[styles.state, Boolean(action) && styles.wholeLine]}>
      {badge}
      {action}
    </View>
  </View>
);

/** The status of a ride, in the colours of the rider's pages. */
export function RiderTripStatusBadge({ ride }: { ride: Ride }) {
  // A status without an entry in TONES turns green: COMPLETED does, while CANCELLED is red.
  const { color, backgroundColor } = TONES[ride.status] ?? GREEN;
  // The activity text for the rider wins, then the general label of the status, then a dash, so
  // the pill is not left without text.
  const label = rideActivityLabel(ride, 'rider') ?? STATUS_META[ride.status]?.label ?? '—';
  return <Text style={[styles.badge, { color, backgroundColor }]}>● {label}</Text>;
}

const AMBER = { color: APP_UI.amber, backgroundColor: APP_UI.amberSoft };
const GREEN = { color: APP_UI.green, backgroundColor: APP_UI.greenSoft };
const RED = { color: COLORS.danger, backgroundColor: COLORS.dangerBg };
/**
 * Partial, because statuses may be missing here; the lookup must therefore keep its fallback.
 */
const TONES: Partial<Record<RideStatus, typeof AMBER | typeof RED>> = {
  RESERVED: AMBER,
  SEARCHING: AMBER,
  ARRIVED: AMBER,
  CANCELLED: RED,
};

const styles = StyleSheet.create({
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  titles: { flexGrow: 1, flexShrink: 1 },
  completed: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  completedText: { flexShrink: 1, color: APP_UI.green },
  state: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  wholeLine: { flexGrow: 1, justifyContent: 'space-between' }, // if there is no room beside the title
  badge: {
    paddingHorizontal: 10,
    paddingVertical: SPACING.xs,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    fontSize: FONT_SIZE.caption,
    lineHeight: 18,
    fontWeight: FONT_WEIGHT.medium,
  },
});
