import { useCallback, useMemo, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { HOME_HEADER_CONTENT_HEIGHT } from '@/ui/headers/headerAppearance';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { IS_IPAD } from '@/ui/theme/screenLayout';
import { driverDashboardLayout } from '../panels/driverDashboardLayout';

export type HomeLayout = ReturnType<typeof useHomeLayout>;

const GAP = 12;

/** Where map, sheet, buttons and menu of the home go, and what they cover of each other. */
export function useHomeLayout() {
  const layout = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  const [topBarHeight, setTopBarHeight] = useState(insets.top + HOME_HEADER_CONTENT_HEIGHT);
  const [sheetHeight, setSheetHeight] = useState(240);
  const [controlHeight, setControlHeight] = useState(48);
  const places = useMemo(
    () => driverDashboardLayout(layout, insets, topBarHeight, IS_IPAD, controlHeight),
    [layout, insets, topBarHeight, controlHeight],
  );
  const { mapLayout, frame } = places;
  /** The upper edge of the sheet, from the bottom of the screen. */
  const sheetTop = sheetHeight + frame.bottom;

  return {
    places,
    sheetTop,
    /** What top bar and sheet cover of the map. */
    insetTop: topBarHeight + 8,
    insetBottom: mapLayout.sidePanel ? insets.bottom + GAP : sheetTop + GAP,
    measureTopBar: useCallback((event: LayoutChangeEvent) => takeHeight(event, setTopBarHeight), []),
    measureSheet: useCallback((event: LayoutChangeEvent) => takeHeight(event, setSheetHeight), []),
    /** Only an iPad's sheet makes room for the buttons. */
    onControlHeightChange: IS_IPAD ? setControlHeight : undefined,
  };
}

/** Browsers report the height 0 for covered screens. */
function takeHeight({ nativeEvent }: LayoutChangeEvent, set: (height: number) => void) {
  const height = Math.round(nativeEvent.layout.height);
  if (height > 0) set(height);
}
