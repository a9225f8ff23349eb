import { type ComponentRef, type RefObject, useEffect, useRef } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, View } from 'react-native';

type List = ComponentRef<typeof ScrollView>;
type Row = ComponentRef<typeof View>;
export type ListRef = RefObject<List | null>;

/** How much of the next row shows beyond the chosen one, to hint that the list goes on. */
const HINT_HEIGHT = 48;

export type ChosenInView = ReturnType<typeof useChosenInView>;

/**
 * Keeps the chosen row of a list in view when rows appear, disappear, grow or change their order, and when the list
 * gets another height. If the user scrolls the row out of view, it stays there until another row is chosen. `scroller`
 * is for the `ScrollView`, beside its ref; `chosenRow` is the row's ref.
 */
export function useChosenInView(list: ListRef, choice: string | undefined, gap = 0) {
  const chosenRow = useRef<Row>(null);
  const last = useRef({
    list: null as List | null,
    choice,
    spot: null as Spot | null,
    offset: 0,
    isScrolling: false,
    isLeftAlone: false,
  }).current;

  const keepInView = () => {
    const spot = findSpot(list.current, chosenRow.current);
    if (!spot) return;
    if (last.list !== list.current) Object.assign(last, { list: list.current, offset: 0, isLeftAlone: false });
    if (last.choice !== choice) last.isLeftAlone = false;
    Object.assign(last, { choice, spot });
    if (last.isLeftAlone || isSeen(spot, last.offset, gap)) return;
    last.isScrolling = true;
    list.current?.scrollTo({ y: offsetFor(spot, last.offset, gap), animated: false });
  };
  useEffect(keepInView);

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    last.offset = nativeEvent.contentOffset.y;
    const spot = findSpot(list.current, chosenRow.current);
    const isByHand = !last.isScrolling && spot !== null && isSameSpot(spot, last.spot);
    last.isScrolling = false;
    if (isByHand) last.isLeftAlone = !isSeen(spot, last.offset, gap);
    else keepInView();
  };

  return {
    scroller: { onScroll, scrollEventThrottle: 16, onLayout: keepInView, onContentSizeChange: keepInView },
    chosenRow,
  };
}

/** Where the row lies in the list, and how much of the list shows. */
interface Spot {
  top: number;
  bottom: number;
  room: number;
}

function findSpot(list: List | null, row: Row | null): Spot | null {
  const content = list?.getInnerViewRef();
  if (!list || !content || !row) return null;
  const { top, bottom } = row.getBoundingClientRect();
  const start = content.getBoundingClientRect().top;
  const room = list.getBoundingClientRect().height;
  return room > 0 ? { top: top - start, bottom: bottom - start, room } : null;
}

const isNear = (one: number, other: number) => Math.abs(one - other) < 2;

const isSameSpot = (one: Spot, other: Spot | null) =>
  other !== null && isNear(one.top, other.top) && isNear(one.bottom, other.bottom) && isNear(one.room, other.room);

const isSeen = (spot: Spot, offset: number, gap: number) => isNear(offsetFor(spot, offset, gap), offset);

/** The nearest scroll position that shows the whole row, or its beginning if the row is higher than the list. */
function offsetFor({ top, bottom, room }: Spot, offset: number, gap: number): number {
  if (top >= offset && bottom <= offset + room) return offset;
  const height = bottom - top;
  // in a low list, half of the free room
  const hint = Math.max(0, Math.min(height + gap, HINT_HEIGHT, (room - height) / 2));
  const highest = Math.max(0, top - hint);
  return top < offset ? highest : Math.min(highest, bottom + hint - room);
}
