import type { ReactNode } from 'react';
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { MapSheetFrame } from '@/maps/map/mapSheetFrame';
import { StatusBadge } from '@/rides/display/StatusBadge';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import type { Ride } from '@/rides/record/ride';
import { rideActivityLabel } from '@/rides/schedule/rideStatusTexts';
import { formatUntilScheduled } from '@/rides/schedule/scheduleTexts';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SHADOW, SPACING } from '@/ui/theme/tokens';
import { closeToScreenBelow } from '../screen/leaveRide';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { openTripDetails } from '../screen/openTripDetails';
import type { RidePhase } from '../screen/ridePhase';
import { RideActionControl } from '../steps/RideActionControl';
import { useAutoAccept } from '../steps/useAutoAccept';
import { OfferCard, OfferTerms } from './OfferCard';
import { RideRecordCard } from './RideRecordCard';
import { rideSheetTitle } from './rideSheetTitle';

interface Props {
  opened: OpenedRide;
  ride: Ride;
  phase: RidePhase;
  /** The ride waits behind the one under way. */
  isHeldBehind: boolean;
  frame: MapSheetFrame;
  /** One row with the next step; only an offer is always shown whole. */
  collapsed: boolean;
  onToggle: () => void;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Names the ride's phase, shows what the driver needs in it, and ends with what they can do. */
export function RideSheet({ opened, ride, phase, isHeldBehind, frame, collapsed, onToggle, onLayout }: Props) {
  const insets = useSafeAreaInsets();
  const autoAccept = useAutoAccept();
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const { left, width, bottom, maxHeight, floating } = frame;
  const place = { left, width, bottom, maxHeight, paddingBottom: floating ? SPACING.lg : insets.bottom + SPACING.md };
  const isOffer = phase === 'offer';
  const title = rideSheetTitle(ride, { isRelay, isHeldBehind });
  const badge = isOffer && ride.scheduledAt ? 'Đặt trước' : (rideActivityLabel(ride) ?? undefined);
  const untilPickup =
    ride.status === 'RESERVED' && ride.scheduledAt && formatUntilScheduled(new Date(ride.scheduledAt));

  return (
    <View onLayout={onLayout} style={[styles.sheet, floating && styles.card, place]}>
      {!isOffer && (
        <Pressable
          role="button"
          aria-label={collapsed ? 'Mở rộng' : 'Thu gọn'}
          aria-expanded={!collapsed}
          hitSlop={8}
          onPress={onToggle}
          style={styles.grabber}
        />
      )}
      <Heading opened={opened} ride={ride} title={title} badge={badge} autoAccept={autoAccept}>
        {collapsed && untilPickup && <Text style={APP_TEXT.muted}>{untilPickup}</Text>}
      </Heading>
      {!collapsed && (
        <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
          {isOffer ? <OfferCard ride={ride} /> : <RideRecordCard ride={ride} />}
        </ScrollView>
      )}
      {isOffer && <OfferTerms opened={opened} ride={ride} />}
      {!isHeldBehind && <RideActionControl opened={opened} ride={ride} isRelay={isRelay} autoAccept={autoAccept} />}
      {ride.status === 'CANCELLED' && (
        <Button title="Quay lại" variant="neutral" onPress={() => closeToScreenBelow(opened)} />
      )}
    </View>
  );
}

interface HeadingProps {
  opened: OpenedRide;
  ride: Ride;
  title: string;
  badge?: string;
  autoAccept: boolean;
  /** Below the title. */
  children: ReactNode;
}

function Heading({ opened, ride, title, badge, autoAccept, children }: HeadingProps) {
  return (
    <View style={styles.heading}>
      <View style={styles.titles}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {children}
      </View>
      <StatusBadge status={ride.status} label={badge} />
      <TripDetailsButton onPress={() => openTripDetails(opened, autoAccept)} />
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: {
    ...SHADOW.sheet,
    position: 'absolute',
    gap: SPACING.md,
    paddingTop: SPACING.md,
    paddingHorizontal: SPACING.lg,
    borderTopLeftRadius: 20,
    borderTopRightRadius: 20,
    backgroundColor: COLORS.background,
  },
  card: { borderRadius: 20 },
  grabber: { alignSelf: 'center', width: 40, height: 4, borderRadius: 2, backgroundColor: COLORS.borderStrong },
  heading: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', gap: SPACING.sm },
  titles: { flexGrow: 1, flexShrink: 1 },
  title: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACING.sm },
});
