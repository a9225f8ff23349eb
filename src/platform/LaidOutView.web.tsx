import { type ComponentRef, useLayoutEffect, useRef } from 'react';
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native';

/** Browsers know the size once the view stands. React Native's own `onLayout` tells it a frame later, and costs as much. */
export function LaidOutView({ onLayout, ...view }: ViewProps) {
  const box = useRef<ComponentRef<typeof View>>(null);
  useLayoutEffect(() => {
    if (!onLayout) return;
    const element = box.current as unknown as HTMLElement;
    const report = () => {
      const { offsetWidth: width, offsetHeight: height } = element;
      onLayout({ nativeEvent: { layout: { x: 0, y: 0, width, height } } } as LayoutChangeEvent);
    };
    report();
    if (element.offsetWidth > 0) return;
    const observer = new ResizeObserver(report); // the window shows nothing yet
    observer.observe(element);
    return () => observer.disconnect();
  }, [onLayout]);
  return <View {...view} ref={box} />;
}
