const LEAST_GAP_MS = 5_000; // between the starts of two attempts
const FIRST_WAIT_MS = 30_000; // after a failed attempt; doubles with each further one
const LONGEST_WAIT_MS = 120_000;

/** `retry`: it may work later. `stop`: the driver has to do something first. */
export type ReturnOutcome = 'success' | 'retry' | 'stop';

export type DriverOnlineRecovery = ReturnType<typeof createDriverOnlineRecovery>;

/**
 * Remembers whether a driver wants to be online, and says when the app may try to bring them back by itself. `now` is
 * `performance.now()`: a clock that is set back must keep nobody offline.
 */
export function createDriverOnlineRecovery() {
  let isCleared = false;
  let wanted: boolean | null = null; // null: neither chosen nor seen yet
  let isDue = false;
  let owesRest = false;
  let isRunning = false;
  let failures = 0;
  let lastStartAt = Number.NEGATIVE_INFINITY;
  let nextAt = Number.NEGATIVE_INFINITY;

  const forgetFailures = () => {
    failures = 0;
    nextAt = Number.NEGATIVE_INFINITY;
  };
  const giveUp = () => {
    wanted = false;
    isDue = false;
  };

  return {
    get wantsOnline(): boolean {
      return wanted === true;
    },
    /** The driver wants to be online and is not. */
    get pending(): boolean {
      return wanted === true && isDue;
    },

    /** The driver wants to be offline, and the server could not be told. */
    get owesRest(): boolean {
      return owesRest;
    },

    /** The driver moved the switch. */
    choose(online: boolean): void {
      if (isCleared) return;
      wanted = online;
      isDue = online;
      owesRest = false;
      forgetFailures();
    },

    /** What the server says. The first word of it in a session counts as the driver's wish. */
    observe(online: boolean, canReceiveRides?: boolean, forcedOffline = false): void {
      if (isCleared) return;
      if (!online && (forcedOffline || canReceiveRides === false)) wanted = false;
      wanted ??= online;
      isDue = wanted && !online;
      if (online) forgetFailures();
      else owesRest = false;
    },

    /** The line to the server is lost. */
    interrupted(): void {
      if (wanted) isDue = true;
    },

    /** Whether an attempt may start now; it then lasts until `finish`. With `force` it need not wait after a failure. */
    begin(now: number, force = false): boolean {
      if (!wanted || !isDue || isRunning) return false;
      if (now - lastStartAt < LEAST_GAP_MS || (!force && now < nextAt)) return false;
      isRunning = true;
      lastStartAt = now;
      return true;
    },

    /** Ends the attempt; also for one that the driver began and that failed. */
    finish(outcome: ReturnOutcome, now: number): void {
      isRunning = false;
      if (outcome === 'stop') giveUp();
      if (outcome === 'success') {
        isDue = false;
        forgetFailures();
      }
      if (outcome === 'retry' && wanted === false) owesRest = true;
      if (outcome === 'retry' && wanted) {
        isDue = true;
        nextAt = now + Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** failures);
        failures += 1;
      }
    },

    /** For good: the session is over. */
    clear(): void {
      isCleared = true;
      wanted = null;
      isDue = false;
      owesRest = false;
      isRunning = false;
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
