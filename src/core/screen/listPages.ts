export interface ListPage<Item> {
  items: Item[];
  /** Asks for the next page; null on the last one. */
  nextCursor: string | null;
}

interface Row {
  id: string;
}

/** The list with its next page. Rows that were pushed from one page into the next keep their place, in their newest state. */
export const withNextPage = <Item extends Row>(items: Item[], page: ListPage<Item>): ListPage<Item> => ({
  items: [...new Map([...items, ...page.items].map((item) => [item.id, item])).values()],
  nextCursor: page.nextCursor,
});

/**
 * The list after its first page was read anew. Older pages stay where the new one joins them: whoever has read further
 * down keeps their place.
 */
export function withNewStart<Item extends Row>(list: ListPage<Item>, start: ListPage<Item>): ListPage<Item> {
  const joint = list.items.findIndex(({ id }) => id === start.items.at(-1)?.id);
  if (joint < 0 || start.nextCursor === null) return start;
  const renewed = new Set(start.items.map(({ id }) => id));
  const rest = list.items.slice(joint + 1).filter(({ id }) => !renewed.has(id));
  return { items: [...start.items, ...rest], nextCursor: list.nextCursor };
}
