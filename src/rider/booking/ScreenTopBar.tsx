import { StyleSheet, View } from 'react-native';
import { BookingTopBar } from '@/ui/headers/BookingTopBar';
import type { SheetLayout } from './useSheetLayout';

interface ScreenTopBarProps {
  sheet: SheetLayout;
  backLabel: string;
  disabled?: boolean;
  onBack(): void;
}

/** The back button over the map. */
export function ScreenTopBar({ sheet, backLabel, disabled, onBack }: ScreenTopBarProps) {
  const { insets, screen, onTopBarLayout } = sheet;
  const left = screen.sidePanel ? screen.panelLeft : insets.left + 16;
  return (
    <View onLayout={onTopBarLayout} style={[styles.bar, { top: insets.top + 8, left }]}>
      <BookingTopBar
        presentation="rider"
        showBrand={false}
        backLabel={backLabel}
        backDisabled={disabled}
        onBack={onBack}
      />
    </View>
  );
}

const styles = StyleSheet.create({ bar: { position: 'absolute' } });
