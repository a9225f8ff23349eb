import { searchingSheetHeight } from '../booking/sheetHeights';
import type { SheetLayout } from '../booking/useSheetLayout';

const BAR_GAP = 8; // above and below the top bar
const PANEL_TOP_BAR = 56;
const SHEET_GAP = 16;

/** Where the map lies behind the sheet, or beside the panel, and what covers its edges. */
export function tripMapFrame(sheet: SheetLayout) {
  const { screen, insets, topBarHeight, coveredHeight } = sheet;
  const style = { position: 'absolute', top: 0, right: 0, bottom: 0, left: screen.mapLeft } as const;
  if (screen.sidePanel) {
    return { style, contentInsetTop: insets.top + PANEL_TOP_BAR, contentInsetBottom: insets.bottom + SHEET_GAP };
  }
  const contentInsetTop = insets.top + BAR_GAP + topBarHeight + BAR_GAP;
  return { style, contentInsetTop, contentInsetBottom: coveredHeight + SHEET_GAP };
}

/** During the search for a driver, the map ends above the sheet, with the pickup in its middle. */
export function searchingMapFrame(sheet: SheetLayout) {
  const frame = tripMapFrame(sheet);
  if (sheet.screen.sidePanel) return frame;
  const bottom = searchingSheetHeight(sheet) + sheet.frame.bottom;
  return { style: { ...frame.style, bottom }, contentInsetTop: 0, contentInsetBottom: 0 };
}
