import type { EdgeInsets } from 'react-native-safe-area-context';
import type { ResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { FORM_MAX_WIDTH } from '@/ui/theme/screenLayout';

/** Where the sheet of a map screen goes, in distances from the edges of the screen. */
export interface MapSheetFrame {
  /** A card with a margin instead of a sheet across the whole screen. */
  floating: boolean;
  /** The highest position that the sheet may reach. */
  top: number;
  bottom: number;
  /** The height between `top` and `bottom`. */
  capacity: number;
  width: number;
  left: number;
  maxHeight: number;
}

interface SheetOptions {
  /** Height of the screen's top bar. */
  top: number;
  /** Height of a menu below the sheet. */
  bottom?: number;
  /** The part of the screen that the sheet may cover. */
  heightRatio?: number;
}

type FrameLayout = Pick<
  ResponsiveLayout,
  'height' | 'availableWidth' | 'gutter' | 'sidePanel' | 'fullWidth' | 'panelWidth' | 'panelLeft'
>;

const MARGIN = 12;
const CARD_FROM_WIDTH = 600;
const CARD_MAX_HEIGHT = 540;
const MIN_SHEET_HEIGHT = 80;
const KEPT_AT_TOP = 64;
const LEAST_GAP = 8; // fingers often press this far beside a button

export function mapSheetFrame(layout: FrameLayout, insets: EdgeInsets, options: SheetOptions): MapSheetFrame {
  const { height, availableWidth, gutter, sidePanel } = layout;
  const { top: wantedTop, bottom: wantedBottom = 0, heightRatio = 0.52 } = options;
  const floating = !layout.fullWidth && (sidePanel || availableWidth >= CARD_FROM_WIDTH);

  const restingBottom = floating ? Math.max(insets.bottom, wantedBottom) + MARGIN : wantedBottom;
  const bottom = Math.min(Math.max(0, height - insets.top), restingBottom);
  const top = Math.min(Math.max(insets.top, wantedTop) + MARGIN, Math.max(0, height - bottom));
  const capacity = Math.max(0, height - top - bottom);
  const frame = { floating, top, bottom, capacity };

  if (sidePanel) return { ...frame, width: layout.panelWidth, left: layout.panelLeft, maxHeight: capacity };
  const maxHeight = Math.min(capacity, Math.round(height * heightRatio));
  if (!floating) return { ...frame, width: availableWidth, left: insets.left, maxHeight };
  const width = Math.min(FORM_MAX_WIDTH, Math.max(0, availableWidth - 2 * gutter));
  const left = insets.left + (availableWidth - width) / 2;
  return { ...frame, width, left, maxHeight: Math.min(maxHeight, CARD_MAX_HEIGHT) };
}

/** Whether the map's buttons fit between the top bar and the sheet. If not, they would lie on the sheet. */
export const hasRoomAboveSheet = (
  layout: Pick<ResponsiveLayout, 'height' | 'sidePanel'>,
  insets: EdgeInsets,
  sheetHeight: number,
  controlHeight: number,
): boolean =>
  layout.sidePanel || mapSheetOverlayBottom(layout, insets, sheetHeight, controlHeight) >= sheetHeight + LEAST_GAP;

/** How high the map's buttons stand: just above the sheet, but never up in the top bar. */
export function mapSheetOverlayBottom(
  layout: Pick<ResponsiveLayout, 'height' | 'sidePanel'>,
  insets: EdgeInsets,
  sheetHeight: number,
  controlHeight: number,
  gap = 12,
): number {
  const lowest = insets.bottom + gap;
  if (layout.sidePanel) return lowest;
  const highest = layout.height - insets.top - controlHeight - KEPT_AT_TOP;
  return Math.max(lowest, Math.min(Math.max(sheetHeight, MIN_SHEET_HEIGHT) + gap, highest));
}
