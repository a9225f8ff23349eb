import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { appState } from '@/platform/appState';
import type { DeliveryCapabilities, DeliveryRun } from '../model/deliveryRecords';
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

interface Pass {
  requests: AbortController;
  /** It has the run or the open order, and waits for the rest alone. */
  isWorkRead: boolean;
  /** Meanwhile somebody has asked for news, */
  isAsked: boolean;
  /** or these orders were taken in, which the answer may not know yet. */
  overtakenBy: Set<string>;
}
const newPass = (): Pass => ({
  requests: new AbortController(),
  isWorkRead: false,
  isAsked: false,
  overtakenBy: new Set(),
});

/** With its present pass. */
interface Refresh extends Pass {
  /** Settles when it ends. */
  done: Promise<void>;
}

/** `older`: the server spoke of an older order than the app has seen already. `trouble`: it may answer another time. */
type Outcome = 'read' | 'older' | 'trouble' | 'refused';
const WORST_FIRST: Outcome[] = ['older', 'trouble', 'refused'];

/**
 * Reads the account's parcels anew, in one refresh at a time. What happens meanwhile leads to a second pass. What happens
 * during that one leads to another refresh soon after, and so does trouble of the server: a driver would be left without
 * their next step.
 */
export function createRefresh(versions: OrderVersions, known: () => DeliveryState, put: Put) {
  let running: Refresh | null = null;
  let next: ReturnType<typeof setTimeout> | undefined;

  function start(role: UserRole): Promise<void> {
    if (running) {
      running.isAsked = true;
      hurry(running);
      return running.done;
    }
    clearTimeout(next);
    running = { ...newPass(), done: Promise.resolve() };
    running.done = run(running, role);
    return running.done;
  }

  /** News of the work do not wait until the rest of an earlier pass has been tried again and again. */
  function hurry({ isWorkRead, requests }: Refresh): void {
    if (isWorkRead) requests.abort();
  }

  async function run(refresh: Refresh, role: UserRole): Promise<void> {
    put({ refreshing: true });
    let outcome: Outcome = 'read';
    for (let pass = 1; pass <= MOST_PASSES; pass += 1) {
      Object.assign(refresh, newPass());
      outcome = await readOnce(refresh, role);
      if (running !== refresh) return; // the store was emptied
      if (outcome !== 'older' && !refresh.isAsked && refresh.overtakenBy.size === 0) break;
    }
    running = null;
    if (refresh.isAsked || refresh.overtakenBy.size > 0) startIn(NEXT_REFRESH_MS, role);
    else if (outcome === 'trouble') startIn(AFTER_TROUBLE_MS, role);
    else if (outcome === 'older') put({ error: 'Chuyến giao vừa thay đổi. Vui lòng tải lại.' });
    put({ refreshing: false, ...(outcome === 'read' && { error: null }) });
  }

  function startIn(ms: number, role: UserRole): void {
    next = setTimeout(() => {
      if (appState() === 'active') void start(role); // otherwise the return to the app does it
    }, ms);
  }

  /** Each reading counts by itself: no driver loses their next step because something else cannot be read. */
  async function readOnce(refresh: Refresh, role: UserRole): Promise<Outcome> {
    const { signal } = refresh.requests;
    const read = async <Answer>(request: Promise<Answer>, takeIn: (answer: Answer) => Outcome): Promise<Outcome> => {
      try {
        const answer = await request;
        return signal.aborted ? 'read' : takeIn(answer);
      } catch (error) {
        if (signal.aborted) return 'read';
        put({ error: extractFormError(error, 'Chưa tải được giao hàng.') });
        return isOutcomeUnknown(error) ? 'trouble' : 'refused';
      }
    };

    const outcome = await read(deliveryService.capabilities(signal), takeCapabilities);
    const { ready, cod } = known();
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
    put(fields);
    return 'read';
  }

  function takeCapabilities(capabilities: DeliveryCapabilities): Outcome {
    const { ready, cod } = capabilities;
    const supportReady = ready && (capabilities.supportReady ?? cod?.ready ?? false);
    return take({ ...capabilities, supportReady, ...(!ready && { ...NO_WORK, loaded: true }) });
  }

  /** Only an answer that is no older changes the work. */
  function takeWork(refresh: Refresh, work: Pick<DeliveryState, 'active' | 'run'>): Outcome {
    refresh.isWorkRead = true;
    const orders = work.run?.orders ?? (work.active ? [work.active] : []);
    if (orders.some((order) => isOutdated(versions, order))) return 'older';
    // A driver waits for their next step: an answer that knows all that was taken in is shown before the second pass.
    const knowsAll = [...refresh.overtakenBy].every((taken) => orders.some(({ id }) => id === taken));
    if (!knowsAll) return 'read';
    for (const order of orders) rememberVersion(versions, order);
    return take({ ...work, loaded: true });
  }

  return {
    start,
    /** The answer of a refresh under way may be older than the order that was just taken in. */
    overtake(orderId: string) {
      if (!running) return;
      running.overtakenBy.add(orderId);
      hurry(running);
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
