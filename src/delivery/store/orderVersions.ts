import type { DeliveryOrder } from '../model/deliveryRecords';

const MOST_ORDERS = 128;

type Versions = Pick<DeliveryOrder, 'version' | 'runVersion'>;

/** The newest version of each order that the app has received. Older copies are ignored. */
export type OrderVersions = Map<string, Versions>;

/** A change of another order in the run raises only the version of the run. */
export const isOlderCopy = (copy: Versions, known: Versions): boolean =>
  copy.version === known.version ? (copy.runVersion ?? 0) < (known.runVersion ?? 0) : copy.version < known.version;

export function isOutdated(versions: OrderVersions, order: DeliveryOrder): boolean {
  const known = versions.get(order.id);
  return known !== undefined && isOlderCopy(order, known);
}

export function rememberVersion(versions: OrderVersions, { id, version, runVersion }: DeliveryOrder): void {
  if (!versions.has(id) && versions.size >= MOST_ORDERS) {
    const [oldest] = versions.keys();
    versions.delete(oldest);
  }
  versions.set(id, { version, runVersion });
}
