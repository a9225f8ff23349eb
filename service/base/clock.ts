// The one clock of the service: answers, deadlines and everything that falls due use it, and tests move it forward.

interface Task {
  dueAt: number;
  run: () => void;
}

const LONGEST_WAIT_MS = 24 * 3600_000; // timers cannot wait for more than 24 days

let aheadMs = 0;
let tasks: Task[] = [];
let timer: NodeJS.Timeout | undefined;

export const now = () => Date.now() + aheadMs;

/** A time as the API writes it. */
export const timeText = (ms = now()) => new Date(ms).toISOString();

/** Calls `run` after `delayMs` on this clock. The returned function cancels that. */
export function after(delayMs: number, run: () => void): () => void {
  const task = { dueAt: now() + delayMs, run };
  tasks.push(task);
  waitForNext();
  return () => drop(task);
}

/** Moves the clock forward. Tasks that fall due on the way run in order, and `now()` is then the time of each. */
export function moveClock(byMs: number) {
  const target = now() + byMs;
  runUntil(target);
  aheadMs += Math.max(0, target - now());
  waitForNext();
}

export function resetClock() {
  clearTimeout(timer);
  tasks = [];
  aheadMs = 0;
}

function runUntil(time: number) {
  for (let task = nextTask(); task && task.dueAt <= time; task = nextTask()) {
    aheadMs += Math.max(0, task.dueAt - now());
    drop(task);
    task.run();
  }
}

function waitForNext() {
  clearTimeout(timer);
  const task = nextTask();
  if (!task) return;
  const wait = () => {
    runUntil(now());
    waitForNext();
  };
  timer = setTimeout(wait, Math.min(Math.max(0, task.dueAt - now()), LONGEST_WAIT_MS));
}

const nextTask = () =>
  tasks.reduce<Task | null>((first, task) => (first && first.dueAt <= task.dueAt ? first : task), null);

function drop(task: Task) {
  tasks = tasks.filter((other) => other !== task);
}
