// What goes wrong on purpose: answers that tests asked for, and bad weather for a whole run.
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { keep } from './state.ts';

const share = z.number().min(0).max(1);

export const plannedAnswer = z.strictObject({
  method: z.enum(['GET', 'POST', 'PUT', 'PATCH', 'DELETE']),
  path: z.string().startsWith('/'),
  times: z.number().int().positive().default(1),
  status: z.number().int().min(200).max(599).optional(),
  headers: z.record(z.string(), z.string()).optional(),
  body: z.unknown().optional(),
  delayMs: z.number().nonnegative().optional(),
  cut: z.enum(['before', 'after']).optional(),
});

export const weather = z.strictObject({
  seed: z.union([z.number(), z.string()]).optional(),
  paths: z.array(z.string()).optional(),
  cutBefore: share.default(0),
  cutAfter: share.default(0),
  fail: share.default(0),
  slow: share.default(0),
  slowMs: z.number().nonnegative().default(2000),
  events: z.strictObject({ drop: share.default(0), double: share.default(0), late: share.default(0) }).optional(),
});

export type PlannedAnswer = z.input<typeof plannedAnswer>;
export type Weather = z.input<typeof weather>;

/** How one request is to be answered. With `carryOut` false its handler never runs. */
export interface Trouble {
  carryOut: boolean;
  cut: boolean;
  delayMs: number;
  answer?: { status: number; headers?: Record<string, string>; body?: unknown };
}

const state = keep('trouble', () => ({
  answers: [] as z.infer<typeof plannedAnswer>[],
  weather: null as z.infer<typeof weather> | null,
  counts: new Map<string, number>(),
}));

export function planAnswer(answer: z.infer<typeof plannedAnswer>) {
  state.answers.push({ ...answer });
}

export function forgetPlannedAnswers() {
  state.answers = [];
}

export function changeWeather(next: z.infer<typeof weather>) {
  state.weather = next.seed === undefined ? null : next;
  state.counts = new Map();
}

/** `routePath` is the path as registered, without ids: they differ in each run, and the weather must not. */
export function troubleFor(method: string, path: string, routePath: string): Trouble | null {
  return plannedTrouble(method, path) ?? weatherTrouble(method, path, routePath);
}

/** What happens to one event on its way: nothing, lost, sent twice, or held back for a while. */
export function troubleForEvent(receiver: string, event: string): { times: number; lateMs: number } {
  const events = state.weather?.events;
  if (!events) return { times: 1, lateMs: 0 };
  const roll = rolls(`event ${receiver} ${event}`);
  if (roll('drop') < events.drop) return { times: 0, lateMs: 0 };
  return {
    times: roll('double') < events.double ? 2 : 1,
    lateMs: roll('late') < events.late ? (state.weather?.slowMs ?? 0) : 0,
  };
}

function plannedTrouble(method: string, path: string): Trouble | null {
  const planned = state.answers.find((answer) => answer.method === method && matchesPath(answer.path, path));
  if (!planned) return null;
  planned.times -= 1;
  if (planned.times === 0) state.answers = state.answers.filter((answer) => answer !== planned);

  const { status, headers, body, delayMs = 0, cut } = planned;
  return {
    carryOut: cut === 'after' || (cut === undefined && status === undefined),
    cut: cut !== undefined && status === undefined,
    delayMs,
    answer: status === undefined ? undefined : { status, headers, body },
  };
}

function weatherTrouble(method: string, path: string, routePath: string): Trouble | null {
  const { weather } = state;
  if (!weather || (weather.paths && !weather.paths.some((pattern) => matchesPath(pattern, path)))) return null;
  const roll = rolls(`${method} ${routePath}`);
  const delayMs = roll('slow') < weather.slow ? weather.slowMs : 0;
  const fate = roll('fate');
  if (fate < weather.cutBefore) return { carryOut: false, cut: true, delayMs };
  if (fate < weather.cutBefore + weather.cutAfter) return { carryOut: true, cut: true, delayMs };
  if (fate < weather.cutBefore + weather.cutAfter + weather.fail) {
    const body = { error: 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.' };
    return { carryOut: false, cut: false, delayMs, answer: { status: 503, body } };
  }
  return { carryOut: true, cut: false, delayMs };
}

/** Numbers from 0 to 1 that depend only on the seed and on how often `subject` has come, not on other requests. */
function rolls(subject: string) {
  const count = (state.counts.get(subject) ?? 0) + 1;
  state.counts.set(subject, count);
  return (what: string) =>
    createHash('sha256').update(`${state.weather?.seed} ${subject} ${count} ${what}`).digest().readUInt32BE() / 2 ** 32;
}

/** `*` stands for one segment; a final slash makes no difference. */
export function matchesPath(pattern: string, path: string) {
  const wanted = segments(pattern);
  const given = segments(path);
  return wanted.length === given.length && wanted.every((part, index) => part === '*' || part === given[index]);
}

const segments = (path: string) => path.replace(/\/+$/, '').split('/');
