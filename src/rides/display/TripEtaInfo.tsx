/*
 * Turns minutes until arrival or a scheduled time into a box of two lines, or into one line if
 * compact. The variant picks the helper, and both helpers return the same three texts, so the
 * drawing code is shared. As the texts depend on the clock, a tick redraws them while they are
 * shown.
 */
import { StyleSheet, Text, View } from 'react-native';
import { withWholeUnits } from '@/core/text/lineBreaks';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import type { Time } from '../record/ride';
import {
  formatEstimatedArrivalLabel,
  formatScheduledArrivalLabel,
  formatUntilScheduled,
} from '../schedule/scheduleTexts';
import { useCountdownTick } from './useCountdownTick';

type Props = { compact?: boolean } & (
  | { variant: 'route'; etaMin: number; target?: 'pickup' | 'destination' }
  | { variant: 'scheduled'; scheduledAt: Date | Time }
);

/** Shows when the vehicle arrives, or the pickup time of a scheduled ride. */
export function TripEtaInfo(props: Props) {
  // An estimate of 0, below 0 or NaN hides the component.
  const isShown = props.variant === 'scheduled' || props.etaMin > 0;
  // Has to stay above the early return, since React needs the same hooks in each render. The flag
  // stops the timer while nothing is shown.
  useCountdownTick(isShown);
  if (!isShown) return null;

  const { label, remaining, inOneLine } = props.variant === 'route' ? arrival(props) : pickup(props);
  if (props.compact) return <Text style={styles.line}>{withWholeUnits(inOneLine)}</Text>;
  return (
    <View style={styles.box}>
      <Text style={styles.label}>{label}</Text>
      <Text style={styles.remaining}>{remaining}</Text>
    </View>
  );
}

/**
 * The label gets the unrounded minutes: at 08:00, 4.6 gives 08:04 in the label but ~5 in the
 * remaining time.
 */
function arrival({ etaMin, target }: Extract<Props, { variant: 'route' }>) {
  const label = formatEstimatedArrivalLabel(etaMin, target);
  const minutes = Math.round(etaMin);
  return { label, remaining: `~${minutes} phút nữa`, inOneLine: `${label} (~${minutes} phút)` };
}

function pickup({ scheduledAt }: Extract<Props, { variant: 'scheduled' }>) {
  const date = new Date(scheduledAt);
  const label = formatScheduledArrivalLabel(date);
  const remaining = formatUntilScheduled(date);
  return { label, remaining, inOneLine: `${label} · ${remaining}` };
}

const styles = StyleSheet.create({
  line: { fontSize: FONT_SIZE.small, lineHeight: 19, color: COLORS.text },
  box: {
    gap: 2,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: RADIUS.badge,
    backgroundColor: COLORS.primaryLight,
  },
  label: { fontSize: FONT_SIZE.body, lineHeight: 20, fontWeight: FONT_WEIGHT.semibold, color: COLORS.textStrong },
  remaining: { fontSize: FONT_SIZE.small, lineHeight: 19, color: COLORS.muted },
});
