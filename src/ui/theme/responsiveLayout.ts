import { useMemo } from 'react';
import { useWindowDimensions } from 'react-native';
import { type EdgeInsets, useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { CONTENT_MAX_WIDTH, FORM_MAX_WIDTH, IS_IPAD, MODAL_MAX_WIDTH } from './screenLayout';

/** What fits where on a screen of a given size. */
export interface ResponsiveLayout {
  width: number;
  height: number;
  /** The frame without its safe-area insets. */
  availableWidth: number;
  availableHeight: number;
  landscape: boolean;
  /** Side margin of panels and modals. */
  gutter: number;
  /** Map screens show their sheet as a panel at the left, and the map's controls start at `mapLeft`. */
  sidePanel: boolean;
  fullWidth: boolean;
  panelWidth: number;
  panelLeft: number;
  mapLeft: number;
  contentWidth: number;
  formWidth: number;
  modalWidth: number;
  modalMaxHeight: number;
  drawerWidth: number;
  /** Too low for the usual arrangement of sheets, pickers and drawers. */
  compactHeight: boolean;
}

const NO_INSETS: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

export function responsiveLayout(
  width: number,
  height: number,
  insets: EdgeInsets = NO_INSETS,
  fullWidth = false,
): ResponsiveLayout {
  const availableWidth = Math.max(0, width - insets.left - insets.right);
  const availableHeight = Math.max(0, height - insets.top - insets.bottom);
  const landscape = width > height;
  const gutter = availableWidth >= 600 ? 24 : 16;
  const sidePanel = !fullWidth && availableWidth >= 700 && (landscape || availableWidth >= 1100);
  const panelWidth = Math.min(420, Math.max(320, Math.round(availableWidth * 0.36)));
  const panelLeft = insets.left + gutter;

  return {
    width,
    height,
    availableWidth,
    availableHeight,
    landscape,
    gutter,
    sidePanel,
    fullWidth,
    panelWidth,
    panelLeft,
    mapLeft: sidePanel ? panelLeft + panelWidth + gutter : 0,
    contentWidth: fullWidth ? availableWidth : Math.min(CONTENT_MAX_WIDTH, availableWidth),
    formWidth: fullWidth ? availableWidth : Math.min(FORM_MAX_WIDTH, availableWidth),
    modalWidth: Math.min(MODAL_MAX_WIDTH, Math.max(0, availableWidth - 2 * gutter)),
    modalMaxHeight: Math.max(0, availableHeight - 2 * gutter),
    drawerWidth: fullWidth ? width : Math.min(380, availableWidth),
    compactHeight: availableHeight < 500,
  };
}

/** The layout of the nearest safe-area root, with the system's text scale. */
export function useResponsiveLayout(): ResponsiveLayout & { fontScale: number } {
  const { width, height } = useSafeAreaFrame();
  const { top, right, bottom, left } = useSafeAreaInsets();
  const { fontScale = 1 } = useWindowDimensions();
  return useMemo(
    () => ({ ...responsiveLayout(width, height, { top, right, bottom, left }, IS_IPAD), fontScale }),
    [width, height, top, right, bottom, left, fontScale],
  );
}
