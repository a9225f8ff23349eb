import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { SCREEN_HEADER_GUTTER } from '@/ui/theme/screenLayout';

interface Props {
  backLabel: string;
  onBack: () => void;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Floats over the map. */
export function RideHeader({ backLabel, onBack, onLayout }: Props) {
  const insets = useSafeAreaInsets();
  const { sidePanel, panelLeft } = useResponsiveLayout();
  const left = sidePanel ? panelLeft : insets.left + SCREEN_HEADER_GUTTER;
  return (
    <View onLayout={onLayout} style={[styles.header, { top: insets.top + 8, left }]}>
      <BookingTopBar presentation="rider" showBrand={false} backLabel={backLabel} onBack={onBack} />
    </View>
  );
}

const styles = StyleSheet.create({ header: { position: 'absolute' } });
