import type { CodDriverState } from '../model/codRecords';
import { blankDraft, type DeliveryDraft } from '../model/deliveryDraft';
import type {
  DeliveryCapabilities,
  DeliveryDriverLocation,
  DeliveryDriverState,
  DeliveryOrder,
  DeliveryRun,
} from '../model/deliveryRecords';

export interface DeliveryState extends DeliveryCapabilities {
  supportReady: boolean;
  /** The rider's open order; of a driver the one of the present stop, else the first open one of the run. */
  active: DeliveryOrder | null;
  /** The driver's. */
  run: DeliveryRun | null;
  driverState: DeliveryDriverState | null;
  codDriverState: CodDriverState | null;
  /** The newest position that came by itself. It stands beside the order, which is not drawn anew for it. */
  driverPosition: DriverPosition | null;
  loaded: boolean;
  refreshing: boolean;
  /** Of the last refresh. */
  error: string | null;
  /** The parcel that the rider is about to book. */
  draft: DeliveryDraft;
  /** The last booking that was sent, until its outcome is certain. */
  sent: SentBooking | null;
}

export interface SentBooking {
  /** The same booking keeps the key. */
  booking: string;
  key: string;
  /** As it was then: whatever the rider changes makes another object. */
  draft: DeliveryDraft;
}

export interface DriverPosition extends DeliveryDriverLocation {
  deliveryId: string;
}

/** Before anything was read, and after a sign-out. */
export const nothingKnown = (): DeliveryState => ({
  ready: false,
  available: false,
  maxWeightKg: null,
  levels: [],
  cod: null,
  supportReady: false,
  active: null,
  run: null,
  driverState: null,
  codDriverState: null,
  driverPosition: null,
  loaded: false,
  refreshing: false,
  error: null,
  draft: blankDraft(),
  sent: null,
});
