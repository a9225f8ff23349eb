import { extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { currentDeliveryRunOrder, openRunOrders } from '../model/deliveryStops';
import { deliveryCodService } from './codService';
import { deliveryService } from './deliveryService';
import type { DeliveryState } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';

const MOST_PASSES = 2;
const NEXT_REFRESH_MS = 1_000;

type Put = (fields: Partial<DeliveryState>) => void;

interface Refresh {
  requests: AbortController;
  /** Settles when it ends. */
  done: Promise<void>;
  /** During the present pass somebody has asked for news, */
  isAsked: boolean;
  /** or an order was taken in that the answer may not know yet. */
  isOvertaken: boolean;
}

/**
 * Reads the account's parcels anew, in one refresh at a time. What happens meanwhile leads to a second pass; what happens
 * during that one leads to another refresh soon after, or a driver could be left without their next step.
 */
export function createRefresh(versions: OrderVersions, put: Put) {
  let running: Refresh | null = null;
  let next: ReturnType<typeof setTimeout> | undefined;

  function start(role: UserRole): Promise<void> {
    if (running) {
      running.isAsked = true;
      return running.done;
    }
    clearTimeout(next);
    running = { requests: new AbortController(), done: Promise.resolve(), isAsked: false, isOvertaken: false };
    running.done = run(running, role);
    return running.done;
  }

  async function run(refresh: Refresh, role: UserRole): Promise<void> {
    put({ refreshing: true });
    let isOlder = false;
    for (let pass = 1; pass <= MOST_PASSES; pass += 1) {
      refresh.isAsked = false;
      refresh.isOvertaken = false;
      isOlder = await readOnce(refresh, role);
      if (running !== refresh) return; // the store was emptied
      if (!isOlder && !refresh.isAsked && !refresh.isOvertaken) break;
    }
    running = null;
    const isBehind = refresh.isAsked || refresh.isOvertaken;
    if (isBehind) next = setTimeout(start, NEXT_REFRESH_MS, role);
    else if (isOlder) put({ error: 'Chuyến giao vừa thay đổi. Vui lòng tải lại.' });
    put({ refreshing: false });
  }

  /** Answers whether the server spoke of an older order than the app has seen already; then the work stays as it was. */
  async function readOnce(refresh: Refresh, role: UserRole): Promise<boolean> {
    const isCurrent = () => running === refresh;
    try {
      const { signal } = refresh.requests;
      const capabilities = await deliveryService.capabilities(signal);
      if (!isCurrent()) return false;
      const { ready, cod } = capabilities;
      put({ ...capabilities, supportReady: ready && (capabilities.supportReady ?? cod?.ready ?? false), error: null });
      if (!ready) {
        put({ ...NO_WORK, loaded: true });
        return false;
      }

      const { driverState, codDriverState, ...work } = await readWork(role, cod?.ready ?? false, signal);
      if (!isCurrent()) return false;
      put({ driverState, codDriverState });
      const orders = work.run?.orders ?? (work.active ? [work.active] : []);
      const isOlder = orders.some((order) => isOutdated(versions, order));
      if (isOlder || refresh.isOvertaken) return isOlder;
      for (const order of orders) rememberVersion(versions, order);
      put({ ...work, loaded: true });
    } catch (error) {
      if (isCurrent()) put({ error: extractFormError(error, 'Chưa tải được giao hàng.') });
    }
    return false;
  }

  return {
    start,
    /** The answer of a refresh under way may be older than the order that was just taken in. */
    overtake() {
      if (running) running.isOvertaken = true;
    },
    stop() {
      clearTimeout(next);
      running?.requests.abort();
      running = null;
    },
  };
}

type Work = Pick<DeliveryState, 'active' | 'run' | 'driverState' | 'codDriverState'>;
const NO_WORK: Work = { active: null, run: null, driverState: null, codDriverState: null };

async function readWork(role: UserRole, hasCod: boolean, signal: AbortSignal): Promise<Work> {
  if (role === 'rider') return { ...NO_WORK, active: await deliveryService.open(signal) };
  const [run, driverState, codDriverState] = await Promise.all([
    deliveryService.driverRun(signal),
    deliveryService.driverState(signal),
    hasCod ? deliveryCodService.driverState(signal) : null,
  ]);
  return { run, driverState, codDriverState, active: currentDeliveryRunOrder(run) ?? openRunOrders(run)[0] ?? null };
}
