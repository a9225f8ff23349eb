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
  /** Riders: the open order. Drivers: the order of the current stop, or else the first open order of the run. */
  active: DeliveryOrder | null;
  /** The driver's run. */
  run: DeliveryRun | null;
  driverState: DeliveryDriverState | null;
  codDriverState: CodDriverState | null;
  /**
   * The latest position from an event. It is kept apart from the order, so that a new position does not render the
   * order again.
   */
  driverPosition: DriverPosition | null;
  loaded: boolean;
  refreshing: boolean;
  /** Why the last refresh has failed. */
  error: string | null;
  /** The parcel that the rider is about to book. */
  draft: DeliveryDraft;
  /** The last booking that was sent, until its outcome is certain. */
  sent: SentBooking | null;
}

export interface SentBooking {
  /** The request as JSON. If the same request is sent again, it keeps its key. */
  booking: string;
  key: string;
  /** The draft that was sent. Each change by the rider creates another object. */
  draft: DeliveryDraft;
}

export interface DriverPosition extends DeliveryDriverLocation {
  deliveryId: string;
}

/** The state before anything was read, and after a sign-out. */
export const emptyDeliveryState = (): DeliveryState => ({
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
