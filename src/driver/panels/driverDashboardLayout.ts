import type { EdgeInsets } from 'react-native-safe-area-context';
import { type MapSheetFrame, mapSheetFrame } from '@/maps/map/mapSheetFrame';
import type { ResponsiveLayout } from '@/ui/theme/responsiveLayout';

export interface DriverDashboardLayout {
  /** The sheet is a panel across the bottom of a tablet. */
  grouped: boolean;
  drawerWidth: number;
  /** The layout by which the map and the sheet are placed. */
  mapLayout: ResponsiveLayout;
  /** The frame of the sheet. */
  frame: MapSheetFrame;
}

const TABLET_WIDTH = 600;
const CONTROL_HEIGHT = 48;
const CONTROL_GAP = 12;

/** Where menu, map and sheet of the driver's home go. `top` is the height of its header bar. */
export function driverDashboardLayout(
  layout: ResponsiveLayout,
  insets: EdgeInsets,
  top: number,
  isIpad: boolean,
  controlHeight = CONTROL_HEIGHT,
): DriverDashboardLayout {
  const isWide = layout.availableWidth >= TABLET_WIDTH;
  const drawerWidth = isIpad || !isWide ? layout.width : layout.drawerWidth;
  if (!isIpad || !isWide) {
    return { grouped: false, drawerWidth, mapLayout: layout, frame: mapSheetFrame(layout, insets, { top }) };
  }

  const mapLayout = { ...layout, sidePanel: false, mapLeft: 0 };
  const frame = mapSheetFrame(mapLayout, insets, { top });
  const capacity = Math.max(0, layout.height - frame.top);
  const besideControls = Math.max(0, capacity - Math.max(CONTROL_HEIGHT, controlHeight) - CONTROL_GAP);
  const maxHeight = Math.min(besideControls, layout.compactHeight ? 240 : 420);
  const bottomPanel = { floating: false, width: layout.width, left: 0, bottom: 0, capacity, maxHeight };
  return { grouped: true, drawerWidth, mapLayout, frame: { ...frame, ...bottomPanel } };
}
