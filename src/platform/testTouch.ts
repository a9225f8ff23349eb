import type { GestureResponderEvent } from 'react-native';
import { refusingTouches } from './pressPause';

/** A finger comes down here, on the element of this `id`. Answers whether it can press something. */
export function touch(pageX = 0, pageY = 0, id = ''): boolean {
  const event = { nativeEvent: { pageX, pageY }, target: { id } } as unknown as GestureResponderEvent;
  return !refusingTouches.onStartShouldSetResponderCapture(event);
}
