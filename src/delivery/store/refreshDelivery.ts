import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { appState } from '@/platform/appState';
import { currentDeliveryRunOrder, openRunOrders } from '../model/deliveryStops';
import { deliveryCodService } from './codService';
import { deliveryService } from './deliveryService';
import type { DeliveryState } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';

const MOST_PASSES = 2;
const NEXT_REFRESH_MS = 1_000;
/** So long after trouble of the server it is asked once more. */
export const AFTER_TROUBLE_MS = 10_000;

type Put = (fields: Partial<DeliveryState>) => void;

interface Refresh {
  requests: AbortController;
  /** Settles when it ends. */
  done: Promise<void>;
  /** During the present pass somebody has asked for news, */
  isAsked: boolean;
  /** or these orders were taken in, which the answer may not know yet. */
  overtakenBy: Set<string>;
}

/** `older`: the server spoke of an older order than the app has seen already. `trouble`: it may answer another time. */
type Outcome = 'read' | 'older' | 'trouble' | 'refused';

/**
 * Reads the account's parcels anew, in one refresh at a time. What happens meanwhile leads to a second pass. What happens
 * during that one leads to another refresh soon after, and so does trouble of the server: a driver would be left without
 * their next step.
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
    running = { requests: new AbortController(), done: Promise.resolve(), isAsked: false, overtakenBy: new Set() };
    running.done = run(running, role);
    return running.done;
  }

  async function run(refresh: Refresh, role: UserRole): Promise<void> {
    put({ refreshing: true });
    let outcome: Outcome = 'read';
    for (let pass = 1; pass <= MOST_PASSES; pass += 1) {
      refresh.isAsked = false;
      refresh.overtakenBy.clear();
      outcome = await readOnce(refresh, role);
      if (running !== refresh) return; // the store was emptied
      if (outcome !== 'older' && !refresh.isAsked && refresh.overtakenBy.size === 0) break;
    }
    running = null;
    if (refresh.isAsked || refresh.overtakenBy.size > 0) startIn(NEXT_REFRESH_MS, role);
    else if (outcome === 'trouble') startIn(AFTER_TROUBLE_MS, role);
    else if (outcome === 'older') put({ error: 'Chuyến giao vừa thay đổi. Vui lòng tải lại.' });
    put({ refreshing: false });
  }

  function startIn(ms: number, role: UserRole): void {
    next = setTimeout(() => {
      if (appState() === 'active') void start(role); // otherwise the return to the app does it
    }, ms);
  }

  /** Only a full answer that is no older changes the work. */
  async function readOnce(refresh: Refresh, role: UserRole): Promise<Outcome> {
    const isCurrent = () => running === refresh;
    try {
      const { signal } = refresh.requests;
      const capabilities = await deliveryService.capabilities(signal);
      if (!isCurrent()) return 'read';
      const { ready, cod } = capabilities;
      put({ ...capabilities, supportReady: ready && (capabilities.supportReady ?? cod?.ready ?? false), error: null });
      if (!ready) {
        put({ ...NO_WORK, loaded: true });
        return 'read';
      }

      const { driverState, codDriverState, ...work } = await readWork(role, cod?.ready ?? false, signal);
      if (!isCurrent()) return 'read';
      put({ driverState, codDriverState });
      const orders = work.run?.orders ?? (work.active ? [work.active] : []);
      if (orders.some((order) => isOutdated(versions, order))) return 'older';
      // A driver waits for their next step: an answer that knows all that was taken in is shown before the second pass.
      const knowsAll = [...refresh.overtakenBy].every((taken) => orders.some(({ id }) => id === taken));
      if (!knowsAll) return 'read';
      for (const order of orders) rememberVersion(versions, order);
      put({ ...work, loaded: true });
      return 'read';
    } catch (error) {
      if (isCurrent()) put({ error: extractFormError(error, 'Chưa tải được giao hàng.') });
      return isOutcomeUnknown(error) ? 'trouble' : 'refused';
    }
  }

  return {
    start,
    /** The answer of a refresh under way may be older than the order that was just taken in. */
    overtake(orderId: string) {
      running?.overtakenBy.add(orderId);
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
