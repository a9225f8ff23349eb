import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import type { StoreAccess } from '@/core/storeAccess';
import { appState } from '@/platform/appState';
import type { DeliveryCapabilities, DeliveryRun } from '../model/deliveryRecords';
import { currentDeliveryRunOrder, openRunOrders } from '../model/deliveryStops';
import { deliveryCodService } from './codService';
import { deliveryService } from './deliveryService';
import type { DeliveryState } from './deliveryState';
import { isOutdated, type OrderVersions, rememberVersion } from './orderVersions';

const MOST_PASSES = 2;
const NEXT_REFRESH_MS = 1_000;
/** How long after a failure of the server the next refresh starts. */
export const RETRY_AFTER_FAILURE_MS = 10_000;

interface Pass {
  requests: AbortController;
  /** The run or the open order has been read. Only the other requests are still running. */
  isWorkRead: boolean;
  /** `start` was called during this pass. */
  isCalledAgain: boolean;
  /** Orders that the store took in during this pass. Its answers may not have them yet. */
  takenIn: Set<string>;
}
const newPass = (): Pass => ({
  requests: new AbortController(),
  isWorkRead: false,
  isCalledAgain: false,
  takenIn: new Set(),
});

/** A refresh, with the state of its current pass. */
interface Refresh extends Pass {
  /** Resolves when the refresh has ended. */
  done: Promise<void>;
}

/** `outdated`: the server sent an older order than the app already has. `unavailable`: a retry may succeed. */
type Outcome = 'read' | 'outdated' | 'unavailable' | 'refused';
const WORST_FIRST: Outcome[] = ['outdated', 'unavailable', 'refused'];

/**
 * Reads the account's parcels again, in one refresh at a time. If something changes during the first pass, a second one
 * follows. If something changes during the second pass, or if the server fails, another refresh starts soon after: a
 * driver must not be left without their next step.
 */
export function createRefresh(versions: OrderVersions, { get, set }: StoreAccess<DeliveryState>) {
  let running: Refresh | null = null;
  let next: ReturnType<typeof setTimeout> | undefined;

  function start(role: UserRole): Promise<void> {
    if (running) {
      running.isCalledAgain = true;
      skipOtherReads(running);
      return running.done;
    }
    clearTimeout(next);
    running = { ...newPass(), done: Promise.resolve() };
    running.done = run(running, role);
    return running.done;
  }

  /**
   * Call this when another pass is needed. If this one has read the run or the open order already, its other requests are
   * aborted: the next pass must not wait for their retries.
   */
  function skipOtherReads({ isWorkRead, requests }: Refresh): void {
    if (isWorkRead) requests.abort();
  }

  async function run(refresh: Refresh, role: UserRole): Promise<void> {
    set({ refreshing: true });
    let outcome: Outcome = 'read';
    for (let pass = 1; pass <= MOST_PASSES; pass += 1) {
      Object.assign(refresh, newPass());
      outcome = await readOnce(refresh, role);
      if (running !== refresh) return; // the store was emptied
      if (outcome !== 'outdated' && !refresh.isCalledAgain && refresh.takenIn.size === 0) break;
    }
    running = null;
    if (refresh.isCalledAgain || refresh.takenIn.size > 0) startIn(NEXT_REFRESH_MS, role);
    else if (outcome === 'unavailable') startIn(RETRY_AFTER_FAILURE_MS, role);
    else if (outcome === 'outdated') set({ error: 'Chuyến giao vừa thay đổi. Vui lòng tải lại.' });
    set({ refreshing: false, ...(outcome === 'read' && { error: null }) });
  }

  function startIn(ms: number, role: UserRole): void {
    next = setTimeout(() => {
      if (appState() === 'active') void start(role); // if not, the store is refreshed on the return to the app
    }, ms);
  }

  /** Each request counts by itself, so that a driver sees their next step even if other requests fail. */
  async function readOnce(refresh: Refresh, role: UserRole): Promise<Outcome> {
    const { signal } = refresh.requests;
    const read = async <Answer>(request: Promise<Answer>, takeIn: (answer: Answer) => Outcome): Promise<Outcome> => {
      try {
        const answer = await request;
        return signal.aborted ? 'read' : takeIn(answer);
      } catch (error) {
        if (signal.aborted) return 'read';
        set({ error: extractFormError(error, 'Chưa tải được giao hàng.') });
        return isOutcomeUnknown(error) ? 'unavailable' : 'refused';
      }
    };

    const outcome = await read(deliveryService.capabilities(signal), takeCapabilities);
    const { ready, cod } = get();
    if (signal.aborted || !ready) return outcome;
    const outcomes = await Promise.all(
      role === 'rider'
        ? [read(deliveryService.open(signal), (active) => takeWork(refresh, { active, run: null }))]
        : [
            read(deliveryService.driverRun(signal), (run) => takeWork(refresh, { active: presentOrder(run), run })),
            read(deliveryService.driverState(signal), (driverState) => take({ driverState })),
            cod?.ready
              ? read(deliveryCodService.driverState(signal), (codDriverState) => take({ codDriverState }))
              : take({ codDriverState: null }),
          ],
    );
    return WORST_FIRST.find((worst) => worst === outcome || outcomes.includes(worst)) ?? 'read';
  }

  function take(fields: Partial<DeliveryState>): Outcome {
    set(fields);
    return 'read';
  }

  function takeCapabilities(capabilities: DeliveryCapabilities): Outcome {
    const { ready, cod } = capabilities;
    const supportReady = ready && (capabilities.supportReady ?? cod?.ready ?? false);
    return take({ ...capabilities, supportReady, ...(!ready && { ...NO_WORK, loaded: true }) });
  }

  /** Takes the run or the open order, unless the app has a newer copy. */
  function takeWork(refresh: Refresh, work: Pick<DeliveryState, 'active' | 'run'>): Outcome {
    refresh.isWorkRead = true;
    const orders = work.run?.orders ?? (work.active ? [work.active] : []);
    if (orders.some((order) => isOutdated(versions, order))) return 'outdated';
    // A driver waits for their next step. So if the answer has all orders that were taken in during the pass, it is
    // shown before the second pass.
    const knowsAll = [...refresh.takenIn].every((taken) => orders.some(({ id }) => id === taken));
    if (!knowsAll) return 'read';
    for (const order of orders) rememberVersion(versions, order);
    return take({ ...work, loaded: true });
  }

  return {
    start,
    /** Call this when the store takes in an order: the answers of a running refresh may be older. */
    noteTakenIn(orderId: string) {
      if (!running) return;
      running.takenIn.add(orderId);
      skipOtherReads(running);
    },
    stop() {
      clearTimeout(next);
      running?.requests.abort();
      running = null;
    },
  };
}

const NO_WORK = { active: null, run: null, driverState: null, codDriverState: null };

const presentOrder = (run: DeliveryRun | null) => currentDeliveryRunOrder(run) ?? openRunOrders(run)[0] ?? null;
