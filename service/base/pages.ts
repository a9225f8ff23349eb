// Lists that are read page by page.
import { z } from 'zod';

export const pageQuery = z.strictObject({ take: z.coerce.number().int().positive(), cursor: z.string().optional() });

/** The page begins after the record with the id `cursor`, so that new records at the top do not shift later pages. */
export function onePage<T extends { id: string }>(records: T[], { take, cursor }: z.output<typeof pageQuery>) {
  const start = cursor === undefined ? 0 : records.findIndex(({ id }) => id === cursor) + 1;
  const items = records.slice(start, start + take);
  return { items, nextCursor: start + take < records.length ? (items.at(-1)?.id ?? null) : null };
}
