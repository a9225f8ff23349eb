// These readers fail for the whole record if a field is missing or makes no sense, unless the reader of the field says
// otherwise: an order whose money cannot be read must not look like an order without money. Rows that only tell the
// past, such as lines of the timeline, are left out instead.
//
// Each record is written once, as its reader. Its type is what the reader returns.
import { rowsIn } from '@/core/api/answerFields';
import { isRecord, type Readers, readFields, readText } from '@/core/api/readFields';

/**
 * The server's answer is not the record that was asked for. The server may have carried out the request nevertheless.
 */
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

/** Null if the value cannot be read. */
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

/** The rows of a list, without those that cannot be read. */
export const readableRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    rowsIn(value, ifReadable(read));

/** The same, but fails if the list itself is missing. */
export const requiredRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    readableRows(read)(required(Array.isArray(value) ? value : null));

export const allRows =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    required(Array.isArray(value) ? value : null).map((row) => read(row));

/** One page of a list. If `nextCursor` is not a text, the page is the last one. */
export const readPage = <T>(read: Reader<T>): Reader<{ items: T[]; nextCursor: string | null }> =>
  record({
    items: requiredRows(read),
    nextCursor: (value) => (typeof value === 'string' && value ? value : null),
  });

/** Null if the server has no such record: it then answers null or with an empty body. */
export const readOptional = <T>(read: Reader<T>, value: unknown): T | null =>
  value === '' ? null : orNull(read)(value);
