const LEAST_GAP_MS = 5_000; // between the starts of two attempts
const FIRST_WAIT_MS = 30_000; // after a failed attempt; doubles with each further one
const LONGEST_WAIT_MS = 120_000;

/** `retry`: it may work later. `stop`: the driver has to do something first. */
export type SwitchOutcome = 'success' | 'retry' | 'stop';

export type DriverOnlineRecovery = ReturnType<typeof createDriverOnlineRecovery>;

/**
 * What the driver wants, online or offline, and whether the server does otherwise (`pending`). The home then settles it:
 * it brings them back online, or tells the server that they have ended their work.
 *
 * - A press of the switch is the wish. Before one, the server's first word of the session is.
 * - A server that says "offline" to somebody who wants to be online does otherwise, and so may one that cannot be reached.
 *   Not if it gives a reason: an operator, or something that keeps rides away. Then the wish is over, as after a refusal.
 * - A server that says "online" to somebody who wants to be offline does otherwise only if it has not heard of the wish.
 *
 * `now` is `performance.now()`: a clock that is set back must keep nobody offline.
 */
export function createDriverOnlineRecovery() {
  let isCleared = false;
  let wanted: boolean | null = null; // null: neither chosen nor seen yet
  let isPending = false;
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
    /** The server does not do what the driver wants, or may not. */
    get pending(): boolean {
      return isPending;
    },

    /** The driver moved the switch. The server is asked right away; for a wish to be offline, only a failure is pending. */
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
      if (wanted === online) settled();
      else if (wanted) isPending = true;
    },

    /** The line to the server is lost: it will soon call the driver offline. */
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

    /** Ends the attempt; also for one that the driver began and that failed. */
    finish(outcome: SwitchOutcome, now: number): void {
      isRunning = false;
      if (isCleared) return;
      if (outcome === 'stop') wanted = false;
      if (outcome === 'retry') {
        isPending = true;
        nextAt = now + Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures);
        failures += 1;
      } else settled();
    },

    /** For good: the session is over. */
    clear(): void {
      isCleared = true;
      wanted = null;
      isPending = false;
    },
  };
}

let held: { account: string; recovery: DriverOnlineRecovery } | null = null;

/** The one of this account; it outlives the screen, not the session. With nobody signed in each caller gets its own. */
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
