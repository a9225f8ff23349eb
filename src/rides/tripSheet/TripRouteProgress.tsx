/*
 * Draws a pill with the arrival and the remaining distance of a running ride. Each part becomes an
 * empty string if its number is unusable; the pill then shows the other part alone, or nothing if
 * both are empty. Touches pass through it to what lies below.
 */
import { StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { formatDistance } from '@/core/text/format';
import { withWholeUnits } from '@/core/text/lineBreaks';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS, SHADOW } from '@/ui/theme/tokens';
import { useCountdownTick } from '../display/useCountdownTick';
import { formatEstimatedArrivalLabel } from '../schedule/scheduleTexts';
import type { TripPresentation } from './TripPaymentRow';

interface Props {
  role: UserRole;
  /** Null while it is not known. */
  etaMin: number | null;
  /**
   * 0 is a valid distance and is shown; null, negative and non-finite values leave the distance
   * out.
   */
  remainingDistanceKm: number | null;
  presentation?: TripPresentation;
}

/** Shown over the map: when a running ride arrives, and how far it still is. Large text takes a second line. */
export function TripRouteProgress({ role, etaMin, remainingDistanceKm, presentation }: Props) {
  const arrival = etaMin !== null && Number.isFinite(etaMin) && etaMin > 0 ? arrivalText(role, etaMin) : '';
  const distance =
    remainingDistanceKm !== null && remainingDistanceKm >= 0 && Number.isFinite(remainingDistanceKm)
      ? withWholeUnits(formatDistance(remainingDistanceKm, 1))
      : '';
  useCountdownTick(role === 'rider' && arrival !== ''); // riders read a time of arrival, drivers only the minutes left
  // This return has to stay below the hook, because React needs the same hooks on every render.
  if (!arrival && !distance) return null;

  return (
    <View testID="trip-route-progress" pointerEvents="none" style={styles.pill}>
      <Text
        numberOfLines={2}
        adjustsFontSizeToFit
        minimumFontScale={0.85}
        maxFontSizeMultiplier={1.5}
        style={styles.text}
      >
        {arrival}
        {arrival && distance && ' ~\u00a0'}
        <Text style={presentation && styles.distance}>{distance}</Text>
      </Text>
    </View>
  );
}

/**
 * Expects a finite `etaMin` above 0. For riders, the words for "today" are cut from the end, while
 * a later day stays. For drivers, 0.4 rounds to 0 and is raised to 1, so the text never says 0
 * minutes.
 */
const arrivalText = (role: UserRole, etaMin: number) =>
  role === 'rider'
    ? formatEstimatedArrivalLabel(etaMin).replace(/ hôm nay$/, '')
    : `Còn ${Math.max(1, Math.round(etaMin))} phút`;

const styles = StyleSheet.create({
  pill: {
    ...SHADOW.card,
    alignSelf: 'center',
    maxWidth: '100%',
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.background,
  },
  text: { fontSize: FONT_SIZE.small, lineHeight: 19, textAlign: 'center', color: COLORS.text },
  distance: { fontWeight: FONT_WEIGHT.semibold, color: COLORS.primary },
});
