import { type ComponentRef, type RefObject, useRef } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

/** So much of the row before the chosen one shows that there is more above. With large text a whole one would fill the list. */
const HINT_HEIGHT = 48;

export type Scroller = RefObject<ComponentRef<typeof ScrollView> | null>;

/** For a list that opens where its chosen row can be seen. From then on the user scrolls. Answers the row's `onLayout`. */
export function useChosenInView(scroller: Scroller, gap = 0) {
  const isPlaced = useRef(false);

  return ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (isPlaced.current) return;
    scroller.current?.scrollTo({
      y: Math.max(0, layout.y - Math.min(layout.height + gap, HINT_HEIGHT)),
      animated: false,
    });
    isPlaced.current = true;
  };
}
