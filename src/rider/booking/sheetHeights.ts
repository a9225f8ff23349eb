import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus, isRiderPaymentReady } from '@/rides/record/rideStatus';
import type { SheetLayout } from './useSheetLayout';

export interface SheetHeights {
  /** If missing, the sheet is as high as its content, up to `maxHeight`. */
  height?: number;
  maxHeight: number;
}

type Room = Pick<SheetLayout, 'screen' | 'frame'>;

const ROW_HEIGHT = 82;
export const ROW_GAP = 8;
const FOOTER_HEIGHT = 182;
const PASSENGER_ROW_HEIGHT = 38;

/** The height of this many rows of the vehicle list. */
export const vehicleListViewportHeight = (rows: number): number =>
  8 + ROW_HEIGHT * rows + ROW_GAP * Math.max(rows - 1, 0);

interface BookingSheet {
  vehicleCount: number;
  isCar: boolean;
  expanded: boolean;
}

/**
 * The height of the sheet with the vehicles. `listMaxHeight` limits their list; it is null if list and footer scroll
 * together.
 */
export function bookingSheetHeights(
  { screen, frame, insets }: Room & Pick<SheetLayout, 'insets'>,
  { vehicleCount, isCar, expanded }: BookingSheet,
): SheetHeights & { listMaxHeight: number | null } {
  const { sidePanel, compactHeight, fontScale } = screen;
  const footer = FOOTER_HEIGHT + (isCar ? PASSENGER_ROW_HEIGHT : 0) + (frame.floating ? 0 : insets.bottom);
  const scrollsAsOne = compactHeight || frame.floating || fontScale > 1.2;
  const rows = expanded ? Math.min(Math.max(vehicleCount, 1), 5) : 3;
  const limit = expanded ? pulledUpHeight({ screen, frame }) : frame.maxHeight;
  const maxHeight = sidePanel ? frame.maxHeight : Math.min(limit, vehicleListViewportHeight(rows) + footer);

  const roomForList = sidePanel
    ? Math.max(80, maxHeight - footer)
    : Math.max(60, Math.min(maxHeight - footer, vehicleListViewportHeight(expanded ? 5 : 3)));
  return {
    ...(sidePanel && { height: maxHeight }),
    maxHeight,
    listMaxHeight: scrollsAsOne ? null : roomForList,
  };
}

/** Pulled up, the sheet may cover more of the map than usual, but not the back button. */
const pulledUpHeight = ({ screen, frame }: Room): number =>
  frame.floating ? frame.maxHeight : Math.min(screen.height * 0.9, frame.capacity);

type SheetRide = Pick<Ride, 'status' | 'paymentMethod' | 'paymentSummaryReadyAt'>;

/** The height of the sheet for a ride. Pulled up, the sheet shows more without scrolling. */
export function tripSheetHeights(room: Room & Pick<SheetLayout, 'expanded'>, ride: SheetRide): SheetHeights {
  const { maxHeight } = room.frame;
  if (room.screen.sidePanel) return { height: maxHeight, maxHeight };
  if (ride.status === 'SEARCHING') {
    const height = searchingSheetHeight(room);
    return { height, maxHeight: height };
  }
  if (room.expanded) return { maxHeight: pulledUpHeight(room) };
  const paysByTransfer = isRiderPaymentReady(ride) && ride.paymentMethod === 'BANK_TRANSFER';
  if (!isDriverActiveStatus(ride.status) || paysByTransfer) return { maxHeight };
  return { maxHeight: Math.min(maxHeight, Math.round(room.screen.height * 0.52)) };
}

/**
 * During the search for a driver, the map ends above the sheet. So the sheet has a fixed height, which does not depend
 * on its content.
 */
export function searchingSheetHeight({ screen, frame }: Room): number {
  if (screen.sidePanel) return frame.maxHeight;
  return Math.min(frame.maxHeight, Math.max(300 * screen.fontScale, Math.round(screen.height * 0.26)));
}
