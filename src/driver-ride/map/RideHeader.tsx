import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { RideProximityNotice } from '@/rides/display/RideProximityNotice';
import { nearbyRideProximityTarget } from '@/rides/record/proximityTarget';
import type { Ride } from '@/rides/record/ride';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { SCREEN_HEADER_GUTTER } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { useRideGuide, useRideNavigation } from './RideGuide';

interface Props {
  ride: Ride;
  backLabel: string;
  onBack: () => void;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Floats over the map: the way back, and a notice when the next point is near. */
export function RideHeader({ ride, backLabel, onBack, onLayout }: Props) {
  const insets = useSafeAreaInsets();
  const { sidePanel, panelLeft, panelWidth } = useResponsiveLayout();
  const place = sidePanel
    ? { left: panelLeft, width: panelWidth }
    : { left: insets.left + SCREEN_HEADER_GUTTER, right: insets.right + SCREEN_HEADER_GUTTER };
  return (
    <View pointerEvents="box-none" onLayout={onLayout} style={[styles.header, { top: insets.top + 8 }, place]}>
      <BookingTopBar presentation="rider" showBrand={false} backLabel={backLabel} onBack={onBack} />
      <NearPoint ride={ride} />
    </View>
  );
}

/** Not for a driver who is guided turn by turn, because the guidance says it. */
function NearPoint({ ride }: { ride: Ride }) {
  const { isNavigable, mode } = useRideNavigation();
  const { position } = useRideGuide();
  const target = isNavigable && !mode ? nearbyRideProximityTarget(ride, position, isSimulatorRuntime()) : null;
  return target && <RideProximityNotice title={target.title} kind={target.kind} />;
}

const styles = StyleSheet.create({ header: { position: 'absolute', alignItems: 'flex-start', gap: SPACING.sm } });
