import type { DeliveryOrder } from '../model/deliveryRecords';

const MOST_ORDERS = 128;

/** The highest version of each order that the app has taken in: an older copy must not come back. */
export type OrderVersions = Map<string, number>;

export const isOutdated = (versions: OrderVersions, { id, version }: DeliveryOrder): boolean =>
  (versions.get(id) ?? 0) > version;

/** A change elsewhere in the run raises the version of the run alone. */
export const isOlderCopy = (copy: DeliveryOrder, known: DeliveryOrder | null | undefined): boolean =>
  known?.id === copy.id &&
  (copy.version < known.version ||
    (copy.version === known.version && (copy.runVersion ?? 0) < (known.runVersion ?? 0)));

export function rememberVersion(versions: OrderVersions, { id, version }: DeliveryOrder): void {
  if (!versions.has(id) && versions.size >= MOST_ORDERS) {
    const [oldest] = versions.keys();
    versions.delete(oldest);
  }
  versions.set(id, version);
}
