// All state lives in memory. What is kept here is shown by `GET /__local/state` and starts afresh with `POST /__local/reset`.
import type { z } from 'zod';

const parts = new Map<string, { held: object; fresh: () => object }>();

/** State of one resource. Keep the object itself: a reset only replaces its fields. */
export function keep<T extends object>(name: string, fresh: () => T): T {
  const held = fresh();
  parts.set(name, { held, fresh });
  return held;
}

export function resetState() {
  for (const { held, fresh } of parts.values()) Object.assign(held, fresh());
}

export const wholeState = () => Object.fromEntries([...parts].map(([name, { held }]) => [name, held]));

const settings = new Map<string, { schema: z.ZodType; values: Record<string, unknown> }>();

/** An answer that tests may change with `PATCH /__local/settings {name: {…}}`; the named fields are replaced. */
export function setting<T extends object>(name: string, schema: z.ZodType<T>, initial: T): T {
  const held = keep(`settings.${name}`, () => structuredClone(initial));
  settings.set(name, { schema, values: held as Record<string, unknown> });
  return held;
}

/** Applies all changes, or none if one of them is wrong. Returns what is wrong with it, or null. */
export function changeSettings(changes: Record<string, unknown>): string | null {
  for (const [name, change] of Object.entries(changes)) {
    const known = settings.get(name);
    if (!known) return `There is no setting "${name}". Settings: ${[...settings.keys()].join(', ')}.`;
    const checked = known.schema.safeParse({ ...known.values, ...(change as object) });
    if (!checked.success) return `${name}: ${checked.error.message}`;
  }
  for (const [name, change] of Object.entries(changes)) Object.assign(settings.get(name)?.values ?? {}, change);
  return null;
}
