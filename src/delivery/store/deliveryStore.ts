import { create } from 'zustand';
import type { UserRole } from '@/core/config/appVariant';
import { blankDraft, type DeliveryDraft } from '../model/deliveryDraft';
import type { DeliveryDriverLocation, DeliveryOrder, DeliveryRun } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { openRunOrders } from '../model/deliveryStops';
import { type DeliveryState, type DriverPosition, nothingKnown, type SentBooking } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';
import { createRefresh } from './refreshDelivery';

interface DeliveryOperations {
  patchDraft(fields: Partial<DeliveryDraft>): void;
  resetDraft(): void;
  noteSent(sent: SentBooking | null): void;
  /** For whoever has just received an order: a command's answer, say. An older copy than the one in hand is ignored. */
  acceptOrder(order: DeliveryOrder): void;
  /** The driver of the active order has moved. */
  moveDriver(position: DriverPosition): void;
  /** Reads everything anew, and never fails: the state tells the outcome. */
  refresh(role: UserRole): Promise<void>;
  /** Forgets the account. */
  clear(): void;
}

/** What both apps know of parcels: those under way, and what the account may do. */
export const useDeliveryStore = create<DeliveryState & DeliveryOperations>()((set, get) => {
  const versions: OrderVersions = new Map();
  const refresh = createRefresh(versions, get, set);

  return {
    ...nothingKnown(),
    patchDraft: (fields) => set(({ draft }) => ({ draft: { ...draft, ...fields } })),
    resetDraft: () => set({ draft: blankDraft(), sent: null }),
    noteSent: (sent) => set({ sent }),

    acceptOrder(order) {
      if (isOutdated(versions, order)) return;
      rememberVersion(versions, order);
      refresh.overtake(order.id);
      set(({ active, run }) => withOrder(active, run, order));
    },

    moveDriver(position) {
      const { active, driverPosition } = get();
      if (active?.id !== position.deliveryId) return;
      const known = newestLocation(active, driverPosition);
      if (!known || isLater(position, known)) set({ driverPosition: position });
    },

    refresh: refresh.start,

    clear() {
      refresh.stop();
      versions.clear();
      set(nothingKnown());
    },
  };
});

function withOrder(active: DeliveryOrder | null, run: DeliveryRun | null, order: DeliveryOrder) {
  const isActive = active?.id === order.id;
  const isOpen = deliveryIsOpen(order.status);
  if (!run) return { active: isOpen ? order : isActive ? null : active };

  const orders = run.orders.map((known) => (known.id === order.id ? order : known));
  const updated = { ...run, orders };
  if (!isActive) return { run: updated };
  return { run: updated, active: isOpen ? order : (openRunOrders(updated)[0] ?? null) };
}

// --- where the driver is ---

/** Where the driver of this order was last seen. For the marker alone: it changes every few seconds. */
export const useDriverLocation = (order: DeliveryOrder): DeliveryDriverLocation | null =>
  useDeliveryStore(({ driverPosition }) => newestLocation(order, driverPosition));

function newestLocation({ id, driverLocation }: DeliveryOrder, position: DriverPosition | null) {
  if (position?.deliveryId !== id) return driverLocation;
  return driverLocation && isLater(driverLocation, position) ? driverLocation : position;
}

/** A time that cannot be read is earlier than any other. */
const isLater = (next: DeliveryDriverLocation, known: DeliveryDriverLocation): boolean =>
  Date.parse(next.observedAt) > (Date.parse(known.observedAt) || 0);
