import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { SCREEN_CONTROL_SIZE } from '../theme/screenLayout';

/** The width to keep free on both sides of a centred title, so that neither side's controls run into it. */
export function useSideReserve(hasLeft: boolean, hasRight: boolean) {
  const [leftWidth, setLeftWidth] = useState(0);
  const [rightWidth, setRightWidth] = useState(0);
  const report = (set: (width: number) => void) => (event: LayoutChangeEvent) =>
    set(Math.ceil(event.nativeEvent.layout.width));
  return {
    reserve: Math.max(
      hasLeft ? Math.max(SCREEN_CONTROL_SIZE, leftWidth) : 0,
      hasRight ? Math.max(SCREEN_CONTROL_SIZE, rightWidth) : 0,
    ),
    onLeftLayout: report(setLeftWidth),
    onRightLayout: report(setRightWidth),
  };
}
