export interface ListPage<Item> {
  items: Item[];
  /** Asks for the next page; null on the last one. */
  nextCursor: string | null;
}

interface Row {
  id: string;
}

/** Adds the next page to the list. A row that the list has already keeps its place and takes its newest state. */
export const withNextPage = <Item extends Row>(items: Item[], page: ListPage<Item>): ListPage<Item> => ({
  items: [...new Map([...items, ...page.items].map((item) => [item.id, item])).values()],
  nextCursor: page.nextCursor,
});

/**
 * Replaces the first page of the list. The pages below stay if the new page still joins them, so that users who have
 * scrolled down keep their place.
 */
export function withNewFirstPage<Item extends Row>(list: ListPage<Item>, start: ListPage<Item>): ListPage<Item> {
  const joint = list.items.findIndex(({ id }) => id === start.items.at(-1)?.id);
  if (joint < 0 || start.nextCursor === null) return start;
  const renewed = new Set(start.items.map(({ id }) => id));
  const rest = list.items.slice(joint + 1).filter(({ id }) => !renewed.has(id));
  return { items: [...start.items, ...rest], nextCursor: list.nextCursor };
}
