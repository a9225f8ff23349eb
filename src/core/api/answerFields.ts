// What comes from outside is read once, field by field: a wrong one costs that field, or its row. These are for records
// that are put together by hand; `readFields.ts` reads a whole record after its type.

/** The fields of an answer or event; none of anything that is no record. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};

export const textIn = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null);

/** The rows that `read` accepts; none when there is no list. */
export const rowsIn = <Row>(value: unknown, read: (row: unknown) => Row | null | undefined): Row[] =>
  Array.isArray(value) ? value.map((row) => read(row)).filter((row) => row != null) : [];

/** As `rowsIn`, for a list that says what there is: an answer without it fails like no answer. */
export function requireRows<Row>(value: unknown, read: (row: unknown) => Row | null | undefined): Row[] {
  if (!Array.isArray(value)) throw new Error('The answer holds no list.');
  return rowsIn(value, read);
}

/** As `requireRows`, for a single record. It also fails without one of these `fields`, which are texts or lists. */
export function requireRecord<Answer>(
  value: unknown,
  read: (value: unknown) => Answer | null | undefined,
  ...fields: string[]
): Answer {
  const given = fieldsOf(value);
  const isWhole = fields.every((field) => textIn(given[field]) !== null || Array.isArray(given[field]));
  const answer = isWhole ? read(value) : null;
  if (answer == null) throw new Error('The answer holds no usable record.');
  return answer;
}
