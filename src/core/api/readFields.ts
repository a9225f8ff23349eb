// Each field of a server's record is checked where the record comes in, so that its type can be trusted everywhere else.
// Unchecked, a number in place of a name could crash the app in the middle of a ride.
import { rowsIn } from './answerFields';

type Reader<T> = (value: unknown) => T;

/** One reader for each field of a record. */
export type Readers<T> = { [Field in keyof T]-?: Reader<T[Field]> };

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The record with its fields read. Fields without a reader stay as they came. */
export function readFields<T extends object>(record: Record<string, unknown>, readers: Readers<T>): T {
  const read: Record<string, unknown> = { ...record };
  for (const [field, readField] of Object.entries<Reader<unknown>>(readers)) {
    const value = readField(record[field]);
    if (value !== undefined) read[field] = value;
  }
  return read as T;
}

// Readers for optional fields: a missing field stays missing, and a value that cannot be used becomes null.

type Optional<T> = T | null | undefined;

const optional =
  <T>(read: (value: unknown) => T | null) =>
  (value: unknown): Optional<T> =>
    value === undefined ? undefined : read(value);

/** A text. It is not checked against the values of its type, because a newer server may send others. */
export const text = <T extends string = string>(value: unknown): Optional<T> =>
  value === undefined ? undefined : ((readText(value) as T) ?? null);

export const number = optional((value) => (Number.isFinite(value) ? (value as number) : null));

export const flag = optional((value) => (typeof value === 'boolean' ? value : null));

/** An instant as ISO 8601. */
export const time = optional((value) => (typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null));

export const record = <T extends object>(readers: Readers<T>) =>
  optional((value) => (isRecord(value) ? readFields(value, readers) : null));

/** A list without the entries that cannot be read. */
export const list = <T>(readEntry: (value: unknown) => Optional<T>) =>
  optional((value) => (Array.isArray(value) ? rowsIn(value, readEntry) : null));

/** For a field that is always there: a text, empty when it cannot be used. */
export const requiredText = <T extends string = string>(value: unknown): T => (readText(value) ?? '') as T;

/** For a field that is always there: an amount, also one that was sent as a text; NaN when it cannot be used. */
export function amount(value: unknown): number {
  const written = readText(value)?.trim();
  return written ? Number(written) : Number.NaN;
}

/** For a field that is always there: true only when the server says so. */
export const isTrue = (value: unknown): boolean => value === true;

/** A text, also one that was sent as a number, like a plate of digits only; null for anything else. */
export function readText(value: unknown): string | null {
  if (typeof value === 'string') return value;
  return Number.isFinite(value) ? String(value) : null;
}
