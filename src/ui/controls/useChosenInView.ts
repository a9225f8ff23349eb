import { type ComponentRef, useRef } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

/** So much of the row before the chosen one shows that there is more above. With large text a whole one would fill the list. */
const HINT_HEIGHT = 48;

/** For a list that opens where its chosen row can be seen. From then on the user scrolls. */
export function useChosenInView(gap = 0) {
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null);
  const isPlaced = useRef(false);

  const onChosenLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (isPlaced.current) return;
    scroller.current?.scrollTo({
      y: Math.max(0, layout.y - Math.min(layout.height + gap, HINT_HEIGHT)),
      animated: false,
    });
    isPlaced.current = true;
  };
  return { scroller, onChosenLayout };
}
