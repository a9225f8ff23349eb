import { create } from 'zustand';
import type { StoreAccess } from '@/core/storeAccess';
import { blankDraft, type DeliveryDraft } from '../model/deliveryDraft';
import type { DeliveryDriverLocation, DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { openRunOrders } from '../model/deliveryStops';
import { type DeliveryState, type DriverPosition, emptyDeliveryState, type SentBooking } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';
import { createRefresh } from './refreshDelivery';

const operationsOf = (store: StoreAccess<DeliveryState>) => {
  const { set, get } = store;
  const versions: OrderVersions = new Map();
  const refresh = createRefresh(versions, store);

  return {
    patchDraft: (fields: Partial<DeliveryDraft>) => set({ draft: { ...get().draft, ...fields } }),
    resetDraft: () => set({ draft: blankDraft(), sent: null }),
    noteSent: (sent: SentBooking | null) => set({ sent }),

    /** Takes an order that was just received, for example as the answer to a command. An older copy is ignored. */
    acceptOrder(order: DeliveryOrder) {
      if (isOutdated(versions, order)) return;
      rememberVersion(versions, order);
      refresh.noteTakenIn(order.id);
      set(withOrder(get(), order));
    },

    /** The driver of the active order has moved. */
    moveDriver(position: DriverPosition) {
      const { active, driverPosition } = get();
      if (active?.id !== position.deliveryId) return;
      const known = newestLocation(active, driverPosition);
      if (!known || isLater(position, known)) set({ driverPosition: position });
    },

    /** Reads everything again. Never rejects: if it fails, `error` says why. */
    refresh: refresh.start,

    /** Forgets everything about the account. */
    clear() {
      refresh.stop();
      versions.clear();
      set(emptyDeliveryState());
    },
  };
};

/** What both apps know of parcels: those under way, and what the account may do. */
export const useDeliveryStore = create<DeliveryState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...emptyDeliveryState(),
  ...operationsOf({ set, get }),
}));

function withOrder({ active, run }: DeliveryState, order: DeliveryOrder): Partial<DeliveryState> {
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
