const LEAST_GAP_MS = 5_000; // between the starts of two attempts
const FIRST_WAIT_MS = 30_000; // after a failed attempt; doubles with each further one
const LONGEST_WAIT_MS = 120_000;

/** `retry`: it may work later. `stop`: the driver has to do something first. */
export type SwitchOutcome = 'success' | 'retry' | 'stop';

export type DriverOnlineRecovery = ReturnType<typeof createDriverOnlineRecovery>;

/**
 * Knows whether the driver wants to be online, and when the home may try to bring them back.
 *
 * The wish is what the driver last chose with the switch. Before the first press, it is what the server says first. If the
 * server refuses or gives a reason (an operator set them offline, or they may not take rides), the wish becomes "offline".
 *
 * `now` is `performance.now()`: with the ordinary clock, setting it back could keep a driver offline.
 */
export function createDriverOnlineRecovery() {
  let isCleared = false;
  let wanted: boolean | null = null; // null: neither chosen nor seen yet
  let isPending = false; // the driver wants to be online, but is perhaps offline
  let isRunning = false;
  let failures = 0;
  let lastStartAt = Number.NEGATIVE_INFINITY;
  let nextAt = Number.NEGATIVE_INFINITY;

  const settled = () => {
    isPending = false;
    failures = 0;
    nextAt = Number.NEGATIVE_INFINITY;
  };

  return {
    get wantsOnline(): boolean {
      return wanted === true;
    },

    /** The driver moved the switch. */
    choose(online: boolean): void {
      if (isCleared) return;
      settled();
      wanted = online;
      isPending = online;
    },

    /** What the server says. */
    observe(online: boolean, canReceiveRides?: boolean, forcedOffline = false): void {
      if (isCleared) return;
      if (!online && (forcedOffline || canReceiveRides === false)) wanted = false;
      wanted ??= online;
      if (wanted && !online) isPending = true;
      else settled();
    },

    /** The connection is lost: the server will soon set the driver offline. */
    interrupted(): void {
      if (wanted) isPending = true;
    },

    /** Whether an attempt may start now; it then lasts until `finish`. With `force` it need not wait after a failure. */
    begin(now: number, force = false): boolean {
      if (!isPending || isRunning) return false;
      if (now - lastStartAt < LEAST_GAP_MS || (!force && now < nextAt)) return false;
      isRunning = true;
      lastStartAt = now;
      return true;
    },

    /** Ends an attempt. Also called when a press of the switch has failed. */
    finish(outcome: SwitchOutcome, now: number): void {
      isRunning = false;
      if (isCleared) return;
      if (outcome === 'stop') wanted = false;
      if (outcome === 'retry' && wanted) {
        isPending = true;
        nextAt = now + Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures);
        failures += 1;
      } else settled();
    },

    /** The session is over: later calls change nothing. */
    clear(): void {
      isCleared = true;
      wanted = null;
      isPending = false;
    },
  };
}

let held: { account: string; recovery: DriverOnlineRecovery } | null = null;

/** The recovery of this account, until the session ends. Without an account, each call creates a new one. */
export function getDriverOnlineRecovery(account: string | null): DriverOnlineRecovery {
  if (held && held.account === account) return held.recovery;
  clearDriverOnlineRecovery();
  const recovery = createDriverOnlineRecovery();
  if (account) held = { account, recovery };
  return recovery;
}

export function clearDriverOnlineRecovery(): void {
  held?.recovery.clear();
  held = null;
}
