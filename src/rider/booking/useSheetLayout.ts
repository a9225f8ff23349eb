import { useMemo, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { type EdgeInsets, useSafeAreaInsets } from 'react-native-safe-area-context';
import { type MapSheetFrame, mapSheetFrame } from '@/maps/map/mapSheetFrame';
import { type ResponsiveLayout, useResponsiveLayout } from '@/ui/theme/responsiveLayout';

/** How the booking screen shares its height between top bar, map and sheet. */
export interface SheetLayout {
  screen: ResponsiveLayout & { fontScale: number };
  insets: EdgeInsets;
  frame: MapSheetFrame;
  /** As last drawn, by the form or by the sheet of a ride. */
  topBarHeight: number;
  onTopBarLayout(event: LayoutChangeEvent): void;
  /** What the sheet covers of the map, from the lower edge of the screen. */
  coveredHeight: number;
  onSheetLayout(event: LayoutChangeEvent): void;
  /** The rider has pulled the sheet up. */
  expanded: boolean;
  setExpanded(expanded: boolean): void;
}

const USUAL_TOP_BAR_HEIGHT = 92;

/** `subject`: the ride on the sheet, if any. The sheet of another ride is not pulled up at first. */
export function useSheetLayout(subject = 'draft'): SheetLayout {
  const screen = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  const [topBarHeight, setTopBarHeight] = useState(USUAL_TOP_BAR_HEIGHT);
  const [sheetHeight, setSheetHeight] = useState<number>();
  const [expandedSubject, setExpandedSubject] = useState<string | null>(null);

  return useMemo(() => {
    const frame = mapSheetFrame(screen, insets, {
      top: insets.top + topBarHeight + 12,
      heightRatio: screen.compactHeight ? 0.76 : 0.58,
    });
    return {
      screen,
      insets,
      frame,
      topBarHeight,
      onTopBarLayout: takeHeight(setTopBarHeight),
      coveredHeight: (sheetHeight ?? frame.maxHeight) + (screen.sidePanel ? 0 : frame.bottom),
      onSheetLayout: takeHeight(setSheetHeight),
      expanded: expandedSubject === subject,
      setExpanded: (expanded) => setExpandedSubject(expanded ? subject : null),
    };
  }, [screen, insets, topBarHeight, sheetHeight, expandedSubject, subject]);
}

const takeHeight =
  (set: (height: number) => void) =>
  ({ nativeEvent }: LayoutChangeEvent) => {
    const height = Math.round(nativeEvent.layout.height);
    if (height > 0) set(height);
  };
