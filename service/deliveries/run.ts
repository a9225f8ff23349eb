// Runs: the stops of one or two orders, in the order in which a driver visits them.
import { randomUUID } from 'node:crypto';
import { accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { allOrders, type Order } from './order.ts';

export interface Stop {
  id: string;
  orderId: string;
  kind: 'PICKUP' | 'DROPOFF' | 'RETURN';
  completedAt: string | null;
  cancelledAt: string | null;
}

export interface Run {
  id: string;
  /** Rises with every change of its stops. */
  version: number;
  driverId: string;
  /** In the order in which the driver visits them. */
  stops: Stop[];
}

const state = keep('deliveryRuns', () => ({ runs: new Map<string, Run>() }));

export const findRun = (id: string | null) => (id === null ? null : (state.runs.get(id) ?? null));
export const ordersOn = (run: Run) => allOrders().filter(({ runId }) => runId === run.id);
export const openStopsOf = ({ stops }: Run) => stops.filter(isToDo);
/** The driver's next stop, or null if all are done. */
export const currentStopOf = (run: Run) => openStopsOf(run)[0] ?? null;

/** The driver's open run, or null. A driver has one at most. */
export const openRunOf = (driverId: string) =>
  [...state.runs.values()].find((run) => run.driverId === driverId && currentStopOf(run) !== null) ?? null;

/** Begins a run with this order. */
export function startRun(order: Order, driverId: string): Run {
  const stops = [newStop(order, 'PICKUP'), newStop(order, 'DROPOFF')];
  const run: Run = { id: randomUUID(), version: 0, driverId, stops: [] };
  state.runs.set(run.id, run);
  planStops(run, stops);
  return run;
}

/** Replaces all stops. `stops` must begin with those that are done. */
export function planStops(run: Run, stops: Stop[]) {
  run.stops = stops;
  tellRun(run);
}

export const newStop = ({ id: orderId }: Order, kind: Stop['kind']): Stop => ({
  id: randomUUID(),
  orderId,
  kind,
  completedAt: null,
  cancelledAt: null,
});

/** Updates the stops of an order after its status has changed. */
export function followOrder(order: Order) {
  const run = findRun(order.runId);
  if (!run) return;
  const before = JSON.stringify(run.stops);
  const stopOf = (kind: Stop['kind']) => run.stops.find((stop) => stop.orderId === order.id && stop.kind === kind);
  const complete = (kind: Stop['kind']) => {
    const stop = stopOf(kind);
    if (stop && isToDo(stop)) stop.completedAt = timeText();
  };
  const cancelOthers = () => {
    for (const stop of openStopsOf(run)) if (stop.orderId === order.id) stop.cancelledAt = timeText();
  };
  switch (order.status) {
    case 'PICKED_UP':
      complete('PICKUP');
      break;
    case 'DELIVERED':
      complete('DROPOFF');
      break;
    case 'RETURNING':
      if (stopOf('RETURN')) break;
      cancelOthers();
      run.stops.push(newStop(order, 'RETURN'));
      break;
    case 'RETURNED':
      complete('RETURN');
      break;
    case 'CANCELLED':
    case 'EXCEPTION_CLOSED':
      cancelOthers();
  }
  if (JSON.stringify(run.stops) !== before) tellRun(run);
}

function tellRun(run: Run) {
  run.version += 1;
  const driver = accountById(run.driverId);
  if (driver) sendEvent(driver, 'delivery:runUpdated');
}

const isToDo = ({ completedAt, cancelledAt }: Stop) => completedAt === null && cancelledAt === null;
