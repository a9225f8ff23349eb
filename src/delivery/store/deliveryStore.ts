import { create } from 'zustand';
import type { UserRole } from '@/core/config/appVariant';
import { blankDraft, type DeliveryDraft } from '../model/deliveryDraft';
import type { DeliveryDriverLocation, DeliveryOrder, DeliveryRun } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { openRunOrders } from '../model/deliveryStops';
import { type DeliveryState, type DriverPosition, emptyDeliveryState, type SentBooking } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';
import { createRefresh } from './refreshDelivery';

interface DeliveryOperations {
  patchDraft(fields: Partial<DeliveryDraft>): void;
  resetDraft(): void;
  noteSent(sent: SentBooking | null): void;
  /** Takes an order that was just received, for example as the answer to a command. An older copy is ignored. */
  acceptOrder(order: DeliveryOrder): void;
  /** The driver of the active order has moved. */
  moveDriver(position: DriverPosition): void;
  /** Reads everything again. Never rejects: if it fails, `error` says why. */
  refresh(role: UserRole): Promise<void>;
  /** Forgets everything about the account. */
  clear(): void;
}

/** What both apps know of parcels: those under way, and what the account may do. */
export const useDeliveryStore = create<DeliveryState & DeliveryOperations>()((set, get) => {
  const versions: OrderVersions = new Map();
  const refresh = createRefresh(versions, get, set);

  return {
    ...emptyDeliveryState(),
    patchDraft: (fields) => set(({ draft }) => ({ draft: { ...draft, ...fields } })),
    resetDraft: () => set({ draft: blankDraft(), sent: null }),
    noteSent: (sent) => set({ sent }),

    acceptOrder(order) {
      if (isOutdated(versions, order)) return;
      rememberVersion(versions, order);
      refresh.noteTakenIn(order.id);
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
      set(emptyDeliveryState());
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

/**
 * The last known position of this order's driver. Only the marker should use it, because it changes every few seconds.
 */
export const useDriverLocation = (order: DeliveryOrder): DeliveryDriverLocation | null =>
  useDeliveryStore(({ driverPosition }) => newestLocation(order, driverPosition));

function newestLocation({ id, driverLocation }: DeliveryOrder, position: DriverPosition | null) {
  if (position?.deliveryId !== id) return driverLocation;
  return driverLocation && isLater(driverLocation, position) ? driverLocation : position;
}

/** A time that cannot be read is earlier than any other. */
const isLater = (next: DeliveryDriverLocation, known: DeliveryDriverLocation): boolean =>
  Date.parse(next.observedAt) > (Date.parse(known.observedAt) || 0);
