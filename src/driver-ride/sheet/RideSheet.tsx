import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { MapSheetFrame } from '@/maps/map/mapSheetFrame';
import { StatusBadge } from '@/rides/display/StatusBadge';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import type { Ride, Time } from '@/rides/record/ride';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { rideActivityLabel } from '@/rides/schedule/rideStatusTexts';
import { formatUntilScheduled } from '@/rides/schedule/scheduleTexts';
import { TripRouteProgress } from '@/rides/tripSheet/TripRouteProgress';
import { Button } from '@/ui/controls/Button';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS, SHADOW, SPACING } from '@/ui/theme/tokens';
import { useRideGuide } from '../map/RideGuide';
import { closeToScreenBelow } from '../screen/leaveRide';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { openTripDetails } from '../screen/openTripDetails';
import type { RidePhase } from '../screen/ridePhase';
import { CancellationWait } from '../steps/CancellationWait';
import { RideActionControl } from '../steps/RideActionControl';
import { useAutoAccept } from '../steps/useAutoAccept';
import { OfferCard, OfferTerms } from './OfferCard';
import { RideRecordCard } from './RideRecordCard';
import { RunningRideCard } from './RunningRideCard';
import { rideSheetTitle } from './rideSheetTitle';

interface Props {
  opened: OpenedRide;
  ride: Ride;
  phase: RidePhase;
  /** The ride comes after the one under way. */
  isHeldBehind: boolean;
  frame: MapSheetFrame;
  /** Shows only one row, with the next step. */
  collapsed: boolean;
  /** Without it, the sheet cannot be collapsed. */
  onToggle?: () => void;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Names the ride's phase, shows what the driver needs in it, and ends with what they can do. */
export function RideSheet({ opened, ride, phase, isHeldBehind, frame, collapsed, onToggle, onLayout }: Props) {
  const place = useSheetPlace(frame, collapsed);
  const autoAccept = useAutoAccept();
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const isOffer = phase === 'offer';
  const isRecord = phase === 'reserved' || phase === 'over';
  const isTaken = phase === 'over' && ride.driverId && isOpenRideStatus(ride.status); // by another driver
  const isTrip = ride.status === 'ON_RIDE' && !isRecord;
  const badge = isOffer && ride.scheduledAt ? 'Đặt trước' : (rideActivityLabel(ride) ?? undefined);

  return (
    <View onLayout={onLayout} style={[styles.sheet, isTrip && styles.belowTimeLeft, place]}>
      {isTrip && <TimeLeft />}
      {onToggle && (
        <Pressable
          role="button"
          aria-label={collapsed ? 'Mở rộng' : 'Thu gọn'}
          aria-expanded={!collapsed}
          hitSlop={8}
          onPress={onToggle}
          style={styles.grabber}
        >
          <View style={styles.bar} />
        </Pressable>
      )}
      <View style={styles.heading}>
        <View style={styles.titles}>
          <Text role="heading" maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.title}>
            {isTaken ? 'Đã có tài xế nhận' : rideSheetTitle(ride, { isRelay, isHeldBehind })}
          </Text>
          {collapsed && phase === 'reserved' && ride.scheduledAt && <UntilPickup scheduledAt={ride.scheduledAt} />}
        </View>
        {(isOffer || isRecord) && !isTaken && <StatusBadge status={ride.status} label={badge} />}
        <TripDetailsButton onPress={() => openTripDetails(opened, autoAccept)} />
      </View>
      {!collapsed && (
        <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
          {isOffer && <OfferCard ride={ride} />}
          {isRecord && <RideRecordCard ride={ride} phase={phase} />}
          {!isOffer && !isRecord && <RunningRideCard opened={opened} ride={ride} />}
        </ScrollView>
      )}
      {isOffer && <OfferTerms opened={opened} ride={ride} />}
      <CancellationWait opened={opened} />
      {!isHeldBehind && phase !== 'over' && (
        <RideActionControl opened={opened} ride={ride} isRelay={isRelay} autoAccept={autoAccept} />
      )}
      {phase === 'over' && ride.status !== 'COMPLETED' && (
        <Button title="Quay lại" variant="neutral" onPress={() => closeToScreenBelow(opened)} />
      )}
    </View>
  );
}

/** The time until the pickup of a reservation, while the sheet is collapsed. */
function UntilPickup({ scheduledAt }: { scheduledAt: Time }) {
  useCountdownTick(true);
  return <Text style={APP_TEXT.muted}>{formatUntilScheduled(new Date(scheduledAt))}</Text>;
}

/** A component of its own, so that a new position draws nothing else of the sheet again. */
function TimeLeft() {
  const { minutesLeft, kmLeft } = useRideGuide();
  return (
    <View pointerEvents="none" style={styles.timeLeft}>
      <TripRouteProgress role="driver" presentation="modern" etaMin={minutesLeft} remainingDistanceKm={kmLeft} />
    </View>
  );
}

/** How far the sheet reaches under a menu below it. */
const UNDER_MENU = 12;

function useSheetPlace(frame: MapSheetFrame, collapsed: boolean): ViewStyle {
  const { floating, left, width, top, bottom, maxHeight } = frame;
  const insets = useSafeAreaInsets();
  const { sidePanel } = useResponsiveLayout();
  const place = { left, width, bottom, maxHeight };
  if (floating) {
    const isPinned = sidePanel && !collapsed;
    return { ...place, top: isPinned ? top : undefined, borderRadius: CORNER, paddingBottom: SPACING.lg };
  }
  if (bottom === 0) return { ...place, paddingBottom: insets.bottom + SPACING.md };
  return { ...place, bottom: bottom - UNDER_MENU, paddingBottom: UNDER_MENU + SPACING.md };
}

const CORNER = 20;

const styles = StyleSheet.create({
  sheet: {
    ...SHADOW.sheet,
    position: 'absolute',
    gap: SPACING.md,
    paddingTop: SPACING.md,
    paddingHorizontal: SPACING.lg,
    borderTopLeftRadius: CORNER,
    borderTopRightRadius: CORNER,
    backgroundColor: COLORS.background,
  },
  belowTimeLeft: { paddingTop: SPACING.xxl },
  timeLeft: { position: 'absolute', top: -17, left: SPACING.lg, right: SPACING.lg }, // half over the map
  // As wide as the sheet, so that a thumb finds it. The margins keep bar and heading where they would be without it.
  grabber: {
    height: 24,
    marginVertical: -10,
    marginHorizontal: -SPACING.lg,
    alignItems: 'center',
    justifyContent: 'center',
  },
  bar: { width: 40, height: 4, borderRadius: 2, backgroundColor: COLORS.borderStrong },
  heading: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', gap: SPACING.sm },
  titles: { flexGrow: 1, flexShrink: 1 },
  title: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
  scroll: { flexGrow: 1, flexShrink: 1 },
  content: { gap: SPACING.sm },
});
