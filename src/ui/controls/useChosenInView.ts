import { type ComponentRef, useRef } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

/** For a list that opens where its chosen row can be seen, below the row before it. From then on the user scrolls. */
export function useChosenInView(gap = 0) {
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null);
  const isPlaced = useRef(false);

  const onChosenLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (isPlaced.current) return;
    scroller.current?.scrollTo({ y: Math.max(0, layout.y - layout.height - gap), animated: false });
    isPlaced.current = true;
  };
  return { scroller, onChosenLayout };
}
