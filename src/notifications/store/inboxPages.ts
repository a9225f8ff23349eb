import type { ListPage } from '@/core/screen/usePagedList';

/** The list with its next page. What has come in on top may have pushed the last rows of one page into the next. */
export function withNextPage<Row extends { id: string }>(items: Row[], page: ListPage<Row>): ListPage<Row> {
  const listed = new Set(items.map(({ id }) => id));
  return { items: [...items, ...page.items.filter(({ id }) => !listed.has(id))], nextCursor: page.nextCursor };
}

/**
 * The list after its first page was read anew. Older pages stay where the new one joins them: whoever has read further
 * down keeps their place.
 */
export function withNewStart<Row extends { id: string }>(list: ListPage<Row>, start: ListPage<Row>): ListPage<Row> {
  const joint = list.items.findIndex(({ id }) => id === start.items.at(-1)?.id);
  if (joint < 0 || start.nextCursor === null) return start;
  return withNextPage(start.items, { items: list.items.slice(joint + 1), nextCursor: list.nextCursor });
}
