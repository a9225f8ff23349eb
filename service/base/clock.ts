// The one clock of the service: answers, deadlines and everything that falls due use it, and tests move it forward.

interface Task {
  dueAt: number;
  run: () => void;
  timer: NodeJS.Timeout;
}

let aheadMs = 0;
let tasks: Task[] = [];

export const now = () => Date.now() + aheadMs;

/** A time as the API writes it. */
export const timeText = (ms = now()) => new Date(ms).toISOString();

/** Runs `run` once that much time has passed on this clock; the answer cancels it. */
export function after(delayMs: number, run: () => void): () => void {
  const task: Task = { dueAt: now() + delayMs, run, timer: setTimeout(() => carryOut(task), delayMs) };
  tasks.push(task);
  return () => drop(task);
}

/** Moves the clock forward. What falls due in between happens in order, each at its own time. */
export function moveClock(byMs: number) {
  const target = now() + byMs;
  for (let next = firstDue(target); next; next = firstDue(target)) {
    aheadMs += Math.max(0, next.dueAt - now());
    carryOut(next);
  }
  aheadMs += Math.max(0, target - now());
  for (const task of tasks) {
    clearTimeout(task.timer);
    task.timer = setTimeout(() => carryOut(task), task.dueAt - now());
  }
}

export function resetClock() {
  for (const task of tasks) clearTimeout(task.timer);
  tasks = [];
  aheadMs = 0;
}

function carryOut(task: Task) {
  drop(task);
  task.run();
}

function drop(task: Task) {
  clearTimeout(task.timer);
  tasks = tasks.filter((other) => other !== task);
}

function firstDue(until: number) {
  return tasks.filter((task) => task.dueAt <= until).sort((a, b) => a.dueAt - b.dueAt)[0];
}
