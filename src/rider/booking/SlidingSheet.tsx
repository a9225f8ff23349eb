import { type ReactNode, useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { COLORS, SHADOW, SPACING } from '@/ui/theme/tokens';
import type { SheetHeights } from './sheetHeights';
import type { SheetLayout } from './useSheetLayout';

interface SlidingSheetProps {
  sheet: SheetLayout;
  heights: SheetHeights;
  /** Without it the sheet cannot be pulled up. A side panel never has one. */
  handle?: boolean;
  /** Drawn above the handle. */
  above?: ReactNode;
  children: ReactNode;
}

/** The sheet over the lower part of the map, or the panel beside it. It keeps clear of the system's bar below. */
export function SlidingSheet({ sheet, heights, handle = true, above, children }: SlidingSheetProps) {
  const { frame, screen, insets } = sheet;
  return (
    <View
      onLayout={sheet.onSheetLayout}
      style={[
        styles.sheet,
        { left: frame.left, width: frame.width, bottom: frame.bottom },
        frame.floating ? styles.card : { paddingBottom: insets.bottom },
        handle && screen.sidePanel && styles.panel,
        heights,
      ]}
    >
      {above}
      {handle && !screen.sidePanel && <Handle expanded={sheet.expanded} onChange={sheet.setExpanded} />}
      {children}
    </View>
  );
}

const TAP_WITHIN = 6;
const PULLED_AFTER = 40;

interface HandleProps {
  expanded: boolean;
  onChange(expanded: boolean): void;
}

/** Changes the height of the sheet when it is pulled up or down, or tapped. */
function Handle({ expanded, onChange }: HandleProps) {
  const startY = useRef(0);
  const release = ({ nativeEvent }: GestureResponderEvent) => {
    const pulled = startY.current - nativeEvent.pageY;
    if (Math.abs(pulled) > PULLED_AFTER) onChange(pulled > 0);
    else if (Math.abs(pulled) <= TAP_WITHIN) onChange(!expanded);
  };
  return (
    <View
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={({ nativeEvent }) => {
        startY.current = nativeEvent.pageY;
      }}
      onResponderRelease={release}
      accessible
      role="button"
      aria-label={expanded ? 'Vuốt xuống để thu nhỏ' : 'Vuốt lên để xem thêm'}
      accessibilityActions={[{ name: 'activate' }]}
      onAccessibilityAction={() => onChange(!expanded)}
      style={styles.handle}
    >
      <SheetGrabber />
    </View>
  );
}

/** The bar at the top of a sheet, also of one that cannot be pulled. */
export const SheetGrabber = () => <View style={styles.grabber} />;

const styles = StyleSheet.create({
  sheet: {
    ...SHADOW.sheet,
    position: 'absolute',
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
    backgroundColor: COLORS.background,
  },
  card: { borderRadius: 22 },
  panel: { paddingTop: SPACING.lg }, // in place of the handle
  handle: { height: 24, justifyContent: 'center' },
  grabber: { alignSelf: 'center', width: 40, height: 4, borderRadius: 2, backgroundColor: COLORS.borderStrong },
});
