// Reads answers strictly: what is missing or makes no sense fails the whole record, unless its reader says otherwise. An
// order whose money cannot be read must not pass for one without money. What only tells the past, such as a line of the
// timeline, is left out instead.
//
// Each record is written once, as its reader. Its type is what the reader returns.
import { rowsIn } from '@/core/api/answerFields';
import { isRecord, type Readers, readFields, readText } from '@/core/api/readFields';

/** The server answered, but not with the record that was asked for. What it was asked to do may be done all the same. */
class UnreadableAnswer extends Error {
  constructor() {
    super('The answer holds no readable record.');
  }
}

export type Reader<T> = (value: unknown) => T;

export function required<T>(value: T | null | undefined): T {
  if (value === null || value === undefined) throw new UnreadableAnswer();
  return value;
}

export const name = <T extends string = string>(value: unknown): T => required(readText(value) || null) as T;
export const number = (value: unknown): number => required(Number.isFinite(value) ? (value as number) : null);
/** An amount in dong, or a version. */
export const whole = (value: unknown): number => required(Number.isSafeInteger(value) ? (value as number) : null);
export const time = (value: unknown): string =>
  required(typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null);
const degrees = (limit: number) => (value: unknown) => {
  const angle = number(value);
  return required(Math.abs(angle) <= limit ? angle : null);
};
export const [latitude, longitude] = [degrees(90), degrees(180)];

export const record =
  <T extends object>(readers: Readers<T>): Reader<T> =>
  (value) =>
    readFields(required(isRecord(value) ? value : null), readers);

export const orNull =
  <T>(read: Reader<T>): Reader<T | null> =>
  (value) =>
    value === null || value === undefined ? null : read(value);

/** Null in place of what cannot be read. */
export const ifReadable =
  <T>(read: Reader<T>): Reader<T | null> =>
  (value) => {
    try {
      return read(value);
    } catch (error) {
      if (error instanceof UnreadableAnswer) return null;
      throw error;
    }
  };

/** Without the rows that cannot be read. */
export const readableRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    rowsIn(value, ifReadable(read));

/** The same for a list that says what there is: without it the whole answer cannot be read. */
export const requiredRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    readableRows(read)(required(Array.isArray(value) ? value : null));

export const allRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    required(Array.isArray(value) ? value : null).map((row) => read(row));

/** One page of a list; anything but a text ends the list. */
export const readPage = <T>(read: Reader<T>): Reader<{ items: T[]; nextCursor: string | null }> =>
  record({
    items: requiredRows(read),
    nextCursor: (value) => (typeof value === 'string' && value ? value : null),
  });

/** Null where the server has none: it answers null or nothing at all. */
export const readOptional = <T>(read: Reader<T>, value: unknown): T | null =>
  value === '' ? null : orNull(read)(value);
