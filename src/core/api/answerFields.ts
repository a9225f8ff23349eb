// For answers and events whose fields are read one by one. If a field cannot be used, only this field or its row is left
// out. To read a whole record by its type, use `readFields.ts`.

/** The fields of an answer or event; empty if it is no record. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};

export const textIn = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null);

/** The rows that `read` accepts; empty if there is no list. */
export const rowsIn = <Row>(value: unknown, read: (row: unknown) => Row | null | undefined): Row[] =>
  Array.isArray(value) ? value.map((row) => read(row)).filter((row) => row != null) : [];

/** The same, but throws if there is no list: the user must not take a broken answer for an empty list. */
export function requireRows<Row>(value: unknown, read: (row: unknown) => Row | null | undefined): Row[] {
  if (!Array.isArray(value)) throw new Error('The answer holds no list.');
  return rowsIn(value, read);
}

/** Reads a single record. Throws if `read` gives none, or if one of these `fields` is neither a text nor a list. */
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
