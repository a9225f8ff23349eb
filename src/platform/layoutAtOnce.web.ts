import type { ComponentRef } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';

/** For a layout effect: browsers have a view's size by then, and tell of it a frame later. */
export function layoutAtOnce(
  view: ComponentRef<typeof View> | null,
  onLayout: (event: LayoutChangeEvent) => void,
): void {
  const { offsetWidth: width, offsetHeight: height } = view as unknown as HTMLElement;
  onLayout({ nativeEvent: { layout: { x: 0, y: 0, width, height } } } as LayoutChangeEvent);
}
