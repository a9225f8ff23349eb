import { createSerialQueue } from '@/core/clock/serialQueue';
import { storage } from '@/platform/storage';
import type { Ride } from '@/rides/record/ride';

const KEY = 'driver_waiting_customer_popups_v1';
const MAX_ARRIVALS = 40;

const KINDS = ['no-show', 'courtesy'] as const; // the second one is found only in old records
export type WaitingCustomerPopupKind = (typeof KINDS)[number];

/** The popups that the driver has seen during one arrival. */
interface ShownPopups {
  key: string;
  shown: WaitingCustomerPopupKind[];
  updatedAt: number;
}

const inTurn = createSerialQueue();

/** Identifies the arrival at which the driver is waiting now: a ride can have several. */
export function waitingCustomerSessionKey(ride: Pick<Ride, 'id' | 'status' | 'arrivedAt'> | null): string | null {
  return ride?.status === 'ARRIVED' && ride.arrivedAt ? `${ride.id}:${ride.arrivedAt}` : null;
}

/** What was shown during this arrival, also before a restart of the app. Fails if the phone cannot read it. */
export async function loadWaitingCustomerPopups(key: string): Promise<Set<WaitingCustomerPopupKind>> {
  const arrivals = await inTurn(read);
  return new Set(arrivals.find((arrival) => arrival.key === key)?.shown);
}

/** Fails when it could not be stored. */
export function rememberWaitingCustomerPopup(key: string, kind: WaitingCustomerPopupKind): Promise<void> {
  return inTurn(async () => {
    const arrivals = await read();
    const known = arrivals.find((arrival) => arrival.key === key)?.shown ?? [];
    const newest: ShownPopups = { key, shown: [...new Set([...known, kind])], updatedAt: Date.now() };
    const others = arrivals.filter((arrival) => arrival.key !== key);
    const list = JSON.stringify([newest, ...others].slice(0, MAX_ARRIVALS));
    await storage.set(KEY, list);
  });
}

async function read(): Promise<ShownPopups[]> {
  const text = await storage.get(KEY);
  try {
    const list: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(list) ? list.flatMap(readArrival) : [];
  } catch {
    return [];
  }
}

function readArrival(record: Partial<Record<keyof ShownPopups, unknown>> | null): ShownPopups[] {
  const { key, shown, updatedAt } = record ?? {};
  if (typeof key !== 'string' || typeof updatedAt !== 'number') return [];
  const kinds = Array.isArray(shown) ? shown.filter((kind) => KINDS.includes(kind)) : [];
  return [{ key, shown: [...new Set(kinds)], updatedAt }];
}
